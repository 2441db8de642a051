/*
 * Tests how unfinished multipart uploads are found, priced, aborted and ended by a lifecycle rule.
 * The tests prepare uploads and rules with an S3 client of their own, call the feature through
 * session.api, and often look at S3 again to see what really changed. A new session is made before
 * each test and disposed after it, together with the work registered on it.
 */
import {
  CreateBucketCommand,
  GetBucketLifecycleConfigurationCommand,
  type LifecycleRule,
  ListMultipartUploadsCommand,
  PutBucketLifecycleConfigurationCommand,
} from '@aws-sdk/client-s3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { leaveUpload } from '../../../../test/support/leaveUpload.ts';
import { TestCosts } from '../testCosts.ts';

const photos = { bucketName: 'photos' };
const CreateBucketConfiguration = { LocationConstraint: 'us-west-1' } as const;
/**
 * One server serves the whole file. Several tests expect exact counts of uploads, so each has to
 * begin without those of the test before.
 */
const aws = await startAwsForTests({ bucket: { Bucket: 'photos', CreateBucketConfiguration } });
let session: TestCosts;
beforeEach(() => {
  session = new TestCosts(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

/**
 * Returns the upload ID. The extra options come last, so they can also replace the bucket.
 */
const leave = (Key: string, more: Partial<Parameters<typeof leaveUpload>[1]> = {}) =>
  leaveUpload(aws.client(), { Bucket: 'photos', Key, ...more });
/**
 * Registers a part of the program, under the name given, that claims one upload as still needed.
 */
const needed = (by: string, key: string, uploadId: string, bucket = 'photos') =>
  session.work.register({ name: by, listHalfUploads: () => [{ bucket, key, uploadId }] });
/**
 * Asks S3 directly instead of the code under test, so a wrong reply cannot hide what was deleted.
 */
async function leftKeys(): Promise<string[]> {
  const { Uploads = [] } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket: 'photos' }));
  return Uploads.map(({ Key = '' }) => Key);
}
/**
 * Throws if the scan failed, so the tests can read the fields of a successful reply without
 * checking each time.
 */
async function scan(options: { bucketName?: string; includePartSizes?: boolean; prefix?: string } = {}) {
  const reply = await session.api.multipartScanBucket({ ...photos, ...options });
  if (!reply.success) throw new Error(reply.error);
  return reply;
}

test('finds what was never finished, the newest first, and what it costs where the bucket is', async () => {
  // Parts of 3000 and 1000 bytes make 4000. The age of 45.5 days must be reported as 45 whole
  // days.
  const uploadId = await leave('film', { parts: ['x'.repeat(3000), 'x'.repeat(1000)], daysAgo: 45.5 });
  await leave('archive', { parts: ['x'.repeat(2000)], daysAgo: 3, StorageClass: 'GLACIER' });
  const found = await scan();
  // The prices are per 10^9 bytes and month: 4000 × 0.026 / 1e9 is 1.04e-7 for the film, 2000 ×
  // 0.005 / 1e9 is 1e-8 for the archive, together 1.14e-7. Amounts this small need a comparison to
  // 12 decimals, as a coarser one would accept zero.
  expect(found).toMatchObject({
    region: 'us-west-1',
    totalBytesParked: 6000,
    totalMonthlyCostUSD: expect.closeTo((4000 * 0.026 + 2000 * 0.005) / 1e9, 12),
    totalUploads: 2,
    ownedCount: 0,
    unsizedCount: 0,
    truncated: false,
    partsScanned: true,
  });
  expect(found.uploads[0]).toMatchObject({ key: 'archive', storageClass: 'GLACIER', ageDays: 3 });
  expect(found.uploads[1]).toEqual({
    key: 'film',
    uploadId,
    initiatedISO: expect.stringMatching(/^20.+Z$/),
    ageDays: 45,
    storageClass: 'STANDARD',
    initiator: expect.any(String),
    owner: expect.any(String),
    bytesParked: 4000,
    partsCount: 2,
    partsTruncated: false,
    monthlyCostUSD: expect.closeTo(1.04e-7, 12),
    ownedByThisApp: false,
  });

  // Without part sizes the numbers are 0, not missing; partsScanned tells such zeros from measured
  // ones. The prefix 'fi' leaves out the archive.
  expect(await scan({ includePartSizes: false, prefix: 'fi' })).toMatchObject({
    uploads: [{ key: 'film', bytesParked: 0, partsCount: 0, monthlyCostUSD: 0 }],
    partsScanned: false,
  });
  expect(await session.api.multipartListParts({ ...photos, key: 'film', uploadId })).toMatchObject({
    parts: [{ partNumber: 1, size: 3000 }, { size: 1000 }],
    truncated: false,
  });
});

test('parts that cannot be read have no size, and no price', async () => {
  await leave('film', { parts: ['x'] });
  await leave('song', { parts: ['xx'] });
  // Only the parts of the film are refused. The scan still succeeds, counts the 2 bytes of the
  // song and gives the message of the error as the reason.
  aws.fault({ operation: 'ListParts', key: 'film' }, { status: 403, code: 'AccessDenied', message: 'No' });
  const { uploads, ...found } = await scan();
  expect(found).toMatchObject({ totalBytesParked: 2, unsizedCount: 1, unsizedReason: 'No' });
  const film = uploads.find(({ key }) => key === 'film');
  // The key itself must be absent, which is stricter than being undefined.
  expect(film).not.toHaveProperty('bytesParked');
  expect(film!.monthlyCostUSD).toBeUndefined();
});

test('on a server of one’s own it tells sizes, and no prices of Amazon', async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'own' }));
  await leave('film', { Bucket: 'own', parts: ['xxx'] });
  // Signing in with an explicit endpoint is what marks a server of one's own: the 3 bytes are
  // still reported, but neither the upload nor the total has a price.
  session.signIn(aws.credentials, aws.endpoint);
  const found = await scan({ bucketName: 'own' });
  expect(found.uploads).toMatchObject([{ bytesParked: 3, monthlyCostUSD: undefined }]);
  expect(found.totalMonthlyCostUSD).toBeUndefined();
});

test('leaves alone what the program still needs, whoever of it does, unless forced', async () => {
  // Two uploads share the key 'copy', and only the older one has a part, so the key alone cannot
  // tell which is needed.
  const [film, song, old, begun] = [
    await leave('film', { parts: ['x'] }),
    await leave('song'),
    await leave('copy', { parts: ['x'] }),
    await leave('copy'),
  ];
  needed('uploads', 'film', film);
  needed('folderSync', 'film', film);
  needed('uploads', 'song', song);
  // The answer that named it was lost: of the two it can only be the one without parts.
  needed('folder moves', 'copy', '');
  // The key and ID match here, but the bucket does not, so this claim must not protect the upload
  // in 'photos'.
  needed('uploads', 'copy', old, 'another-bucket');

  const { uploads, ownedCount } = await scan();
  const sources = new Map(uploads.map(({ uploadId, ownedSource }) => [uploadId, ownedSource]));
  // The film is claimed twice, and folderSync is the source reported, although it registered
  // second. Claims by the other two names appear as 'manual'.
  expect([film, song, begun, old].map((id) => sources.get(id))).toEqual([
    'folderSync',
    'manual',
    'manual',
    undefined,
  ]);
  // The film, the song and the newer copy are needed; the older copy is not.
  expect(ownedCount).toBe(3);
  // The scan does not ask for the parts of the film, which the program still needs.
  expect(aws.requests({ operation: 'ListParts', key: 'film' })).toEqual([]);

  const one = { ...photos, key: 'film', uploadId: film };
  expect(await session.api.multipartAbortOne(one)).toMatchObject({ success: false, code: 'OwnedUpload' });
  // All four uploads found go in, needed or not, plus one that does not exist. Of these five,
  // three are skipped, one is aborted and one fails.
  const targets = uploads.map(({ key, uploadId }) => ({ key, uploadId }));
  const outcome = await session.api.multipartAbortMany({
    ...photos,
    targets: [...targets, { key: 'gone', uploadId: 'gone' }],
  });
  expect(outcome).toMatchObject({ success: true, successCount: 1, failedCount: 1, skippedOwnedCount: 3 });
  // Only one form of the reply has results; this check lets the compiler see which one it is.
  if (!('results' in outcome)) throw new Error('No results');
  expect(outcome.results.slice(0, 3).every(({ skippedOwned }) => skippedOwned)).toBe(true);
  // After the skipped ones come those that were tried, each with its own outcome: the missing
  // upload does not stop the others.
  expect(outcome.results.slice(3)).toEqual([
    { key: 'copy', uploadId: old, success: true },
    {
      key: 'gone',
      uploadId: 'gone',
      success: false,
      error: 'Upload no longer exists (already aborted or completed).',
    },
  ]);
  // One 'copy' is left: the newer upload, which is needed.
  expect((await leftKeys()).sort()).toEqual(['copy', 'film', 'song']);
  // The same request that was refused above goes through once forceOwned is set.
  expect(await session.api.multipartAbortOne({ ...one, forceOwned: true })).toEqual({ success: true });
  expect((await leftKeys()).sort()).toEqual(['copy', 'song']);
});

test('throws nothing away while it is not known what the program needs', async () => {
  const uploadId = await leave('film');
  // A registered part that cannot say what it needs makes ownership unknown. The scan still
  // answers and passes the reason on in ownedUnknown, while both ways of aborting refuse, since
  // any upload might be needed.
  const listHalfUploads = () => Promise.reject(new Error('The list of uploads is damaged.'));
  session.work.register({ name: 'uploads', listHalfUploads });
  expect(await scan()).toMatchObject({ totalUploads: 1, ownedUnknown: 'The list of uploads is damaged.' });
  const refused = { success: false, error: 'The list of uploads is damaged.' };
  const target = { key: 'film', uploadId };
  expect(await session.api.multipartAbortOne({ ...photos, ...target })).toMatchObject(refused);
  expect(await session.api.multipartAbortMany({ ...photos, targets: [target] })).toMatchObject(refused);
  expect(await leftKeys()).toEqual(['film']);
});

test('an answer that was lost is no failure', async () => {
  const uploadId = await leave('film');
  // The reply to the first abort is cut off, so the upload may be gone although the program heard
  // nothing. This must count as success, unlike the upload named 'gone' above, which was missing
  // from the start.
  aws.fault({ operation: 'AbortMultipartUpload' }, { times: 1, cutReplyAfter: 0 });
  expect(await session.api.multipartAbortOne({ ...photos, key: 'film', uploadId })).toEqual({
    success: true,
  });
});

const ruleId = 'mirelo-auto-abort-multipart';
/**
 * Its expiration matters twice: the rule must survive beside the new one, and under the own ID it
 * must cause a conflict.
 */
const byColleague: LifecycleRule = {
  ID: 'logs',
  Status: 'Enabled',
  Filter: { Prefix: 'logs/' },
  Expiration: { Days: 30 },
};
async function rulesNow() {
  const read = new GetBucketLifecycleConfigurationCommand({ Bucket: 'photos' });
  const { $metadata: _, ...configuration } = await aws.client().send(read);
  return configuration;
}
/**
 * Each call replaces the whole configuration, so every step below starts from exactly the rules
 * given.
 */
const putRules = (...Rules: LifecycleRule[]) =>
  aws.client().send(
    new PutBucketLifecycleConfigurationCommand({
      Bucket: 'photos',
      LifecycleConfiguration: { Rules },
    }),
  );

test('the rule that ends them joins those of the bucket, and is changed at the next time', async () => {
  const apply = (days?: number) => session.api.multipartApplyAutoAbortLifecycle({ ...photos, days });
  await putRules(byColleague);
  // Without days, the rule is set to 7.
  expect(await apply()).toEqual({ success: true, ruleId, days: 7, mergedExisting: false });
  const own = { ID: ruleId, Status: 'Enabled', Filter: { Prefix: '' } };
  const ending = (DaysAfterInitiation: number) => ({
    AbortIncompleteMultipartUpload: { DaysAfterInitiation },
  });
  expect((await rulesNow()).Rules).toEqual([byColleague, { ...own, ...ending(7) }]);

  // The own rule exists, but is disabled and limited to 'films/'. Applying 3 days must enable it
  // and change 7 to 3, but keep the prefix.
  await putRules(byColleague, { ...own, Status: 'Disabled', Filter: { Prefix: 'films/' }, ...ending(7) });
  expect(await apply(3)).toMatchObject({ mergedExisting: true });
  const narrow = { ...own, Filter: { Prefix: 'films/' } };
  expect((await rulesNow()).Rules).toEqual([byColleague, { ...narrow, ...ending(3) }]);

  await putRules({ ...byColleague, ID: ruleId });
  expect(await apply()).toMatchObject({ success: false, code: 'RuleIdConflict' });
  // Days must be whole and at least 1. The conflicting rule is still in place here, so the other
  // code shows that the number is checked first.
  for (const days of [0, -1, 2.5, Number.NaN])
    expect(await apply(days)).toMatchObject({ code: 'InvalidArgument' });
  // The IDs run from '0' to '999' and none is the own one, so the new rule would be number 1,001.
  await putRules(...Array.from({ length: 1000 }, (_, index) => ({ ...byColleague, ID: `${index}` })));
  expect(await apply()).toMatchObject({ code: 'RuleLimitExceeded' });
});
