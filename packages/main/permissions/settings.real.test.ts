/*
 * Puts bucket policy, Block Public Access and CORS through the same scenarios, against a local AWS
 * and against the same server addressed as a compatible one. Each entry of settings supplies the
 * operation name, the reply field, the empty value and two differing values, and open turns it
 * into read, write and remove calls. The session variable is shared: open or the test itself fills
 * it, and afterEach disposes of it. Whether a refused request wrote anything is checked through
 * changes.
 */
import { DeleteBucketPolicyCommand, HeadBucketCommand, PutBucketPolicyCommand } from '@aws-sdk/client-s3';
import { afterEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { TestPermissions } from './testPermissions.ts';

const photos = { bucketName: 'photos' };
/**
 * Stands for a proxy's sign-in page: a reply with status 200 that holds no setting.
 */
const webPage = '<!doctype html><html><body>Sign in<br></body></html>';

interface Setting {
  /** As S3 calls it in its requests. */
  name: 'BucketPolicy' | 'PublicAccessBlock' | 'BucketCors';
  /** Where the window finds it in a reply. */
  field: string;
  /** What it finds there when a bucket has none. */
  none: null | [];
  /**
   * The default that write sends and that remove claims to have seen.
   */
  value: unknown;
  /**
   * Differs from value, for a second change or a wrong idea of what the bucket has.
   */
  another: unknown;
}

/**
 * The uneven spaces and the line break matter, since the tests expect the policy back as exactly
 * this text.
 */
const policyOf = (Action: string) =>
  `{ "Version": "2012-10-17",\n "Statement": [{"Effect":"Deny","Principal":"*","Action":"${Action}","Resource":"arn:aws:s3:::photos/*"}] }`;

const settings: Setting[] = [
  {
    name: 'BucketPolicy',
    field: 'policy',
    none: null,
    value: policyOf('s3:*'),
    another: policyOf('s3:PutObject'),
  },
  {
    name: 'PublicAccessBlock',
    field: 'config',
    none: null,
    value: {
      BlockPublicAcls: true,
      IgnorePublicAcls: false,
      BlockPublicPolicy: true,
      RestrictPublicBuckets: false,
    },
    another: {
      BlockPublicAcls: true,
      IgnorePublicAcls: true,
      BlockPublicPolicy: false,
      RestrictPublicBuckets: false,
    },
  },
  {
    name: 'BucketCors',
    field: 'rules',
    none: [],
    value: [
      { AllowedMethods: ['GET', 'PUT'], AllowedOrigins: ['https://a.example'], MaxAgeSeconds: 600 },
      {
        ID: 'all',
        AllowedMethods: ['HEAD'],
        AllowedOrigins: ['*'],
        AllowedHeaders: ['*'],
        ExposeHeaders: ['etag'],
      },
    ],
    another: [{ AllowedMethods: ['GET'], AllowedOrigins: ['https://a.example'] }],
  },
];

const aws = await startAwsForTests({
  bucket: { Bucket: 'photos' },
  answers: [
    { match: { method: 'GET', bucket: 'behind-a-proxy' }, reply: () => new Response(webPage) },
    { match: { method: 'GET', bucket: 'plain' }, reply: () => new Response(null, { status: 204 }) },
    { match: { method: 'PUT', bucket: 'says-yes' }, reply: () => new Response(webPage) },
    { match: { method: 'GET', bucket: 'says-yes' }, reply: ({ operation }) => hasNone(operation) },
  ],
});

/** How S3 says that a bucket does not have a setting. */
function hasNone(operation = ''): Response {
  // GetBucketCors becomes CORS and thus NoSuchCORSConfiguration, GetPublicAccessBlock becomes
  // NoSuchPublicAccessBlockConfiguration, and GetBucketPolicy becomes NoSuchBucketPolicy, without
  // the ending.
  const name = operation.replace('GetBucketCors', 'CORS').replace(/^Get/, '');
  const code = `NoSuch${name}${name === 'BucketPolicy' ? '' : 'Configuration'}`;
  return new Response(`<Error><Code>${code}</Code></Error>`, { status: 404 });
}

let session: TestPermissions;
afterEach(() => session[Symbol.dispose]());

/** Signed in to the local AWS as such, or as to a compatible server. */
function open({ name, field, none, value }: Setting, endpoint?: string) {
  session = new TestPermissions(aws.credentials, endpoint);
  const { api } = session;
  return {
    // The method name is put together from the entry, such as getBucketCors, so name must match
    // the API's spelling.
    read: (bucket = photos) => api[`get${name}`](bucket),
    // By default the caller has seen an empty bucket, so a second write needs its own seen.
    write: (bucket = photos, wanted = value, seen: unknown = none) =>
      api[`put${name}`]({ ...bucket, [field]: wanted, seen } as never),
    // confirm and seen go along for each setting, though removing Block Public Access looks at
    // confirm alone.
    remove: (bucket = photos, seen = value) =>
      api[`delete${name}`]({ ...bucket, confirm: true, seen } as never),
    none: { success: true, [field]: none },
    found: { success: true, [field]: value },
  };
}
const changes = () => aws.requests({ method: /PUT|DELETE/ });

test.each(settings)('$name comes and goes, at AWS and on compatible servers', async (setting) => {
  for (const endpoint of [undefined, aws.endpoint]) {
    const { read, write, remove, none, found } = open(setting, endpoint);
    expect(await read()).toEqual(none);
    // Nothing is there yet, and seen names a value the bucket does not have; it still succeeds, as
    // the setting is already gone.
    expect(await remove()).toEqual({ success: true });
    // The blanks around the name are trimmed, as the read of photos below finds the value.
    expect(await write({ bucketName: ' photos\n' })).toEqual({ success: true });
    expect(await read()).toEqual(found);
    expect(await remove()).toEqual({ success: true });
    expect(await read()).toEqual(none);
    // open replaces the session in the next round, and afterEach would dispose of the last one
    // only.
    session[Symbol.dispose]();
  }
});

test.each(settings)('a server that does not know $name loses no bucket over it', async (setting) => {
  const { read, write, remove } = open(setting, aws.endpoint);
  const asked = `Get${setting.name}`;
  const notKnown = { success: false, code: 'InvalidResponse' };
  // The server now treats a request for the setting as one for the bucket itself. A DELETE without
  // its query would delete the bucket, so the failed read has to stop it.
  aws.fault({ operation: new RegExp(setting.name) }, { ignoreQuery: true });
  for (const bucket of [photos, { bucketName: 'behind-a-proxy' }])
    for (const ask of [read, write, remove]) expect(await ask(bucket)).toMatchObject(notKnown);
  // Two buckets times three calls: write and remove stop after the one read they begin with.
  expect(aws.requests(asked)).toHaveLength(6);
  expect(changes()).toEqual([]);
  // Throws if the bucket has gone.
  await aws.client().send(new HeadBucketCommand({ Bucket: 'photos' }));
});

test.each(settings)('a server that only says that it has taken $name is no success', async (setting) => {
  const { read, write, none } = open(setting, aws.endpoint);
  const taken = { bucketName: 'says-yes' };
  // The PUT gets status 200, but the read after it still finds nothing, and that decides.
  expect(await write(taken)).toMatchObject({ success: false, code: 'VerificationFailed' });
  expect(await read(taken)).toEqual(none);
});

test('a server that has nothing to answer has no CORS rules', async () => {
  session = new TestPermissions(aws.credentials, aws.endpoint);
  const plain = { bucketName: 'plain' };
  expect(await session.api.getBucketCors(plain)).toEqual({ success: true, rules: [] });
  // An empty list matches what was read, so there is nothing to delete and no request goes out.
  expect(await session.api.deleteBucketCors({ ...plain, seen: [] })).toEqual({ success: true });
  expect(changes()).toEqual([]);
});

test.each(settings)('a change of $name whose answer is lost is found', async (setting) => {
  const { read, write, remove, none, found } = open(setting);
  // The server carries out the change and only its reply is lost, so reading again finds it.
  aws.fault({ method: /PUT|DELETE/ }, { cutReplyAfter: 0 });
  expect(await write()).toEqual({ success: true });
  expect(await read()).toEqual(found);
  expect(await remove()).toEqual({ success: true });
  expect(await read()).toEqual(none);

  aws.reset();
  // Here the request itself never arrives, so the bucket has nothing that could pass for success.
  aws.fault({ method: 'PUT' }, { cutRequestAfter: 0 });
  expect(await write()).toMatchObject({ success: false });
});

test.each(settings)('$name that others have changed stays', async (setting) => {
  const { name, value, another, none } = setting;
  const { read, write, remove, found } = open(setting);
  const isRefused = { success: false, code: 'SettingsChanged' };
  await write();
  // Clears the recorded requests but keeps the stored setting, which the checks below rely on.
  aws.reset();
  expect(await write(photos, another, none)).toMatchObject(isRefused);
  // Removing this one is confirmed by itself.
  if (name !== 'PublicAccessBlock') expect(await remove(photos, another)).toMatchObject(isRefused);
  // seen is out of date here, but the bucket already has the wanted value, so it succeeds without
  // a write.
  expect(await write(photos, value, none)).toEqual({ success: true });
  expect(changes()).toEqual([]);
  expect(await read()).toEqual(found);
  expect(await write(photos, another, value)).toEqual({ success: true });
});

test('what others write after a try that got lost stays', async () => {
  const { read, write } = open(settings[0]!);
  const Policy = policyOf('s3:GetObject');
  const meanwhile = () => aws.client().send(new PutBucketPolicyCommand({ Bucket: 'photos', Policy }));
  // The first PUT is lost while another client stores its own policy. Simply sending it again
  // would overwrite that one.
  aws.fault('PutBucketPolicy', { times: 1, meanwhile, cutRequestAfter: 0 });
  expect(await write()).toMatchObject({ success: false, code: 'SettingsChanged' });
  expect(await read()).toEqual({ success: true, policy: Policy });
});

test('a setting that has gone meanwhile counts as removed', async () => {
  const { write, remove } = open(settings[0]!);
  await write();
  const meanwhile = () => aws.client().send(new DeleteBucketPolicyCommand({ Bucket: 'photos' }));
  // The other client deletes the policy first, so the session's own DELETE is told that there is
  // none. The wanted state is reached all the same.
  aws.fault('DeleteBucketPolicy', { meanwhile, status: 404, code: 'NoSuchBucketPolicy' });
  expect(await remove()).toEqual({ success: true });
});

test('what S3 would take for something else is not sent', async () => {
  session = new TestPermissions(aws.credentials);
  const { api } = session;
  const refusal = { success: false, code: expect.stringMatching(/^Invalid/) };
  expect(await api.putBucketPolicy({ ...photos, policy: '{}', seen: null })).toMatchObject(refusal);
  // The field is called ExposeHeaders, as in the table above; this near miss has to be refused,
  // not dropped.
  const rules = [{ AllowedMethods: ['GET'], AllowedOrigins: ['*'], ExposedHeaders: ['etag'] }];
  expect(await api.putBucketCors({ ...photos, rules, seen: [] })).toMatchObject(refusal);
  expect(aws.requests()).toEqual([]);
});

test.each(settings)('$name is not changed without a bucket, a right or a sign-in', async (setting) => {
  const { read, write, remove } = open(setting);
  const isRefused = async (code: string, bucket = photos) => {
    for (const ask of [read, write, remove])
      expect(await ask(bucket)).toMatchObject({ success: false, code, error: expect.stringMatching(/./) });
  };
  await isRefused('InvalidParameter_BucketName', { bucketName: ' ' });
  await isRefused('InvalidParameter', { bucketName: 'photos/2026' });
  // Only reads are refused, yet write and remove fail as well, because they read before they
  // change anything.
  aws.fault({ method: 'GET' }, { status: 403, code: 'AccessDenied', message: 'Access Denied' });
  await isRefused('AccessDenied');
  // Comes last, as nothing works after it. The refusal of reads is still in place, so NotLoggedIn
  // shows that the sign-in is checked before S3 is asked.
  session.signOut();
  await isRefused('NotLoggedIn');
  expect(changes()).toEqual([]);
});
