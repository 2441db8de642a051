/*
 * Runs whole syncs between a real folder and a bucket on a test S3 service. A test fills both
 * sides, reviews them with the named side as the source, which yields the id of a plan, and
 * executes that plan. It then compares the outcome and what each side holds. Faults and delays set
 * on the service make copies fail or hold them under way, so that a stop or a logout meets a sync
 * in the middle.
 */
import { rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { halfMove, refusalOfHalfMove } from '../../testing/testHalfMove.ts';
import { done, readOutcome, TestLocalSync } from './testLocalSync.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { put, head, objects, fill } = testBucket(aws);
const written = new Date('2026-01-02T03:04:05.678Z');

it('reads, replaces and deletes each file under its real name', async () => {
  using sync = new TestLocalSync(aws.credentials);
  // Both look like é, but the first is a letter with a combining accent and the second a single
  // character. They are different names on the disk and in the bucket, yet the same path once
  // normalised.
  const [mac, composed] = ['e\u0301', '\u00e9'];
  await fill(
    sync,
    { [`${mac}/new`]: 'new', [`${mac}/changed`]: 'changed' },
    { [`${composed}\\changed`]: 'old', [`${composed}\\gone`]: 'old' },
  );
  expect(await sync.execute(await sync.review('folder'))).toMatchObject({ copied: 2, deleted: 1 });
  // The new file gets the normalised key, while the changed one keeps its key with the backslash:
  // an existing object is replaced under its own name, not doubled beside it.
  expect(await objects()).toEqual({ [`${composed}/new`]: 'new', [`${composed}\\changed`]: 'changed' });

  await put(`${composed}\\changed`, 'changed again');
  sync.write(`${mac}/gone`, 'old');
  expect(await sync.execute(await sync.review('bucket'))).toMatchObject({ copied: 1, deleted: 1 });
  expect(sync.files()).toEqual({ [`${mac}/new`]: 'new', [`${mac}/changed`]: 'changed again' });
});

it('brings files to another folder with the time of their content, so that none looks newer there', async () => {
  using sync = new TestLocalSync(aws.credentials);
  // With 12 MiB this file is above the 8 MiB limit for small files, so both the large and the
  // small lanes are used.
  sync.write('film', 'x'.repeat(12 * 1024 ** 2), written);
  for (const name of ['1', '2', '3']) sync.write(name, name, written);
  const names = Object.keys(sync.files());
  await sync.execute(await sync.review('folder'));
  for (const name of names) rmSync(join(sync.folder, name));
  expect(await sync.execute(await sync.review('bucket'))).toMatchObject({ copied: 4 });
  expect(names.map((name) => statSync(join(sync.folder, name)).mtime)).toEqual(names.map(() => written));
  // Nothing is left to copy, which holds only if the files that came back do not count as changed.
  expect(await sync.execute(await sync.review('bucket'))).toEqual({ ...done, copied: 0, deleted: 0 });
});

it('keeps what may be the last copy of a file that could not be copied to its new place', async () => {
  using sync = new TestLocalSync(aws.credentials);
  await fill(
    sync,
    { moved: 'content', moving: '22' },
    { 'moved here': 'content', 'moving/1': '1', 'moved there': '22' },
  );
  const planId = await sync.review('bucket');
  // The pattern hits 'moved here' and 'moved there' but not 'moving/1', which fails for a reason
  // of its own.
  aws.fault({ operation: 'GetObject', key: /^moved/ }, { status: 403, code: 'AccessDenied', message: 'No' });
  const kept = (path: string) => `Kept, as it may be the same as ${path}, which could not be copied`;
  // Deletions are matched with failed copies by size alone: 'moved' and 'moved here' have 7 bytes,
  // 'moving' and 'moved there' have 2. As 'moving' is therefore kept, the file 'moving/1' cannot
  // get a folder of that name.
  expect(readOutcome(await sync.execute(planId)).failures).toEqual({
    'moved here': 'No',
    'moved there': 'No',
    moved: kept('moved here'),
    moving: kept('moved there'),
    'moving/1': 'moving is in the way',
  });
  expect(sync.files()).toEqual({ moved: 'content', moving: '22' });
});

it('breaks off what is under way when it is stopped, and goes on after the next comparison', async () => {
  using sync = new TestLocalSync(aws.credentials);
  const large = 'x'.repeat(12 * 1024 ** 2);
  await fill(sync, { first: '1' }, { gone: 'gone' });
  sync.write('large', large);
  const planId = await sync.review('folder');
  const held = Promise.withResolvers<void>();
  const release = aws.fault('UploadPart', { delay: held.promise });
  const running = sync.execute(planId);
  // Wait until a part is really being sent, or the stop could come before there is anything to
  // break off.
  await expect.poll(() => aws.requests('UploadPart').length).toBeGreaterThan(0);
  expect(sync.work.describeWork().map(({ phrase }) => phrase)).toContain('syncs of a folder with a bucket');
  expect(await sync.api.tier4StopLocalS3Sync({ planId })).toEqual({ success: true });
  // Small files go first, so 'first' has arrived. The broken-off copy counts as neither copied nor
  // failed, and the deletions, which come last, never began.
  expect(await running).toMatchObject({ success: false, copied: 1, deleted: 0, failed: 0 });
  held.resolve();
  release();
  expect(Object.keys(await objects())).toEqual(['first', 'gone']);
  expect(await sync.api.tier4StopLocalS3Sync({ planId })).toMatchObject({ success: false });

  expect(await sync.execute(await sync.review('folder'))).toEqual({ ...done, copied: 1, deleted: 1 });
  expect((await head('large')).ContentLength).toBe(large.length);
});

it('ends with a logout, and takes no plan over to another sign-in', async () => {
  using sync = new TestLocalSync(aws.credentials);
  await put('film', 'film');
  // Both plans are made under the first sign-in; the second is kept back to be tried under another
  // one.
  const [planId, other] = [await sync.review('bucket'), await sync.review('bucket')];
  const held = Promise.withResolvers<void>();
  aws.fault('GetObject', { delay: held.promise });
  const running = sync.execute(planId);
  await expect.poll(() => aws.requests('GetObject').length).toBe(1);
  expect(await sync.logOut()).toMatchObject({ signedOut: true });
  // The delay ends only after the logout has returned, so the logout cannot have waited for the
  // download to finish.
  held.resolve();
  expect(await running).toMatchObject({ success: false, copied: 0, failed: 0 });
  sync.signIn({ ...aws.credentials, accessKeyId: 'ANOTHER' });
  expect(await sync.execute(other)).toMatchObject({ code: 'ConnectionChanged' });
  expect(sync.files()).toEqual({});
});

it('neither compares nor mirrors a folder of which a part is still on its way', async () => {
  using sync = new TestLocalSync(aws.credentials);
  await fill(sync, { 'old/1': '1', 'old/2': '2' }, { 'old/2': '2' });
  const planId = await sync.review('bucket');
  // Registered after the review, so that there is a plan to execute while the other work is under
  // way.
  sync.work.register(halfMove);
  await expect(sync.review('bucket')).rejects.toThrow(refusalOfHalfMove.error);
  expect(await sync.execute(planId)).toMatchObject(refusalOfHalfMove);
  // 'old/1' is not in the bucket, so running the plan would have deleted it.
  expect(sync.files()).toEqual({ 'old/1': '1', 'old/2': '2' });
});
