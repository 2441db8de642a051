import { chmodSync, existsSync, mkdirSync, renameSync, rmSync, statSync, symlinkSync, utimesSync } from 'node:fs';
import { join } from 'node:path';
import {
  GetObjectCommand,
  GetObjectTaggingCommand,
  HeadObjectCommand,
  ListMultipartUploadsCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  type PutObjectCommandInput,
} from '@aws-sdk/client-s3';
import type { SyncMode } from '@corvane/bridge/two-panes/localSync.ts';
import { expect, it } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestLocalSync } from './testLocalSync.ts';

const Bucket = 'photos';
const aws = await startAwsForTests({ bucket: { Bucket } });

const put = (Key: string, Body: string | Buffer, more: Partial<PutObjectCommandInput> = {}) =>
  aws.client().send(new PutObjectCommand({ Bucket, Key, Body, ...more }));
const head = (Key: string) => aws.client().send(new HeadObjectCommand({ Bucket, Key }));

async function objects(): Promise<Record<string, string>> {
  const { Contents = [] } = await aws.client().send(new ListObjectsV2Command({ Bucket }));
  const found = Contents.map(async ({ Key }) => {
    const { Body } = await aws.client().send(new GetObjectCommand({ Bucket, Key }));
    return [Key, await Body!.transformToString()];
  });
  return Object.fromEntries(await Promise.all(found));
}

async function fill(sync: TestLocalSync, files: Record<string, string>, there: Record<string, string>) {
  for (const [name, content] of Object.entries(files)) sync.write(name, content);
  for (const [key, content] of Object.entries(there)) await put(key, content);
}

const done = { success: true, skipped: 0, failed: 0, failures: [] };
const written = new Date('2026-01-02T03:04:05.678Z');
const endpoints = [
  ['AWS', undefined],
  ['a server of one’s own', aws.endpoint],
] as const;

it.each(endpoints)('makes a folder in %s like one of this computer, and keeps what objects have', async (_, endpoint) => {
  using sync = new TestLocalSync(aws.credentials, endpoint);
  await fill(sync, { 'a/new.html': 'new', changed: 'changed', same: 'same' }, { same: 'same', gone: 'gone' });
  for (const name of ['a/new.html', 'changed']) utimesSync(join(sync.folder, name), written, written);
  await put('changed', 'before', {
    ContentType: 'text/x-own',
    CacheControl: 'no-store',
    Tagging: 'kind=note',
    Metadata: { author: 'Ada', 'mirelo-local-mtime': '5' },
  });
  expect(await sync.run('folder')).toEqual({ ...done, copied: 2, deleted: 1 });

  expect(await objects()).toEqual(sync.files());
  const time = { 'mirelo-local-mtime': String(written.getTime()) };
  expect(await head('a/new.html')).toMatchObject({ ContentType: 'text/html', Metadata: time });
  expect(await head('changed')).toMatchObject({
    ContentType: 'text/x-own',
    CacheControl: 'no-store',
    Metadata: { author: 'Ada', ...time },
  });
  const { TagSet } = await aws.client().send(new GetObjectTaggingCommand({ Bucket, Key: 'changed' }));
  expect(TagSet).toEqual([{ Key: 'kind', Value: 'note' }]);
  // Thousands of files would drive all else out of the list, and out of the window.
  expect(sync.journal.listTransfers()).toEqual([]);
  expect(new Set(sync.events.map(([channel]) => channel))).toEqual(new Set(['localS3SyncProgress']));
});

it.each(endpoints)('makes a folder of this computer like one in %s', async (_, endpoint) => {
  using sync = new TestLocalSync(aws.credentials, endpoint);
  await fill(
    sync,
    { 'now a file/1': '1', 'now a file/2/3': '3', 'now a folder': 'x', changed: 'before', same: 'same' },
    { 'now a file': 'file', 'now a folder/1': 'y', 'now a folder/2': 'z', changed: 'changed', same: 'same', 'a/b/c': '' },
  );
  // What is left of a download of another revision is neither gone on with nor thrown away.
  sync.write('changed.mirelo-part', 'cha');
  chmodSync(join(sync.folder, 'changed'), 0o600);
  const plan = await sync.review('bucket');
  const changed = plan.rows.find(({ relativePath }) => relativePath === 'changed')!;
  changed.source!.contentModifiedAt = written.toISOString();
  expect(await sync.execute(plan)).toEqual({ ...done, copied: 5, deleted: 3 });

  expect(sync.files()).toEqual({ ...(await objects()), 'changed.mirelo-part': 'cha' });
  const { mode, mtime } = statSync(join(sync.folder, 'changed'));
  expect([mode & 0o777, mtime]).toEqual([0o600, written]);
  expect(statSync(join(sync.folder, 'a/b/c')).mtime).toEqual((await head('a/b/c')).LastModified);
});

const changedObject = 'Remote target changed after review';

it.each(endpoints)('leaves alone what has changed in %s since the review', async (place, endpoint) => {
  using sync = new TestLocalSync(aws.credentials, endpoint);
  const files = { appeared: '1', edited: '22', replaced: '333', 'replaced late': '4444', fine: '55555' };
  await fill(sync, files, { replaced: 'old', 'replaced late': 'old', gone: 'gone', 'gone late': 'gone late' });
  const plan = await sync.review('folder');
  sync.write('edited', 'longer');
  for (const key of ['appeared', 'replaced', 'gone']) await put(key, `new ${key}`);
  // AWS minds the conditions of the requests themselves.
  const late = place === 'AWS' ? ['replaced late', 'gone late'] : [];
  aws.fault({ operation: 'PutObject', key: 'replaced late' }, { meanwhile: () => late[0] && put(late[0], 'new') });
  aws.fault({ operation: 'DeleteObject', key: 'gone late' }, { meanwhile: () => late[1] && put(late[1], 'new') });

  const { failures = [], ...outcome } = (await sync.execute(plan)) as Partial<Awaited<ReturnType<typeof sync.execute>>> & { failures?: { relativePath: string; error: string }[] };
  expect(Object.fromEntries(failures.map(({ relativePath, error }) => [relativePath, error]))).toEqual({
    appeared: 'Remote target appeared after review',
    edited: 'Local file changed after review: edited',
    replaced: changedObject,
    gone: changedObject,
    ...Object.fromEntries(late.map((key) => [key, changedObject])),
  });
  expect(outcome).toMatchObject({ success: false, copied: late.length ? 1 : 2, deleted: late.length ? 0 : 1 });
  expect(await objects()).toEqual({
    appeared: 'new appeared',
    replaced: 'new replaced',
    gone: 'new gone',
    fine: '55555',
    ...(late.length ? { 'replaced late': 'new', 'gone late': 'new' } : { 'replaced late': '4444' }),
  });
});
