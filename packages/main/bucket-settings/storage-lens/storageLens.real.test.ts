/*
 * Runs the Storage Lens requests of the window against a local server that plays AWS, from the
 * handler down to what is sent. The first tests make, change, list and delete dashboards and look
 * at the requests that the server has recorded; the later ones publish figures to CloudWatch and
 * read them back as a series. The server is shared by the whole file, while each test gets a
 * session of its own.
 */
import '../../../../test/support/localhostNames.ts';
import { CloudWatchClient, PutMetricDataCommand } from '@aws-sdk/client-cloudwatch';
import type { StorageLensSpec } from '@corvane/bridge/bucket-settings/storageLensSpec.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

/** A dashboard as AWS writes it, with something that it may have one day. */
const dashboard = (more = '') => `<?xml version="1.0"?>
  <StorageLensConfiguration><Id>team</Id><IsEnabled>true</IsEnabled>
    <AccountLevel><BucketLevel><ActivityMetrics/></BucketLevel></AccountLevel>
    <Include><Buckets><Arn>arn:aws:s3:::photos</Arn></Buckets><Regions><Region>eu-west-1</Region></Regions></Include>
    <DataExport><S3BucketDestination><Format>CSV</Format>
      <Encryption><SSE-KMS><KeyId>key</KeyId></SSE-KMS></Encryption></S3BucketDestination></DataExport>${more}
  </StorageLensConfiguration>`;
const aws = await startAwsForTests({
  bucket: { Bucket: 'photos' },
  answers: [
    { match: { path: /storagelens\/known$/ }, reply: () => new Response(dashboard()) },
    {
      match: { path: /storagelens\/newer$/ },
      // `Forecast` holds no text of its own, so it is `Weeks`, the innermost element with a value,
      // that is found to be unknown.
      reply: () => new Response(dashboard('<Forecast><Weeks>4</Weeks></Forecast>')),
    },
  ],
});
// S3 Control puts the account number in front of the host name, which works with `localhost` but
// not with a numeric address. The endpoint is set here and not at sign-in, because a session with
// an endpoint counts as a compatible server and is refused.
vi.stubEnv('AWS_ENDPOINT_URL_S3_CONTROL', aws.endpoint.replace('127.0.0.1', 'localhost'));

let session: TestBucketSettings;
beforeEach(() => {
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

const team: StorageLensSpec = {
  id: 'team',
  enabled: true,
  scope: { type: 'buckets', buckets: ['photos'] },
  activityMetrics: false,
  advancedMetrics: false,
  export: { bucket: 'reports' },
};
const ireland = 'eu-west-1';
const create = (spec: Partial<StorageLensSpec> = {}) =>
  session.api.storageLensCreate({ spec: { ...team, ...spec }, region: ireland });
/**
 * The Region is the one that the request was signed for, which shows where a dashboard was looked
 * for.
 */
const asked = () =>
  aws.requests({ service: 's3-control' }).map(({ method, region }) => `${method} ${region}`);

test('makes a dashboard in its home Region, switches it off there with all else as it was, and deletes it', async () => {
  const made = await create();
  expect(made).toMatchObject({ success: true, homeRegion: ireland });
  expect(await session.api.storageLensList()).toEqual({
    success: true,
    configurations: [
      {
        id: 'team',
        arn: 'arn:aws:s3:eu-west-1:123456789012:storage-lens/team',
        isEnabled: true,
        homeRegion: ireland,
      },
    ],
  });

  // Forgets the requests so far, but not the dashboard, which is read next.
  aws.reset();
  const place = { configId: 'team', region: ireland };
  const read = await session.api.storageLensGet(place);
  // `toEqual` passes over undefined fields, so this also says that there is no `unknownPart`: a
  // dashboard made here can be written back whole.
  expect(read).toEqual({ success: true, configuration: 'configuration' in made && made.configuration });
  const configuration = { ...('configuration' in read && read.configuration!), IsEnabled: false };
  const replace = { ...place, configuration: configuration as never };
  expect(await session.api.storageLensPut(replace)).toEqual({ success: true });
  expect(await session.api.storageLensGet(place)).toEqual({ success: true, configuration });

  expect(await session.api.storageLensDelete(place)).toEqual({ success: true });
  expect(await session.api.storageLensList()).toEqual({ success: true, configurations: [] });
  // The last request is left out: it is the list, which names no Region and so goes to the
  // session's. A set is compared because the number of reads does not matter.
  expect(new Set(asked().slice(0, -1))).toEqual(
    new Set([`GET ${ireland}`, `PUT ${ireland}`, `DELETE ${ireland}`]),
  );
});

test('lists all dashboards', async () => {
  // All of them must come back in the order in which they were made, however many pages the server
  // needs.
  const ids = Array.from({ length: 11 }, (_, number) => `team-${number}`);
  for (const id of ids) await create({ id });
  const reply = await session.api.storageLensList();
  expect('configurations' in reply && reply.configurations.map(({ id }) => id)).toEqual(ids);
});

test('leaves a dashboard alone whose name is wanted for a new one, and one that it may not look for', async () => {
  await create();
  // Without this, the `PUT` of the first dashboard would be among those counted at the end.
  aws.reset();
  expect(await create({ enabled: false })).toEqual({
    success: false,
    code: 'ConfigurationAlreadyExists',
    error: 'A Storage Lens configuration named "team" already exists.',
  });
  // From here on even looking is denied. For `other` it is then unknown whether the name is taken,
  // so `create` must pass on the refusal and send no `PUT`.
  aws.fault({ service: 's3-control' }, { status: 403, code: 'AccessDenied', message: 'Not for Ada.' });
  const denied = { success: false, code: 'AccessDenied', error: 'Not for Ada.' };
  expect(await create({ id: 'other' })).toEqual(denied);
  expect(await session.api.storageLensList()).toEqual(denied);
  expect(asked().filter((request) => request.startsWith('PUT'))).toEqual([]);
});

test('a change whose answer is lost is told as done', async () => {
  // The server does what it is asked, but the connection is cut before the first byte of the
  // answer. The fault is for one method, so the `GET` that looks for the outcome still gets
  // through: the dashboard is there after the `PUT` and gone after the `DELETE`.
  const loseAnswers = (method: string) => aws.fault({ service: 's3-control', method }, { cutReplyAfter: 0 });
  loseAnswers('PUT');
  expect(await create()).toMatchObject({ success: true });
  loseAnswers('DELETE');
  expect(await session.api.storageLensDelete({ configId: 'team', region: ireland })).toEqual({
    success: true,
  });
});

// The requests are wrapped in functions because the session is made later, before each test, and
// not yet when this table is built.
test.each([
  [() => session.api.storageLensGet({ configId: '' }), 'configId required', undefined],
  [
    () => session.api.storageLensPut({ configId: 'team', configuration: null as never }),
    'configId and configuration required',
    undefined,
  ],
  [
    () => create({ id: 'a b' }),
    'Dashboard name must be 1-64 letters, numbers, hyphens, underscores or periods.',
    'InvalidStorageLensConfiguration',
  ],
  [
    () => session.api.storageLensDelete({ configId: 'default-account-dashboard' }),
    "AWS doesn't allow deleting the default account dashboard. Disable it instead.",
    'DefaultDashboardNotDeletable',
  ],
  [
    () => session.api.storageLensMetrics({ configId: 'team', metricName: '' }),
    'metricName required',
    undefined,
  ],
])('asks AWS for nothing that cannot be: %#', async (ask, error, code) => {
  expect(await ask()).toEqual({ success: false, error, code });
  expect(aws.requests()).toEqual([]);
});

test('tells what AWS has of a dashboard and the client cannot send back', async () => {
  const read = (configId: string) => session.api.storageLensGet({ configId });
  // `Arn` and `Region` stand in the reply as entries of lists and are no fields of the parsed
  // configuration. They must not be taken for unknown parts, or this comparison would fail.
  expect(await read('known')).toEqual({ success: true, configuration: expect.anything() });
  expect(await read('newer')).toMatchObject({ success: true, unknownPart: 'Weeks' });
});

test('the keys of a compatible server never come to AWS', async () => {
  // The session now points at the very server that records the requests, so the empty list below
  // shows that the refusal came before anything was sent.
  session.signIn(aws.credentials, aws.endpoint);
  const refusal = { success: false, code: 'UNSUPPORTED_ENDPOINT' };
  expect(await session.api.storageLensList()).toMatchObject(refusal);
  const series = { configId: 'team', metricName: 'StorageBytes', region: ireland };
  expect(await session.api.storageLensMetrics(series)).toMatchObject(refusal);
  expect(aws.requests()).toEqual([]);
});

const day = 86_400_000;
interface Figure {
  daysAgo: number;
  value: number;
  name?: string;
  dimensions?: Record<string, string>;
}

/** Lets CloudWatch know figures as Storage Lens publishes them in a dashboard's home Region. */
async function publish(...figures: Figure[]) {
  const { endpoint, credentials } = aws;
  const client = new CloudWatchClient({ endpoint, credentials, region: ireland });
  const MetricData = figures.map(({ daysAgo, value, name = 'StorageBytes', dimensions }) => ({
    MetricName: name,
    Timestamp: new Date(Math.floor(Date.now() / day - daysAgo) * day),
    Value: value,
    Unit: name === 'StorageBytes' ? ('Bytes' as const) : ('Count' as const),
    Dimensions: Object.entries({
      configuration_id: 'team',
      metrics_version: '1.0',
      aws_account_number: '123456789012',
      aws_region: 'us-east-1',
      storage_class: 'STANDARD',
      record_type: 'ACCOUNT',
      ...dimensions,
    }).map(([Name, Value]) => ({ Name, Value })),
  }));
  await client.send(new PutMetricDataCommand({ Namespace: 'AWS/S3/Storage-Lens', MetricData }));
}
/**
 * Gives each point as days ago, value and unit, so that expectations need no dates. A refusal is
 * handed back as it came.
 */
const series = async (metricName = 'StorageBytes', days?: number) => {
  const reply = await session.api.storageLensMetrics({ configId: 'team', metricName, days, region: ireland });
  if (!reply.success) return reply;
  return reply.points.map(({ timestamp, value, unit }) => [
    Math.round((Date.now() - Date.parse(timestamp)) / day - 0.5),
    value,
    unit,
  ]);
};

test('adds up the figures of all Regions and storage classes by day, and those of single buckets no second time', async () => {
  const photos = { record_type: 'BUCKET', bucket_name: 'photos' };
  const films = { record_type: 'BUCKET', bucket_name: 'films', aws_region: 'eu-north-1' };
  // Yesterday's sum is 300 + 50 + 4000 = 4350. The figures with `record_type` `BUCKET` repeat the
  // same bytes and would double it, and those of the dashboard `other` do not belong to it.
  await publish(
    { daysAgo: 1, value: 300 },
    { daysAgo: 2, value: 200 },
    { daysAgo: 20, value: 7 },
    { daysAgo: 1, value: 50, dimensions: { storage_class: 'GLACIER' } },
    { daysAgo: 1, value: 4000, dimensions: { aws_region: 'eu-north-1' } },
    { daysAgo: 1, value: 9e9, dimensions: { configuration_id: 'other' } },
    { daysAgo: 2, value: 200, dimensions: photos },
    { daysAgo: 1, value: 300, dimensions: photos },
    { daysAgo: 1, value: 50, dimensions: { ...photos, storage_class: 'GLACIER' } },
    { daysAgo: 1, value: 4000, dimensions: films },
    { daysAgo: 1, value: 12, name: 'ObjectCount' },
  );
  const lately = [
    [2, 200, 'Bytes'],
    [1, 4350, 'Bytes'],
  ];
  expect(await series()).toEqual(lately);
  // A longer period reaches the figure of 20 days ago, which the usual 14 days leave out. A
  // negative one still covers yesterday.
  expect(await series('StorageBytes', 1000)).toEqual([[20, 7, 'Bytes'], ...lately]);
  expect(await series('StorageBytes', -5)).toEqual([lately[1]]);
  expect(await series('ObjectCount')).toEqual([[1, 12, 'Count']]);
  // No such metric was published, so the buckets with stored bytes are counted. Yesterday `photos`
  // has two storage classes but counts once, which with `films` makes 2.
  expect(await series('BucketCount')).toEqual([
    [2, 1, 'Count'],
    [1, 2, 'Count'],
  ]);
  expect(await series('Nothing')).toEqual([]);
});

test('a part of the figures that may not be read is not left out of the sum', async () => {
  await publish({ daysAgo: 1, value: 1 }, { daysAgo: 1, value: 2, dimensions: { storage_class: 'GLACIER' } });
  const refusal = { code: 'AccessDenied', message: 'Not for Ada.' };
  // Two storage classes are two metrics, each read by a call of its own, and one of these is
  // refused. A sum of the other alone would look like a whole figure, so the series must fail.
  aws.fault('GetMetricStatistics', { after: 1, status: 403, ...refusal });
  expect(await series()).toEqual({ success: false, code: 'AccessDenied', error: 'Not for Ada.' });
});
