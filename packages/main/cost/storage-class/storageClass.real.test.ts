/*
 * Runs the change of storage class and the restoring of tags through the session's API against a
 * test S3 server. Objects are put and inspected with a separate plain client, so a result is
 * judged by what the server holds and not just by the reply. Injected faults stand for colleagues,
 * bad lines and refusals at chosen requests. The server is shared by the whole file, while each
 * test gets a session of its own.
 */
import {
  DeleteObjectTaggingCommand,
  GetObjectAclCommand,
  GetObjectCommand,
  GetObjectTaggingCommand,
  PutBucketVersioningCommand,
  PutObjectCommand,
  type PutObjectCommandInput,
  PutObjectTaggingCommand,
} from '@aws-sdk/client-s3';
import type { StorageClassChange } from '@corvane/bridge/cost/storageClass.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestCosts } from '../testCosts.ts';

const Bucket = 'photos';
/**
 * S3 refuses ACLs in a bucket that enforces its owner's rights, so ObjectWriter is needed for the
 * public-read object below.
 */
const aws = await startAwsForTests({ bucket: { Bucket, ObjectOwnership: 'ObjectWriter' } });
let session: TestCosts;
beforeEach(() => {
  session = new TestCosts(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

const put = (Key: string, more: Partial<PutObjectCommandInput> = {}) =>
  aws.client().send(new PutObjectCommand({ Bucket, Key, Body: Key, ...more }));
/** All that others see of an object, and its class. */
async function look(Key: string) {
  const address = { Bucket, Key };
  const client = aws.client();
  const [object, { TagSet = [] }, { Grants = [] }] = await Promise.all([
    client.send(new GetObjectCommand(address)),
    client.send(new GetObjectTaggingCommand(address)),
    client.send(new GetObjectAclCommand(address)),
  ]);
  // Tags are sorted because their order means nothing. S3 leaves the class out of its reply for a
  // Standard object, hence the default.
  return {
    content: await object.Body!.transformToString(),
    type: object.ContentType,
    metadata: object.Metadata,
    redirect: object.WebsiteRedirectLocation,
    tags: TagSet.map(({ Key, Value }) => `${Key}=${Value}`).sort(),
    rights: Grants.map(({ Grantee, Permission }) => `${Permission} ${Grantee?.URI ?? Grantee?.ID}`),
    storageClass: object.StorageClass ?? 'STANDARD',
  };
}
async function change(storageClass = 'STANDARD_IA'): Promise<StorageClassChange> {
  const reply = await session.api.updateBucketStorageClass(Bucket, storageClass);
  // A change that failed for some objects still has updatedCount and is returned. Only a reply
  // without any count ends the test here.
  if (!('updatedCount' in reply)) throw new Error(reply.error);
  return reply;
}
const removeTags = (Key: string) => aws.client().send(new DeleteObjectTaggingCommand({ Bucket, Key }));

test('objects get another class and keep all else, and those that are in it cost no request', async () => {
  const page = {
    ContentType: 'text/html',
    Metadata: { by: 'Ada' },
    WebsiteRedirectLocation: '/new',
    Tagging: 'a=1&b=2',
    ACL: 'public-read',
  } as const;
  // The space, umlaut, plus sign and slash are characters that go wrong if the key is not encoded
  // properly for the copy.
  await put('a b/ü+.html', page);
  await put('plain');
  await put('there', { StorageClass: 'STANDARD_IA' });
  await put('folder/');
  const before = await look('a b/ü+.html');
  // Of the four objects, one is in the class already and the folder marker is left alone, which
  // leaves 2.
  expect(await change()).toEqual({
    success: true,
    updatedCount: 2,
    tagMismatchCount: 0,
    tagsUnverified: 0,
    warning: expect.not.stringContaining('old versions'),
  });
  expect(await look('a b/ü+.html')).toEqual({ ...before, storageClass: 'STANDARD_IA' });
  // Sorted, since the test does not count on the order in which the copies are sent.
  expect(
    aws
      .requests('CopyObject')
      .map(({ key }) => key)
      .sort(),
  ).toEqual(['a b/ü+.html', 'plain']);
  expect(session.events.at(-1)).toEqual([
    'storageClassUpdate:progress',
    { bucketName: Bucket, done: 2, total: 2 },
  ]);
  // With both objects moved, a second run finds nothing left to change.
  expect(await change()).toMatchObject({ success: true, updatedCount: 0 });
});

test('says that a bucket with versions keeps, and bills, the old ones', async () => {
  const VersioningConfiguration = { Status: 'Enabled' } as const;
  await aws.client().send(new PutBucketVersioningCommand({ Bucket, VersioningConfiguration }));
  await put('film');
  // The counterpart of the first test, where the bucket has no versions and the warning must not
  // speak of them.
  expect((await change()).warning).toContain('keeps old versions');
});

test('what a colleague has replaced since the listing stays, and is named', async () => {
  await put('film');
  // The newer body arrives while the object's head is being asked for, so what was listed is out
  // of date before the copy.
  aws.fault('HeadObject', { times: 1, meanwhile: () => put('film', { Body: 'newer' }) });
  expect(await change()).toMatchObject({ success: false, updatedCount: 0, errors: [{ key: 'film' }] });
  expect(await look('film')).toMatchObject({ content: 'newer', storageClass: 'STANDARD' });
});

test('on a bad line each object is moved with all it has, or named', async () => {
  // Each object carries its own number as body, tag and metadata, so contents mixed up between
  // keys would show.
  const keys = Array.from({ length: 30 }, (_, index) => `${index}`);
  for (const key of keys) await put(key, { Tagging: `n=${key}`, Metadata: { n: key } });
  const before = await Promise.all(keys.map(look));
  aws.fault({ service: 's3' }, { share: 0.1, times: 30, status: 503, code: 'SlowDown' });
  // Here the reply is cut, not the request refused, so an object may have been copied although the
  // caller sees an error.
  aws.fault('CopyObject', { share: 0.3, seed: 2, times: 10, cutReplyAfter: 0 });
  const { errors = [], updatedCount } = await change();
  const failed = new Set(errors.map(({ key }) => key));
  // Each key is either counted or named: with 4 failures, for instance, 26 must have been updated.
  expect(updatedCount + failed.size).toBe(keys.length);
  // The faults have to end first, or the checks below could fail on them as well.
  aws.reset();
  for (const [index, key] of keys.entries()) {
    const now = await look(key);
    // The class is blanked on both sides, so this compares all else, for failed keys too. The
    // class itself is checked only for keys not reported as failed, as a failed one may be in
    // either.
    expect({ ...now, storageClass: '' }).toEqual({ ...before[index], storageClass: '' });
    if (!failed.has(key)) expect(now.storageClass).toBe('STANDARD_IA');
  }
});

test('a class that a server does not have is refused once, and not for each object', async () => {
  for (let index = 0; index < 30; index++) await put(`${index}`);
  session.signIn(aws.credentials, aws.endpoint);
  aws.fault('CopyObject', { status: 400, code: 'InvalidArgument' });
  expect(await session.api.updateBucketStorageClass(Bucket, 'GLACIER_IR')).toEqual({
    success: false,
    code: 'InvalidStorageClass',
    error: 'The server does not know the storage class GLACIER_IR. No object was changed.',
  });
  // Copies already under way when the first refusal arrives cannot be called back, so up to 10 are
  // allowed, well below the 30 objects.
  expect(aws.requests('CopyObject').length).toBeLessThanOrEqual(10);
});

test('tags that were lost are put back, but not over what others have changed since', async () => {
  const keys = ['edited', 'lost', 'replaced'];
  // All three lose their tag a=1 in the same way. What happens to them afterwards sets them apart.
  for (const key of keys) {
    await put(key, { Tagging: 'a=1' });
    // The second look at the tags is that after the copy.
    aws.fault(
      { operation: 'GetObjectTagging', key },
      { after: 1, times: 1, meanwhile: () => removeTags(key) },
    );
  }
  const { tagRestoreRunId: runId = '', ...outcome } = await change();
  expect(outcome).toMatchObject({ success: true, tagMismatchCount: 3, tagRestoreAvailable: 3 });
  expect(outcome.tagMismatches).toContainEqual({
    key: 'lost',
    savedTagCount: 1,
    currentTagCount: 0,
    reason: 'Tags were dropped by the copy',
  });
  const Tagging = { TagSet: [{ Key: 'b', Value: '2' }] };
  // The tag b=2 matches neither the saved a=1 nor the empty set found after the copy, so it must
  // be somebody's later edit.
  await aws.client().send(new PutObjectTaggingCommand({ Bucket, Key: 'edited', Tagging }));
  // A new body changes the ETag, so the fingerprint no longer fits. The new object comes without
  // tags and must stay so.
  await put('replaced', { Body: 'other' });

  const restore = (run = runId, chosen?: string[]) =>
    session.api.storageClassRestoreSavedTags({ runId: run, keys: chosen });
  // The same credentials at another endpoint are another owner, to whom the run is not given.
  session.signIn(aws.credentials, aws.endpoint);
  expect(await restore()).toMatchObject({ code: 'ProfileMismatch' });
  session.signIn(aws.credentials);
  // Renewed credentials still own the run: the next call is refused for its unknown key and not
  // for its profile.
  session.renew({ ...aws.credentials });
  expect(await restore(runId, ['other'])).toMatchObject({ code: 'ValidationError' });
  // Only 'lost' gets as far as the write, so the single fault is certain to hit it.
  aws.fault('PutObjectTagging', { times: 1, status: 403, code: 'AccessDenied', message: 'No' });
  expect(await restore()).toMatchObject({
    success: false,
    restored: 0,
    failed: [{ key: 'lost', error: 'No', code: 'AccessDenied' }],
    skipped: expect.arrayContaining([
      { key: 'edited', reason: 'Its tags were changed after the transition' },
      expect.objectContaining({ key: 'replaced', code: 'ObjectChangedSincePlan' }),
    ]),
    remaining: 1,
  });
  // The failed key was kept in the run, so the same call now succeeds with it alone.
  expect(await restore()).toMatchObject({ success: true, restored: 1, remaining: 0 });
  const tagsOf = async (key: string) => (await look(key)).tags;
  expect([await tagsOf('lost'), await tagsOf('edited'), await tagsOf('replaced')]).toEqual([
    ['a=1'],
    ['b=2'],
    [],
  ]);
  // Nothing remains in the run, so it has been forgotten and its ID no longer leads anywhere.
  expect(await restore()).toMatchObject({ code: 'SnapshotNotFound' });
});
