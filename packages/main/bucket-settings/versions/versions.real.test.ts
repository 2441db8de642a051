/*
 * Checks the version requests against a test server: versioning on and off, listing by pages,
 * deleting one version, and restoring one. A fresh session answers the window's requests, while
 * the helpers write and read past it with a client of the server, so that results are not judged
 * by the code under test. Much turns on the id "null", which S3 gives to whatever is written while
 * versioning is suspended and which the next such write takes over. Faults lose answers or let
 * somebody write at the worst moment.
 */
import {
  DeleteObjectCommand,
  GetObjectAclCommand,
  GetObjectCommand,
  GetObjectTaggingCommand,
  ListObjectVersionsCommand,
  PutBucketVersioningCommand,
  PutObjectCommand,
  type PutObjectCommandInput,
  type ObjectVersion as S3Version,
} from '@aws-sdk/client-s3';
import type { ObjectVersion, VersionAddress, VersionPage } from '@corvane/bridge/bucket-settings/versions.ts';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { copyVersion } from '../../s3/copying/copyVersion.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const photos = { bucketName: 'photos' };
let session: TestBucketSettings;

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
beforeEach(() => {
  session = new TestBucketSettings(aws.credentials);
});
// The session outlives the hook that makes it, so `using` cannot end it and it is disposed of
// here.
afterEach(() => session[Symbol.dispose]());

const setVersioning = (Status: 'Enabled' | 'Suspended') =>
  aws
    .client()
    .send(new PutBucketVersioningCommand({ Bucket: 'photos', VersioningConfiguration: { Status } }));
const put = async (Key: string, Body: string, more: Partial<PutObjectCommandInput> = {}) => {
  const { VersionId } = await aws
    .client()
    .send(new PutObjectCommand({ Bucket: 'photos', Key, Body, ...more }));
  // Without versioning S3 sends no id back, and the object then goes by "null".
  return { ...photos, key: Key, versionId: VersionId ?? 'null' };
};
/**
 * Names no version, so with versioning on it only puts a delete marker on top, and while suspended
 * it replaces the "null" version with a marker.
 */
const remove = (Key: string) => aws.client().send(new DeleteObjectCommand({ Bucket: 'photos', Key }));
/** What each version of a key holds, the newest first. */
const history = async (Key: string) => {
  // A prefix also finds longer keys that begin with it, so no other key in such a test may start
  // with this one. Delete markers come in a list of their own and are not in the result.
  const versions = await aws.client().send(new ListObjectVersionsCommand({ Bucket: 'photos', Prefix: Key }));
  const read = async ({ VersionId }: S3Version) => {
    const { Body } = await aws.client().send(new GetObjectCommand({ Bucket: 'photos', Key, VersionId }));
    return await Body!.transformToString();
  };
  // Reads all at once; Promise.all still keeps the order of the listing.
  return await Promise.all((versions.Versions ?? []).map(read));
};

test('a bucket keeps versions when it is told to', async () => {
  const { api } = session;
  const off = { success: true, status: 'Disabled', mfaDelete: 'Disabled' };
  expect(await api.getBucketVersioning(photos)).toEqual(off);
  expect(await api.putBucketVersioning({ ...photos, status: 'Disabled' as never })).toEqual({
    success: false,
    code: 'InvalidParameter',
    error: "Invalid versioning status: 'Disabled'. Must be 'Enabled' or 'Suspended'.",
  });
  // The answer is lost, and not the change.
  aws.fault('PutBucketVersioning', { cutReplyAfter: 0 });
  // Success is expected because the status is read back after the lost answer and is already
  // "Enabled".
  expect(await api.putBucketVersioning({ ...photos, status: 'Enabled' })).toEqual({ success: true });
  expect(await api.getBucketVersioning(photos)).toEqual({ ...off, status: 'Enabled' });

  // As a proxy or a server does that does not know the question.
  aws.fault({ operation: 'GetBucketVersioning' }, { ignoreQuery: true });
  expect(await api.getBucketVersioning(photos)).toMatchObject({ success: false, code: 'InvalidResponse' });
});

test('versions and deletions are listed page by page under their exact keys', async () => {
  await setVersioning('Enabled');
  // Percent, plus, line break and umlaut each break if the key is encoded or decoded once too
  // often or too seldom.
  const key = '100%/a+b\r\nü';
  const old = await put(key, 'old');
  const now = await put(key, 'newer');
  await put('100%/gone', 'x');
  await remove('100%/gone');
  // Lies outside the prefix and must turn up on neither page.
  await put('other', 'x');
  const list = async (more: object): Promise<VersionPage> => {
    const page = await session.api.listObjectVersions({ ...photos, prefix: '100%/', ...more });
    if (!page.success) throw new Error(page.error);
    return page;
  };
  // Two entries fill the page with both versions of the first key, so it ends exactly there and
  // the markers name the older one.
  const first = await list({ maxKeys: 2 });
  expect(first).toEqual({
    success: true,
    versions: [now, old].map(({ versionId }) => ({
      key,
      versionId,
      isLatest: versionId === now.versionId,
      lastModified: expect.stringMatching(/^\d{4}-.*\.\d{3}Z$/),
      size: versionId === now.versionId ? 5 : 3,
      storageClass: 'STANDARD',
      owner: 'webfile',
      eTag: expect.stringMatching(/^".+"$/),
    })),
    deleteMarkers: [],
    nextKeyMarker: key,
    nextVersionIdMarker: old.versionId,
    isTruncated: true,
  });
  const { nextKeyMarker: keyMarker, nextVersionIdMarker: versionIdMarker } = first;
  // Goes on after the markers of the first page. The 0 stands for no limit given, and the request
  // checked at the end shows that it was sent as 100.
  const second = await list({ maxKeys: 0, keyMarker, versionIdMarker });
  expect(second).toMatchObject({
    versions: [{ key: '100%/gone', isLatest: false }],
    deleteMarkers: [{ key: '100%/gone', isLatest: true }],
    isTruncated: false,
  });
  expect(aws.requests('ListObjectVersions')[1]!.query).toMatchObject({ 'max-keys': '100' });
});

test('one version is deleted for good, and none when it is not named', async () => {
  await setVersioning('Enabled');
  const first = await put('note', 'first');
  await put('note', 'second');
  expect(await session.api.deleteObjectVersion(first)).toEqual({ success: true });
  expect(await history('note')).toEqual(['second']);
  // Each case spoils one part of a good address. A delete without its version would put a marker
  // on the object, and a restore would copy the present one onto itself.
  for (const missing of [{ versionId: '' }, { versionId: undefined as never }, { key: '' }]) {
    const refused = { success: false, code: 'InvalidParameter', error: 'key and versionId are required.' };
    expect(await session.api.deleteObjectVersion({ ...first, ...missing })).toEqual(refused);
    expect(await session.api.restoreObjectVersion({ ...first, ...missing })).toEqual(refused);
  }
  // Only the first, complete request has reached the server; the refused ones sent nothing.
  expect(aws.requests('DeleteObject')).toHaveLength(1);
  expect(aws.requests('CopyObject')).toHaveLength(0);
});

test.each([
  ['a delete marker', () => remove('note'), 'deleteMarkers'],
  ['an object', () => put('note', 'first'), 'versions'],
] as const)(
  'what has taken the place of %s that was listed as "null" is not deleted',
  async (_, write, kind) => {
    // "kept" gets an id of its own. Once versioning is suspended, `write` makes the "null" version
    // that the listing then shows, and "precious" takes over that same id.
    await setVersioning('Enabled');
    await put('note', 'kept');
    await setVersioning('Suspended');
    await write();
    const page = await session.api.listObjectVersions(photos);
    const { eTag }: ObjectVersion = (page.success && page[kind][0]) || {};
    // A delete marker has no ETag and is sent as null, not undefined: deleteVersion skips its look
    // when the ETag is undefined, and would then delete "precious".
    const version = { ...photos, key: 'note', versionId: 'null', eTag: eTag ?? null };
    await put('note', 'precious');
    expect(await session.api.deleteObjectVersion(version)).toEqual({
      success: false,
      code: 'PreconditionFailed',
      error: expect.stringContaining('Nothing was deleted.'),
    });
    expect(await history('note')).toEqual(['precious', 'kept']);

    // Brings back what was listed, either a marker or the same content with the same ETag, so this
    // time the deletion may go ahead.
    await write();
    // The first deletion works but its answer is lost. Before the repeat, the look finds no "null"
    // object any more, which counts as leave to go on.
    aws.fault('DeleteObject', { cutReplyAfter: 0, times: 1 });
    expect(await session.api.deleteObjectVersion(version)).toEqual({ success: true });
    expect(await history('note')).toEqual(['kept']);
  },
);

describe('a restored version', () => {
  const MiB = 1024 ** 2;
  // The long content below has 3 × 2 MiB = 6 MiB, just the limit for a single copy here, so a
  // small object is enough to test copying in parts.
  const inParts = { singleCopyLimit: 6 * MiB, smallest: 5 * MiB, mostParts: 10_000 };

  // The request has no input for limits, so the second case calls copyVersion itself.
  test.each([
    ['at once', 'old', (old: VersionAddress) => session.api.restoreObjectVersion(old)],
    [
      'in parts',
      'old'.repeat(2 * MiB),
      (old: VersionAddress) => copyVersion(session.clients.getClient(), old, { limits: inParts }),
    ],
  ])('is as it was, copied %s, and buries nothing', async (_, content, restore) => {
    await setVersioning('Enabled');
    const key = 'a b/ü+%/page';
    const old = await put(key, content, {
      ContentType: 'text/x',
      Metadata: { by: 'Ada' },
      Tagging: 'a=1',
      ACL: 'public-read',
      ServerSideEncryption: 'aws:kms',
      SSEKMSKeyId: 'alias/photos',
      StorageClass: 'STANDARD_IA',
    });
    // A newer version with another tag and then a delete marker lie on top, so anything taken from
    // the present state instead of the old version would show.
    await put(key, 'new', { Tagging: 'b=2' });
    await remove(key);
    // The two ways answer in different shapes, so all that is asked of both is that there is no
    // error.
    expect(await restore(old)).not.toHaveProperty('error');
    const address = { Bucket: 'photos', Key: key };
    const { Body, ...restored } = await aws.client().send(new GetObjectCommand(address));
    expect(restored).toMatchObject({
      ContentLength: content.length,
      ContentType: 'text/x',
      Metadata: { by: 'Ada' },
      ServerSideEncryption: 'aws:kms',
      SSEKMSKeyId: 'alias/photos',
    });
    // S3 leaves the class out for STANDARD, so the copy has not kept STANDARD_IA.
    expect(restored).not.toHaveProperty('StorageClass');
    expect(await aws.client().send(new GetObjectTaggingCommand(address))).toMatchObject({
      TagSet: [{ Key: 'a', Value: '1' }],
    });
    // FULL_CONTROL is the owner's, and READ comes from "public-read". S3 does not copy an ACL by
    // itself, so it must have been set anew.
    expect(await aws.client().send(new GetObjectAclCommand(address))).toMatchObject({
      Grants: [{ Permission: 'FULL_CONTROL' }, { Permission: 'READ' }],
    });
    // Nothing was replaced: the restored copy is on top, with "new" and the original still below
    // it.
    expect(await history(key)).toEqual([content, 'new', content]);
  });

  // "old" has an id of its own and "precious" is the "null" version. The copy would become "null"
  // as well and destroy "precious", so it is refused.
  test('takes the place of no other one while the bucket keeps no new versions', async () => {
    await setVersioning('Enabled');
    const old = await put('note', 'old');
    await setVersioning('Suspended');
    await put('note', 'precious');
    expect(await session.api.restoreObjectVersion(old)).toEqual({
      success: false,
      code: 'VersioningSuspended',
      error: expect.stringContaining('Turn versioning on first.'),
    });
    expect(await history('note')).toEqual(['precious', 'old']);
    // Puts a marker in the place of "precious", so there is no longer an object to lose and the
    // restore gets as far as copying.
    await remove('note');
    // The object appears just before the copy, whose condition then fails. restoreVersion looks
    // again for a "null" version, finds this one, and answers with VersioningSuspended rather than
    // PreconditionFailed.
    aws.fault('CopyObject', { times: 1, meanwhile: () => put('note', 'last moment') });
    expect(await session.api.restoreObjectVersion(old)).toMatchObject({ code: 'VersioningSuspended' });
    expect(await history('note')).toEqual(['last moment', 'old']);
    // With a marker as "null" again and nobody writing, the same restore succeeds.
    await remove('note');
    expect(await session.api.restoreObjectVersion(old)).toEqual({ success: true });
    expect(await history('note')).toEqual(['old', 'old']);
  });

  test('does not hide what somebody writes meanwhile', async () => {
    await setVersioning('Enabled');
    const old = await put('note', 'old');
    await put('note', 'new');
    // With versioning on, nothing would be lost, but the copy would lie on top of a version that
    // the user has not seen. The condition found before the copy no longer holds, so nothing is
    // written.
    aws.fault('CopyObject', { times: 1, meanwhile: () => put('note', 'last moment') });
    expect(await session.api.restoreObjectVersion(old)).toMatchObject({ code: 'PreconditionFailed' });
    expect(await history('note')).toEqual(['last moment', 'new', 'old']);
  });

  test('comes with a warning where a mirror would undo it', async () => {
    await setVersioning('Enabled');
    const old = await put('note', 'old');
    // The empty prefix makes the whole bucket the destination of the mirror, the restored key
    // included.
    const place = { endpoint: 'aws', bucketName: old.bucketName, prefix: '' };
    const mirror = { name: 'Notes', source: { ...place, bucketName: 'notes' }, destination: place };
    session.work.register({ name: 'syncs', listMirrors: () => [mirror] });
    // The restore is not refused because of the mirror; the warning comes along with the answer.
    expect(await session.api.restoreObjectVersion(old)).toMatchObject({
      warning: 'The next run of the mirror “Notes” undoes this, unless its source has the same.',
    });
  });
});
