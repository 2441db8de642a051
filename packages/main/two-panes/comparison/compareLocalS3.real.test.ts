/*
 * Compares real folders on disk with objects in a test S3 and checks the status of each row, the
 * totals and the plan kept for later. Most tests write both sides first and then call `compare`,
 * which turns an unsuccessful reply into a thrown error, so that refusals can be expected as
 * rejections. Faults set on the test S3 deny, delay or interleave requests where a case depends on
 * it.
 */
import { mkdirSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { HeadObjectCommand, PutObjectCommand, type PutObjectCommandInput } from '@aws-sdk/client-s3';
import type { FolderPair } from '@corvane/bridge/two-panes/localSync.ts';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { saveThroughMount } from '../../../../test/support/saveThroughMount.ts';
import { TestLocalSync } from '../sync/testLocalSync.ts';
import { TestComparisons } from '../testComparisons.ts';

const bucket = 'photos';
const aws = await startAwsForTests({ bucket: { Bucket: bucket } });

const put = (Key: string, Body: string, more?: Partial<PutObjectCommandInput>) =>
  aws.client().send(new PutObjectCommand({ Bucket: bucket, Key, Body, ...more }));

/** Compares the folder with "2024/" and answers the whole reply. */
async function compare(session: TestComparisons, more: Partial<FolderPair> = {}) {
  const pair = { localPath: session.folder, bucket, prefix: '2024', localIsSource: true, ...more };
  const reply = await session.api.tier4CompareLocalS3(pair);
  if (!reply.success) throw new Error(reply.error);
  return reply;
}

/**
 * Both times lie years before any upload made here, so a verdict based on the upload time would
 * always favour the object.
 */
const longAgo = new Date('2020-01-02T03:04:05.678Z');
const before = new Date('2019-01-01T00:00:00Z');

test('content and its own time decide, not when it was uploaded', async () => {
  using session = new TestComparisons(aws.credentials);
  // Notes the file's time in milliseconds as text; for `longAgo` that is "1577934245678".
  const noted = (time: Date) => ({ Metadata: { 'mirelo-local-mtime': String(time.getTime()) } });
  session.write('same bytes', 'same', longAgo);
  await put('2024/same bytes', 'same');
  // The local file is of 2020 and the object's noted time of 2019, so the source is newer although
  // the object was uploaded just now. The next pair swaps the two times.
  session.write('edited here', 'new', longAgo);
  await put('2024/edited here', 'old!', noted(before));
  session.write('edited there', 'old', before);
  await put('2024/edited there', 'new!', noted(longAgo));
  // With 4 bytes and the same time on both sides, only the content can tell these apart.
  session.write('same time, other bytes', 'here', longAgo);
  await put('2024/same time, other bytes', 'over', noted(longAgo));
  session.write('encrypted', 'same', longAgo);
  // Its ETag is the MD5 of other bytes.
  await put('2024/encrypted', 'ciph', { ServerSideEncryption: 'aws:kms', ...noted(longAgo) });
  // A refused HeadObject must not fail the whole comparison. The row still gets a verdict, here
  // from an upload that is later than the local time of 2020.
  aws.fault({ operation: 'HeadObject', key: '2024/nobody may look' }, { status: 403, code: 'AccessDenied' });
  session.write('nobody may look', 'here', longAgo);
  await put('2024/nobody may look', 'there');

  const { rows } = await compare(session);
  expect(rows.map(({ relativePath, status, checksum }) => [relativePath, status, checksum])).toEqual([
    ['edited here', 'source-newer', 'unavailable'],
    ['edited there', 'target-newer', 'unavailable'],
    ['encrypted', 'match', 'metadata-only'],
    ['nobody may look', 'target-newer', 'unavailable'],
    ['same bytes', 'match', 'verified'],
    ['same time, other bytes', 'different', 'different'],
  ]);
});

// The last column names metadata to remove before the mount saves. The large text has 1,572,864
// repeats of 4 bytes, which makes 6 MiB.
test.each<[string, string, Partial<PutObjectCommandInput>, string[]]>([
  ['', 'text', {}, []],
  [' of an encrypted object', 'text', { ServerSideEncryption: 'aws:kms' }, []],
  [' of an upload by an earlier version', 'text', {}, ['content-md5', 'mirelo-source-crc32']],
  [' of a large object', 'text'.repeat(1.5 * 1024 ** 2), {}, []],
])('what a colleague has saved through a mount%s counts as new', async (_, text, more, unknown) => {
  using session = new TestLocalSync(aws.credentials);
  const object = { Bucket: bucket, Key: 'mounted' };
  session.write('mounted', text, before);
  // The first upload goes through the sync itself, so that the object carries the metadata which
  // this program writes.
  await session.execute(await session.review('folder'), 'update');
  const { Metadata = {} } = await aws.client().send(new HeadObjectCommand(object));
  for (const name of unknown) delete Metadata[name];
  // A put replaces all metadata, so what was read has to be sent along again, less the names
  // removed above.
  await put('mounted', text, { ...more, Metadata });
  await saveThroughMount(aws.client(), { ...object, Body: text.replace('t', 'T') });
  // Each side changes one letter, "Text" there and "tExt" here, so the sizes stay equal. The local
  // time of 2020 is later than the 2019 of the file first sent; judging the object by that old
  // time would make the source newer.
  session.write('mounted', text.replace('e', 'E'), longAgo);
  const reply = await session.api.tier4CompareLocalS3({
    localPath: session.folder,
    bucket,
    localIsSource: true,
  });
  expect(reply).toMatchObject({ rows: [{ relativePath: 'mounted', status: 'target-newer' }] });
});

test('each side keeps its names, and what is behind links or belongs to this program stays out of it', async () => {
  using session = new TestComparisons(aws.credentials);
  // The first accent is a separate character and the second is part of its letter, so the name
  // differs from its normalized form. Rows are paired by the normalized path, while `realName`
  // keeps the spelling of each side.
  const accented = 'e\u0301t\u00e9.jpg';
  session.write(`a/${accented}`, 'summer');
  await put(`2024/a/${accented.normalize()}`, 'summer');
  session.write('only here', '12345');
  await put('2024/b/only there', '123');
  // These exist on both sides and would raise each count from 2 to 6 if they were listed.
  for (const name of ['x.mirelo-part-1f', 'a/x.mirelo-backup-2e', 'y.mirelo-part.json', '.mirelo-sync']) {
    session.write(name, 'kept');
    await put(`2024/${name}`, 'kept');
  }
  await put('2024/folder/', '');
  const elsewhere = join(session.folder, '..', 'elsewhere');
  mkdirSync(elsewhere);
  symlinkSync(elsewhere, join(session.folder, 'linked'));
  // The local link is not followed, so this object has no visible counterpart. Were it listed, a
  // mirror would delete it; the expected single delete is for "b/only there".
  await put('2024/linked/deep/file', 'would be deleted');
  await put('2025/another folder', '');

  const reply = await compare(session);
  const eTag = expect.any(String);
  const modifiedAt = expect.any(String);
  // The 11 bytes are "summer" with 6 and "12345" with 5. A skipped link leaves the result safe to
  // apply.
  expect(reply).toMatchObject({
    safeToApply: true,
    local: { count: 2, truncated: false, skippedSymlinks: 1, bytes: 11 },
    remote: { count: 2, truncated: false, pages: 1, region: 'us-east-1' },
    update: { counts: { copy: 1, skip: 1 } },
    mirror: { counts: { copy: 1, delete: 1 } },
  });
  expect(reply.rows[0]).toMatchObject({
    relativePath: `a/${accented.normalize()}`,
    status: 'match',
    source: { realName: `a/${accented}`, size: 6, modifiedAt },
    target: { realName: `2024/a/${accented.normalize()}`, size: 6, modifiedAt, eTag },
  });
  expect(session.plans.find(reply.planId)).toMatchObject({
    owner: { identity: aws.credentials.accessKeyId },
    source: { kind: 'local', path: session.folder },
    target: { kind: 's3', bucket, prefix: '2024/' },
    rows: reply.rows,
    mirror: reply.mirror.actions,
  });
});

test('a folder with more files than the limit is never taken for complete, and none that is missing for empty', async () => {
  using session = new TestComparisons(aws.credentials);
  for (const name of ['a', 'b/c', 'b/d']) session.write(name, name);
  await put('2024/a', 'a');
  mkdirSync(join(session.folder, 'z', 'empty'), { recursive: true });
  // Three files at a limit of 3 are still complete, and the empty folders do not count. With a
  // limit of 2 the list is cut off, and the result may not be applied.
  expect(await compare(session, { maxObjects: 3 })).toMatchObject({ safeToApply: true, local: { count: 3 } });
  expect(await compare(session, { maxObjects: 2 })).toMatchObject({
    safeToApply: false,
    local: { count: 2, truncated: true },
    remote: { truncated: false },
  });
  await expect(compare(session, { localPath: join(session.folder, 'a') })).rejects.toThrow(
    'Choose a real local directory, not a symbolic link',
  );
  // Read as empty, a missing source would make a mirror delete every object under the prefix.
  await expect(compare(session, { localPath: `${session.folder}/missing` })).rejects.toThrow(
    'There is no folder',
  );
  await expect(compare(session, { bucket: ' ' })).rejects.toThrow('S3 bucket is required');
});

test('content is compared within the approved bytes, and only where both sides have it', async () => {
  using session = new TestComparisons(aws.credentials);
  session.write('same', 'same', before);
  await put('2024/same', 'same');
  session.write('other', 'here');
  await put('2024/other', 'over');
  await put('2024/only there', 'never downloaded');
  // Two pairs of 4 bytes need a budget of 8, so 7 is refused, as is giving none. The 16 bytes of
  // "only there" are not counted, since nothing local can be compared with them.
  const verify = (maxChecksumBytes?: number) => compare(session, { verifyChecksums: true, maxChecksumBytes });
  await expect(verify()).rejects.toThrow('exceeds the approved byte budget');
  await expect(verify(7)).rejects.toThrow('exceeds the approved byte budget');
  // The budget is checked before the first download, not while reading.
  expect(aws.requests({ operation: 'GetObject' })).toEqual([]);
  const { rows, checksumsVerified } = await verify(8);
  expect(checksumsVerified).toBe(true);
  expect(rows).toMatchObject([
    { relativePath: 'only there', status: 'target-only' },
    { relativePath: 'other', status: 'different', checksum: 'different' },
    { relativePath: 'same', status: 'match', checksum: 'verified' },
  ]);
  // The object is replaced during its download by another of 4 bytes, so its size would not reveal
  // the change. The comparison has to fail rather than judge mixed states.
  aws.fault({ operation: 'GetObject', key: '2024/same' }, { meanwhile: () => put('2024/same', 'then') });
  await expect(verify(8)).rejects.toThrow();
});

test('a new comparison and signing out end the one before', async () => {
  using session = new TestComparisons(aws.credentials);
  // Both listings hang for a minute, so each comparison is still under way when it is to be ended.
  aws.fault({ operation: 'ListObjectsV2' }, { delay: 60_000, times: 2 });
  const first = compare(session);
  // Waiting for the request makes sure that the first comparison has reached S3 before the second
  // replaces it.
  await expect.poll(() => aws.requests({ operation: 'ListObjectsV2' }).length).toBe(1);
  const second = compare(session);
  await expect(first).rejects.toThrow('Stopped because another comparison was started.');
  await expect.poll(() => aws.requests({ operation: 'ListObjectsV2' }).length).toBe(2);
  // The expectation is attached before signing out, so the rejection already has a handler when it
  // comes.
  const ended = expect(second).rejects.toThrow('Stopped because you signed out.');
  await session.logOut();
  await ended;
});
