/*
 * Sends the audit requests through the registered handlers to a local AWS server, so that the real
 * SDK clients, their wire formats and their errors take part. CloudTrail and Access Analyzer are
 * answered from `replies`, which a test fills before it asks, while `asked` keeps what arrived.
 * Organizations and Storage Lens are set up on the server with ordinary client calls. Each test
 * starts with a new session and fresh records.
 */
import '../../../test/support/localhostNames.ts';
import { CreateOrganizationCommand, OrganizationsClient } from '@aws-sdk/client-organizations';
import { S3Control } from '@aws-sdk/client-s3-control';
import { awsAuditRequests } from '@corvane/bridge/aws-audit/requests.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import { registerAwsAuditIPCHandlers } from './index.ts';

/** What was asked, and what is answered to each operation: one answer, or one for each request. */
let asked: [operation: string, input: Record<string, unknown>][] = [];
/**
 * CloudTrail's replies are found by the operation's name, Access Analyzer's by the request's path.
 * An operation without an entry is answered with an empty object.
 */
let replies: Record<string, unknown> = {};
const answer = (operation: string, body: string) => {
  asked.push([operation, JSON.parse(body || '{}')]);
  const all = replies[operation] ?? {};
  // An array is used up, one entry for each request, so it needs as many entries as requests are
  // expected. A `Response` passes as it is, which lets a reply carry an error status.
  const reply = Array.isArray(all) ? all.shift() : all;
  return reply instanceof Response ? reply : Response.json(reply);
};
/**
 * A function, as the body of a `Response` can be read only once: each use needs a new one.
 */
const denied = () =>
  Response.json(
    { message: 'You may not.' },
    { status: 403, headers: { 'x-amzn-errortype': 'AccessDeniedException' } },
  );

const aws = await startAwsForTests({
  answers: [
    { match: { service: 'cloudtrail' }, reply: ({ operation = '' }, body) => answer(operation, body) },
    { match: { service: 'access-analyzer' }, reply: ({ path }, body) => answer(path, body) },
  ],
});
const region = 'eu-west-1';
let session: TestSession;
const audit = () => clientOf(session.registry, awsAuditRequests);

// Vitest runs the returned function after each test, which disposes of that test's session.
beforeEach(() => {
  asked = [];
  replies = { '/analyzer': { analyzers: [] } };
  session = new TestSession(aws.credentials);
  registerAwsAuditIPCHandlers(session.registry, session);
  return () => session[Symbol.dispose]();
});

const analyzer = (name: string, status = 'ACTIVE') => ({
  arn: `arn:aws:access-analyzer:eu-west-1:1:analyzer/${name}`,
  name,
  type: 'ACCOUNT',
  status,
  createdAt: '2027-01-01T00:00:00Z',
});

test('tells who has changed a bucket lately, and who has access from outside', async () => {
  // CloudTrail's JSON carries times in seconds since 1970, while `Date.parse` gives milliseconds.
  const EventTime = Date.parse('2027-01-02T03:04:05Z') / 1000;
  const detail = {
    userIdentity: { type: 'AssumedRole', arn: 'arn:ada' },
    sourceIPAddress: '192.0.2.1',
    userAgent: 'console',
    readOnly: false,
    errorCode: 'AccessDenied',
    errorMessage: 'No.',
  };
  // The first event has no `Username`, so the name comes from the ARN in its detail. The detail of
  // the second is cut off in the middle and cannot be parsed, so what stands beside it has to do.
  // `NextToken` brings the first warning.
  replies.LookupEvents = {
    Events: [
      { EventId: '1', EventName: 'PutBucketPolicy', EventTime, CloudTrailEvent: JSON.stringify(detail) },
      {
        EventId: '2',
        Username: 'bob',
        CloudTrailEvent: '{"userIde',
        Resources: [{ ResourceName: 'photos' }],
      },
    ],
    NextToken: 'more',
  };
  // The disabled analyzer is neither listed nor asked, so two requests for findings follow, as
  // many as there are replies below.
  replies['/analyzer'] = { analyzers: [analyzer('old', 'DISABLED'), analyzer('first'), analyzer('second')] };
  const finding = { id: 'f1', resource: 'arn:aws:s3:::photos', status: 'ACTIVE', resourceOwnerAccount: '1' };
  // The first analyzer has a further page, which brings a warning. The second refuses, and yet the
  // finding and both analyzers from before stay in the evidence.
  replies['/findingv2'] = [{ findings: [finding], nextToken: 'more' }, denied()];

  const evidence = await audit().awsAuditInspectBucket({ bucketName: 'photos', region });
  expect(evidence).toMatchObject({
    success: true,
    cloudTrailEvents: [
      {
        id: '1',
        name: 'PutBucketPolicy',
        time: '2027-01-02T03:04:05.000Z',
        username: 'arn:ada',
        identityType: 'AssumedRole',
        sourceIp: '192.0.2.1',
        userAgent: 'console',
        readOnly: false,
        errorCode: 'AccessDenied',
        errorMessage: 'No.',
        resources: [],
      },
      { id: '2', username: 'bob', resources: [{ name: 'photos' }] },
    ],
    analyzers: [{ name: 'first' }, { name: 'second' }],
    findings: [{ id: 'f1', analyzerName: 'first', analyzerType: 'ACCOUNT', ownerAccount: '1' }],
    warnings: [
      'CloudTrail results are limited to the newest 50 matching management events.',
      'Access Analyzer first has more than 50 active findings for this resource.',
      'IAM Access Analyzer unavailable: You may not.',
    ],
    limitations: [/^CloudTrail/, /^Access Analyzer/].map((text) => expect.stringMatching(text)),
  });
  // Neither service was asked in another Region than the given one.
  expect(new Set(aws.requests().map((request) => request.region))).toEqual(new Set([region]));
});

// No number and 0 both mean 30 days; others are brought into the range from 1 to 90.
test.each([
  [undefined, 30],
  [0, 30],
  [365, 90],
  [-4, 1],
])('asked for %s days it looks back %s', async (days, expected) => {
  await audit().awsAuditInspectBucket({ bucketName: 'photos', region, days });
  // CloudTrail is asked before the analyzers, so its request is the first. Its times are in
  // seconds, hence 86,400 to a day.
  const [, { StartTime, EndTime }] = asked[0]! as [string, Record<string, number>];
  expect((EndTime! - StartTime!) / 86_400).toBeCloseTo(expected);
});

test('one source that is closed to the user leaves the other, which knows each part of AWS by its name', async () => {
  // There is no entry for the findings, so the analyzer's answer is empty and adds neither a
  // finding nor a warning.
  replies = { LookupEvents: denied(), '/analyzer': { analyzers: [analyzer('first')] } };
  expect(await audit().awsAuditInspectBucket({ bucketName: 'photos', region: 'cn-north-1' })).toMatchObject({
    success: true,
    analyzers: [{ name: 'first' }],
    warnings: ['CloudTrail unavailable: You may not.'],
  });
  // The Region cn-north-1 belongs to the partition `aws-cn`, and the analyzer's filter has to name
  // the bucket with that partition.
  expect(asked.at(-1)).toMatchObject([
    '/findingv2',
    { filter: { resource: { eq: ['arn:aws-cn:s3:::photos'] } } },
  ]);
  // Both services now answer with empty objects: no events is no reason for a warning, but no
  // analyzer is.
  replies = {};
  expect(await audit().awsAuditInspectBucket({ bucketName: 'photos', region })).toMatchObject({
    warnings: ['No active account or organization Access Analyzer was found in this Region.'],
  });
});

test('tells what the account belongs to, and what its dashboards report on', async () => {
  // S3 Control puts the account's ID in front of the host name, which works with a name but not
  // with an IP address.
  const endpoint = aws.endpoint.replace('127.0.0.1', 'localhost');
  // The SDK takes the S3 Control endpoint from this variable, so the handler's own client finds
  // the test server too.
  vi.stubEnv('AWS_ENDPOINT_URL_S3_CONTROL', endpoint);
  const settings = { region, credentials: aws.credentials };
  const control = new S3Control({ ...settings, endpoint });
  const AccountId = '123456789012';
  const put = (ConfigId: string, more: object = {}) =>
    control.putStorageLensConfiguration({
      AccountId,
      ConfigId,
      StorageLensConfiguration: {
        Id: ConfigId,
        IsEnabled: true,
        AccountLevel: { BucketLevel: {} },
        ...more,
      },
    });
  await put('team', { Include: { Regions: [region] } });
  await put('closed');
  // The path matches the reading of this one dashboard, not the listing, so it is still listed but
  // with an error in place of its details.
  aws.fault(
    { service: 's3-control', path: /closed$/ },
    { status: 403, code: 'AccessDenied', message: 'No.' },
  );
  const inspect = () => audit().awsAuditOrganizationStorageLens({ region });

  // The account is in no organization yet. That failure becomes a field of the answer and does not
  // keep the dashboards out.
  expect(await inspect()).toMatchObject({
    success: true,
    accountId: AccountId,
    organizationError: expect.stringContaining('not a member of an organization'),
    configurations: [
      { id: 'team', enabled: true, organizationWide: false, include: { Regions: [region] } },
      { id: 'closed', enabled: true, error: 'No.' },
    ],
  });
  await new OrganizationsClient(settings).send(new CreateOrganizationCommand({ FeatureSet: 'ALL' }));
  expect(await inspect()).toMatchObject({
    organization: { id: expect.stringMatching(/^o-/), managementAccountId: AccountId, featureSet: 'ALL' },
  });
});

test('sends the keys for a server of one’s own nowhere, and says why', async () => {
  session.signIn(aws.credentials, aws.endpoint);
  const error = 'AWS has nothing on record about this server. Sign in to AWS.';
  expect(await audit().awsAuditInspectBucket({ bucketName: 'photos' })).toEqual({ success: false, error });
  expect(await audit().awsAuditOrganizationStorageLens()).toEqual({ success: false, error });
  // The bucket's name is checked before the account, so this error comes first even with a server
  // of one's own.
  expect(await audit().awsAuditInspectBucket({ bucketName: '' })).toEqual({
    success: false,
    error: 'bucketName is required',
  });
  session.signOut();
  expect(await audit().awsAuditOrganizationStorageLens()).toEqual({
    success: false,
    error: 'No credentials available',
  });
  // The server signed in to above is the test server itself, so a request to it would be listed
  // here.
  expect(aws.requests()).toEqual([]);
});
