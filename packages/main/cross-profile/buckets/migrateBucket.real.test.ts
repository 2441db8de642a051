/*
 * Runs prepareDestinationBucket and removeEmptiedBucket with SDK clients against local test
 * servers, one in the role of AWS and one of a compatible server. Most tests furnish "originals"
 * with known settings, begin a run with the migration helper, let the step work, and then compare
 * the settings of "copies" and the warnings in their order. Injected faults bring about refusals,
 * stops and lacking features, and the recorded requests show what was sent. The tests expect
 * "originals" to be there with Object Lock; those that need a plain one erase and create it first.
 */
import {
  CreateBucketCommand,
  type CreateBucketCommandInput,
  CreateMultipartUploadCommand,
  DeleteObjectCommand,
  GetBucketCorsCommand,
  GetBucketEncryptionCommand,
  GetBucketLifecycleConfigurationCommand,
  GetBucketOwnershipControlsCommand,
  GetBucketTaggingCommand,
  GetBucketVersioningCommand,
  GetBucketWebsiteCommand,
  GetObjectLockConfigurationCommand,
  GetPublicAccessBlockCommand,
  HeadBucketCommand,
  PutBucketCorsCommand,
  PutBucketEncryptionCommand,
  PutBucketLifecycleConfigurationCommand,
  PutBucketOwnershipControlsCommand,
  PutBucketTaggingCommand,
  PutBucketVersioningCommand,
  PutBucketWebsiteCommand,
  PutObjectCommand,
  PutObjectLockConfigurationCommand,
  PutPublicAccessBlockCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { CrossProfileTransferOptions } from '@corvane/bridge/cross-profile/transferJob.ts';
import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { startLocalAws } from '../../../../test/aws/index.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { DEFAULT_CROSS_PROFILE_TRANSFER_OPTIONS } from '../request/transferOptions.ts';
import { beginTestRun } from '../testRun.ts';
import { prepareDestinationBucket, removeEmptiedBucket } from './migrateBucket.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'originals', ObjectLockEnabledForBucket: true } });
const server = await startLocalAws();
afterAll(() => server.stop());
// All tests here share this second server, so what one test left on it has to go before the next.
beforeEach(async () => {
  server.reset();
  await server.erase();
});

const s3 = aws.client();
/**
 * The first two share their credentials and differ in the Region, so a run between them crosses
 * Regions within one account. The third has an endpoint of its own.
 */
const accounts = {
  aws: aws.credentials,
  ireland: { ...aws.credentials, region: 'eu-west-1' },
  server: { ...server.credentials, endpointUrl: server.endpoint },
};
type Account = keyof typeof accounts;
/**
 * copySettings ends with this warning whatever was chosen, which is why it comes last in the
 * expectations.
 */
const always =
  'Bucket policy, ACLs, logging, notifications, replication, inventory, access points, and CloudFront integrations were intentionally not copied because their principals or external resources require review.';
/** A migration from the bucket "originals" to "copies", and what the user is told. */
async function migration(
  options: Partial<CrossProfileTransferOptions> = {},
  {
    from = 'aws',
    to = 'aws',
    stop = new AbortController(),
  }: { from?: Account; to?: Account; stop?: AbortController } = {},
) {
  const run = await beginTestRun(
    { source: accounts[from], destination: accounts[to] },
    { job: { operation: 'migrate-bucket' }, options, signal: stop.signal },
  );
  // The run goes on adding to this same array, so a test can take it before the step and read it
  // afterwards.
  return { run, warnings: run.warnings };
}

const rule = (ID: string, Days: number) =>
  ({ ID, Status: 'Enabled', Filter: { Prefix: 'logs/' }, Expiration: { Days } }) as const;
/**
 * The strictest block. The source has BlockPublicPolicy off, so copying its value over this one
 * would weaken the destination.
 */
const blocked = {
  BlockPublicAcls: true,
  IgnorePublicAcls: true,
  BlockPublicPolicy: true,
  RestrictPublicBuckets: true,
};

/** Writes and reads each setting. The first value is the source's, the second one that the destination has of its own. */
const settings = {
  Versioning: {
    // S3 refuses to suspend versioning in a bucket with Object Lock, so the second value only
    // suits a bucket without it.
    put: (Bucket: string, own: boolean) =>
      new PutBucketVersioningCommand({
        Bucket,
        VersioningConfiguration: { Status: own ? 'Suspended' : 'Enabled' },
      }),
    get: GetBucketVersioningCommand,
  },
  'Default encryption': {
    // The source's value names no key, so it can be copied to another Region or server without a
    // warning.
    put: (Bucket: string, own: boolean) =>
      new PutBucketEncryptionCommand({
        Bucket,
        ServerSideEncryptionConfiguration: {
          Rules: [{ ApplyServerSideEncryptionByDefault: { SSEAlgorithm: own ? 'AES256' : 'aws:kms' } }],
        },
      }),
    get: GetBucketEncryptionCommand,
  },
  'Lifecycle rules': {
    // The minimum size is not the one that S3 uses by default, so the comparison also notices when
    // this field is not copied along.
    put: (Bucket: string, own: boolean) =>
      new PutBucketLifecycleConfigurationCommand({
        Bucket,
        TransitionDefaultMinimumObjectSize: 'varies_by_storage_class',
        LifecycleConfiguration: { Rules: [own ? rule('own', 900) : rule('logs', 30)] },
      }),
    get: GetBucketLifecycleConfigurationCommand,
  },
  CORS: {
    put: (Bucket: string, own: boolean) =>
      new PutBucketCorsCommand({
        Bucket,
        CORSConfiguration: { CORSRules: [{ AllowedMethods: [own ? 'GET' : 'PUT'], AllowedOrigins: ['*'] }] },
      }),
    get: GetBucketCorsCommand,
  },
  'Bucket tags': {
    put: (Bucket: string, own: boolean) =>
      new PutBucketTaggingCommand({
        Bucket,
        Tagging: { TagSet: [{ Key: 'team', Value: own ? 'ops' : 'web' }] },
      }),
    get: GetBucketTaggingCommand,
  },
  'Website configuration': {
    put: (Bucket: string, own: boolean) =>
      new PutBucketWebsiteCommand({
        Bucket,
        WebsiteConfiguration: {
          IndexDocument: { Suffix: own ? 'home.html' : 'index.html' },
          ErrorDocument: { Key: 'error.html' },
        },
      }),
    get: GetBucketWebsiteCommand,
  },
  'Object Ownership': {
    // Both values keep ACLs in use, unlike the BucketOwnerEnforced that S3 gives a new bucket.
    put: (Bucket: string, own: boolean) =>
      new PutBucketOwnershipControlsCommand({
        Bucket,
        OwnershipControls: { Rules: [{ ObjectOwnership: own ? 'ObjectWriter' : 'BucketOwnerPreferred' }] },
      }),
    get: GetBucketOwnershipControlsCommand,
  },
  'Public access block': {
    put: (Bucket: string, own: boolean) =>
      new PutPublicAccessBlockCommand({
        Bucket,
        PublicAccessBlockConfiguration: own ? blocked : { ...blocked, BlockPublicPolicy: false },
      }),
    get: GetPublicAccessBlockCommand,
  },
  'Object Lock': {
    // S3 takes this only for a bucket with versioning on, which is why Versioning has to be
    // written earlier.
    put: (Bucket: string, own: boolean) =>
      new PutObjectLockConfigurationCommand({
        Bucket,
        ObjectLockConfiguration: {
          ObjectLockEnabled: 'Enabled',
          Rule: { DefaultRetention: { Mode: 'GOVERNANCE', Days: own ? 1 : 10 } },
        },
      }),
    get: GetObjectLockConfigurationCommand,
  },
};
type Name = keyof typeof settings;
/**
 * The order of the keys matters twice: furnish writes in it, with Versioning before Object Lock,
 * and the warnings are expected to list the settings in it.
 */
const names = Object.keys(settings) as Name[];

async function furnish(Bucket: string, own: boolean, client: S3Client = s3, chosen = names) {
  // The commands form a union that send has no overload for, so one type is named for all of them.
  for (const name of chosen) await client.send(settings[name].put(Bucket, own) as PutBucketCorsCommand);
}

/** All settings of a bucket, or the codes by which S3 says that there is none. */
async function settingsOf(Bucket: string, client: S3Client = s3, chosen = names) {
  const settingsByName: Partial<Record<Name, object>> = {};
  // One after another: a client that follows several redirects at once may keep the wrong Region.
  for (const name of chosen) {
    const get = new settings[name].get({ Bucket }) as GetBucketCorsCommand;
    // The metadata differs with each request and is left out. An error becomes its code, so two
    // buckets that both lack a setting compare as equal.
    const { $metadata, ...found } = await client
      .send(get)
      .catch(({ name: code }) => ({ $metadata: {}, code }));
    settingsByName[name] = found;
  }
  return settingsByName;
}

/**
 * Makes "copies" unless the input names another bucket, as the later spread wins.
 */
const create = (input: Partial<CreateBucketCommandInput> = {}, client = s3) =>
  client.send(new CreateBucketCommand({ Bucket: 'copies', ...input }));
/**
 * One small object is enough to make a bucket count as in use.
 */
const put = (Bucket: string) => s3.send(new PutObjectCommand({ Bucket, Key: 'a', Body: 'a' }));

test('a new bucket gets all settings before any object, and a later run finds nothing to do', async () => {
  await furnish('originals', false);
  const { run, warnings } = await migration({}, { to: 'ireland' });
  await prepareDestinationBucket(run);
  expect(await settingsOf('copies')).toEqual(await settingsOf('originals'));
  expect(warnings).toEqual([always]);
  expect((await s3.send(new HeadBucketCommand({ Bucket: 'copies' }))).BucketRegion).toBe('eu-west-1');
  const writes = aws.requests({ method: 'PUT' }).map(({ operation }) => operation);
  // A bucket made with Object Lock has versioning on from the start, so the first setting left to
  // write is the encryption.
  expect(writes.slice(0, 2)).toEqual(['CreateBucket', 'PutBucketEncryption']);

  // Forgets the requests so far, so that the check below sees only those of the second pass.
  aws.reset();
  // The second pass meets a bucket in use. As all settings already match the source, this holds
  // nothing back and adds no warning.
  await put('copies');
  await prepareDestinationBucket(run);
  expect(aws.requests({ method: 'PUT' })).toEqual([]);
  expect(warnings).toEqual([always]);
});

test('a run that was killed after it had made the bucket goes on with the settings', async () => {
  await furnish('originals', false);
  await create({ ObjectLockEnabledForBucket: true });
  // Leaves the state of a run that ended halfway: one setting has the source's value already, the
  // others are still to come.
  await furnish('copies', false, s3, ['Lifecycle rules']);
  const { run, warnings } = await migration();
  await prepareDestinationBucket(run);
  expect(await settingsOf('copies')).toEqual(await settingsOf('originals'));
  expect(warnings).toEqual([always]);
});

test('what AWS gives each new bucket makes room for the source’s settings, but no block is weakened', async () => {
  await furnish('originals', false);
  // Together with the next line this sets up what S3 gives a new bucket: ACLs off, AES256 and a
  // full public access block. None of it was chosen by anybody, so an empty bucket may lose it.
  await create({ ObjectOwnership: 'BucketOwnerEnforced', ObjectLockEnabledForBucket: true });
  await furnish('copies', true, s3, ['Default encryption', 'Public access block']);
  const { run, warnings } = await migration();
  await prepareDestinationBucket(run);
  const block = await settingsOf('copies', s3, ['Public access block']);
  // The later spread wins, so the source's settings are expected in all but the public access
  // block.
  expect(await settingsOf('copies')).toEqual({ ...(await settingsOf('originals')), ...block });
  expect(block).toEqual({ 'Public access block': { PublicAccessBlockConfiguration: blocked } });
  expect(warnings).toEqual([expect.stringMatching(/different: Public access block\.$/), always]);
});

test('a bucket that was there keeps all settings that it has, and the user reads which', async () => {
  // The bucket is created without Object Lock, as its versioning could not be suspended otherwise.
  const own = names.filter((name) => name !== 'Object Lock');
  await furnish('originals', false);
  await create();
  await furnish('copies', true, s3, own);
  const before = await settingsOf('copies');
  const { run, warnings } = await migration();
  // With an object in the bucket even AES256 is kept, which the test above saw replaced in an
  // empty one.
  await put('copies');
  await prepareDestinationBucket(run);
  expect(await settingsOf('copies')).toEqual(before);
  // The list also names Object Lock, although the destination has none: the source's lock is not
  // put on a bucket in use.
  expect(warnings).toEqual([
    `The destination bucket keeps these settings as it has them, although the source's are different: ${names.join(', ')}.`,
    always,
  ]);
});

test('a bucket in use gets what it lacks, but nothing that would expire, lock or close its own files', async () => {
  await furnish('originals', false);
  await create();
  await put('copies');
  const { run, warnings } = await migration();
  await prepareDestinationBucket(run);
  const [found, source] = [await settingsOf('copies'), await settingsOf('originals')];
  // Names the settings whose value is now that of the source, whether they were copied or matched
  // before.
  const same = names.filter((name) => JSON.stringify(found[name]) === JSON.stringify(source[name]));
  // These act on files that the bucket already had or on who may reach them. The source's
  // lifecycle rule, for instance, would expire what lies under logs/ after 30 days.
  const closing: Name[] = ['Lifecycle rules', 'Object Ownership', 'Object Lock'];
  expect(same).toEqual(names.filter((name) => !closing.includes(name)));
  expect(warnings[0]).toMatch(/different: Lifecycle rules, Object Ownership, Object Lock\.$/);
});

test('a source without settings changes nothing, and nothing that is not chosen is read', async () => {
  // The bucket from the setup has Object Lock, which is a setting itself, so a plain one has to
  // take its place.
  await aws.erase();
  await create({ Bucket: 'originals' });
  const { run, warnings } = await migration();
  await prepareDestinationBucket(run);
  expect(await settingsOf('copies')).toEqual(await settingsOf('originals'));
  expect(warnings).toEqual([always]);

  aws.reset();
  const all = DEFAULT_CROSS_PROFILE_TRANSFER_OPTIONS.migrateConfiguration;
  // Turns off each option that the defaults know, so a newly added setting is covered without a
  // change here.
  const none = Object.fromEntries(Object.keys(all).map((name) => [name, false])) as typeof all;
  const other = await migration({ migrateConfiguration: none });
  await prepareDestinationBucket(other.run);
  // Not even a read goes to the source, because copySettings skips an option before it calls its
  // copy function.
  expect(aws.requests({ bucket: 'originals' })).toEqual([]);
  expect(other.warnings).toEqual([always]);
});

// The refusal may come while reading either side or while writing. In each case one warning
// appears for that setting and none for the others, which shows that the rest went through.
test.each([
  ['GetBucketCors', 'originals', 'CORS was not migrated: No.'],
  ['GetBucketCors', 'copies', 'CORS was not migrated: No.'],
  ['PutBucketTagging', 'copies', 'Bucket tags was not migrated: No.'],
  ['GetBucketLifecycleConfiguration', 'originals', 'Lifecycle rules was not migrated: No.'],
])('a refused %s of "%s" is told with the name of the setting', async (operation, bucket, warning) => {
  await furnish('originals', false);
  aws.fault({ operation, bucket }, { status: 403, code: 'AccessDenied', message: 'No.' });
  const { run, warnings } = await migration();
  await prepareDestinationBucket(run);
  expect(warnings).toEqual([warning, always]);
});

test('a stop ends the step without a word about settings', async () => {
  await furnish('originals', false);
  const stop = new AbortController();
  const { run, warnings } = await migration({}, { stop });
  // The stop comes along with the refusal, so the error that arrives is a 403 while the signal is
  // already aborted. The stop has to win.
  aws.fault('GetBucketCors', { meanwhile: () => stop.abort(), status: 403 });
  await expect(prepareDestinationBucket(run)).rejects.toThrow('aborted');
  // Even the closing warning is missing, because the error leaves copySettings before it gets
  // there.
  expect(warnings).toEqual([]);
});

test('a bucket of somebody else fails the job', async () => {
  // S3 answers 403 to HeadBucket for a bucket that exists but that the caller may not open, so
  // creating it is no way out.
  aws.fault({ operation: 'HeadBucket', bucket: 'copies' }, { status: 403 });
  const { run } = await migration();
  await expect(prepareDestinationBucket(run)).rejects.toThrow('cannot open the bucket "copies"');
  expect(aws.requests({ method: 'PUT' })).toEqual([]);
});

test('a history needs versioning that is on, although the source has suspended it', async () => {
  await aws.erase();
  await create({ Bucket: 'originals' });
  // The second value of Versioning is "Suspended". Copied as it is, the destination would not keep
  // a version for each write of the history.
  await furnish('originals', true, s3, ['Versioning']);
  await prepareDestinationBucket((await migration({ versionMode: 'all' })).run);
  expect(await s3.send(new GetBucketVersioningCommand({ Bucket: 'copies' }))).toMatchObject({
    Status: 'Enabled',
  });
});

describe('the key that a bucket encrypts with', () => {
  const KMSMasterKeyID = 'arn:aws:kms:us-east-1:123456789012:key/1234abcd-12ab-34cd-56ef-1234567890ab';
  const chosen = { destinationEncryption: 'aws:kms', destinationKmsKeyId: 'alias/there' };
  const notCopied = expect.stringMatching(/^Default SSE-KMS encryption was not copied/);

  // Within one account and Region the key goes along. Another Region or another server has a
  // different key store, so the key stays behind with a warning. A key chosen for the destination
  // is used without looking at the source's.
  test.each<[Account, Partial<CrossProfileTransferOptions>, string | undefined, unknown[]]>([
    ['aws', {}, KMSMasterKeyID, [always]],
    ['ireland', {}, undefined, [notCopied, always]],
    ['server', {}, undefined, [notCopied, always]],
    ['ireland', chosen, 'alias/there', [always]],
  ])('to %s with %j', async (to, options, key, told) => {
    await s3.send(
      new PutBucketEncryptionCommand({
        Bucket: 'originals',
        ServerSideEncryptionConfiguration: {
          Rules: [{ ApplyServerSideEncryptionByDefault: { SSEAlgorithm: 'aws:kms', KMSMasterKeyID } }],
        },
      }),
    );
    const { run, warnings } = await migration(options, { to });
    await prepareDestinationBucket(run);
    // A bucket without an encryption setting makes this request fail, which counts here like a
    // setting without a key.
    const found = await run.destination.client
      .send(new GetBucketEncryptionCommand({ Bucket: 'copies' }))
      .catch(() => undefined);
    const [rule] = found?.ServerSideEncryptionConfiguration?.Rules ?? [];
    expect(rule?.ApplyServerSideEncryptionByDefault?.KMSMasterKeyID).toBe(key);
    expect(warnings).toEqual(told);
  });
});

describe('a compatible server', () => {
  // Left out of furnishing and comparing on the server, as these are the settings that it is made
  // to lack.
  const lacking = ['Object Ownership', 'Public access block'] as Name[];
  const known = names.filter((name) => !lacking.includes(name));
  // A server can lack a setting in two ways: it says so with 501, or it overlooks the query that
  // names the setting and treats the request as one for the bucket itself.
  const lacks = (operation: string, ignoreQuery: boolean) =>
    server.fault(operation, ignoreQuery ? { ignoreQuery } : { status: 501, code: 'NotImplemented' });

  test.each([false, true])(
    'what it lacks is left out with one warning (it ignores the query: %s)',
    async (ignores) => {
      // Reading and writing are both made to fail, so it does not matter which of them the copy
      // tries first.
      for (const kind of ['BucketOwnershipControls', 'PublicAccessBlock'])
        for (const verb of ['Get', 'Put']) lacks(verb + kind, ignores);
      await furnish('originals', false);
      const there = await migration({}, { to: 'server' });
      await prepareDestinationBucket(there.run);
      expect(await settingsOf('copies', server.client(), known)).toEqual(
        await settingsOf('originals', s3, known),
      );
      // Both settings share one warning, and it reads the same whether the source or the
      // destination lacks them.
      const left =
        'These settings were not migrated, as one of the two servers does not know them: Object Ownership, Public access block.';
      expect(there.warnings).toEqual([left, always]);

      // And back.
      await create({ Bucket: 'originals', ObjectLockEnabledForBucket: true }, server.client());
      await furnish('originals', false, server.client(), known);
      // The first migration made its "copies" on the server, so on AWS this run starts without
      // that bucket.
      const back = await migration({}, { from: 'server' });
      await prepareDestinationBucket(back.run);
      expect(await settingsOf('copies', s3, known)).toEqual(await settingsOf('originals', s3, known));
      expect(back.warnings).toEqual([left, always]);
    },
  );

  test('without Object Lock it gets a bucket without', async () => {
    // Matches only the creation that asks for Object Lock, so that one without the header gets
    // through.
    const withLock = { operation: 'CreateBucket', headers: { 'x-amz-bucket-object-lock-enabled': /true/i } };
    server.fault(withLock, { status: 501, code: 'NotImplemented' });
    for (const verb of ['Get', 'Put'])
      server.fault(`${verb}ObjectLockConfiguration`, { status: 501, code: 'NotImplemented' });
    const { run, warnings } = await migration({}, { to: 'server' });
    await prepareDestinationBucket(run);
    // Only the missing setting is told; that the bucket could not be created with a lock is no
    // warning of its own.
    expect(warnings).toEqual([expect.stringMatching(/does not know them: Object Lock\.$/), always]);
  });
});

describe('the source bucket', () => {
  const remains = expect.stringMatching(
    /^The source bucket was not deleted because objects, versions, delete/,
  );
  const uploads = 'The source bucket was not deleted because unfinished uploads remain in it.';
  // Both outcomes become a boolean, so any failure of HeadBucket counts as gone.
  const gone = () =>
    s3.send(new HeadBucketCommand({ Bucket: 'originals' })).then(
      () => false,
      () => true,
    );
  const deletes = { deleteSourceBucketWhenEmpty: true };

  // The last value is what the user is told. When it is empty, the bucket must have been deleted,
  // and otherwise it must still be there.
  test.each<[string, () => unknown, unknown[]]>([
    ['nothing', () => {}, []],
    ['an object', () => put('originals'), [remains]],
    [
      'a delete marker',
      async () => {
        // Deleting without a version adds a marker, and deleting the first version then leaves the
        // marker alone. A plain listing shows nothing here, so only the listing of versions can
        // find it.
        const { VersionId } = await put('originals');
        await s3.send(new DeleteObjectCommand({ Bucket: 'originals', Key: 'a' }));
        await s3.send(new DeleteObjectCommand({ Bucket: 'originals', Key: 'a', VersionId }));
      },
      [remains],
    ],
    [
      'an upload',
      () => s3.send(new CreateMultipartUploadCommand({ Bucket: 'originals', Key: 'a' })),
      [uploads],
    ],
  ])('with %s in it', async (_, fill, told) => {
    await fill();
    const { run, warnings } = await migration(deletes);
    // The number tells how many objects failed, so with 0 only the content of the bucket decides.
    await removeEmptiedBucket(run, 0);
    expect(warnings).toEqual(told);
    expect(await gone()).toBe(!told.length);
  });

  test('stays when objects have failed, when nobody wants it to go, and when nobody can look into it', async () => {
    const failed = await migration(deletes);
    // The bucket is empty, yet one failed object is enough to keep it.
    await removeEmptiedBucket(failed.run, 1);
    expect(failed.warnings).toEqual([remains]);
    const unwanted = await migration();
    await removeEmptiedBucket(unwanted.run, 0);
    expect(unwanted.warnings).toEqual([]);
    // Covers both cases above: a failure and a missing wish are each settled before S3 is asked
    // anything.
    expect(aws.requests()).toEqual([]);

    // The plain listing succeeds and finds nothing, but without the versions the bucket is not
    // known to be empty. On AWS findContent passes this error on, and it ends in a warning instead
    // of a deletion.
    aws.fault('ListObjectVersions', { status: 403, code: 'AccessDenied', message: 'No.' });
    const closed = await migration(deletes);
    await removeEmptiedBucket(closed.run, 0);
    expect(closed.warnings).toEqual([
      'Objects were transferred, but the empty source bucket could not be deleted: No.',
    ]);
    expect(await gone()).toBe(false);
  });
});
