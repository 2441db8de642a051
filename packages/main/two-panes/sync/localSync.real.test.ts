import {
  chmodSync,
  mkdirSync,
  mkdtempSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import {
  GetObjectAclCommand,
  GetObjectCommand,
  GetObjectTaggingCommand,
  HeadObjectCommand,
  ListMultipartUploadsCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  type PutObjectCommandInput,
} from '@aws-sdk/client-s3';
import type { SyncOutcome } from '@corvane/bridge/two-panes/localSync.ts';
import { expect, it } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { repeatHeaders } from '../../repeatHeaders.ts';
import { TestLocalSync } from './testLocalSync.ts';

const Bucket = 'photos';
const aws = await startAwsForTests({ bucket: { Bucket, ObjectOwnership: 'ObjectWriter' } });

const put = (Key: string, Body: string | Buffer, more: Partial<PutObjectCommandInput> = {}) => {
  const command = new PutObjectCommand({ Bucket, Key, Body: Buffer.from(Body), ...more });
  command.middlewareStack.use(repeatHeaders());
  return aws.client().send(command);
};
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

/** Why each path has failed, and what else has become of the sync. */
function readOutcome(reply: object) {
  const { failures = [], ...outcome } = reply as Partial<SyncOutcome>;
  return {
    ...outcome,
    failures: Object.fromEntries(failures.map(({ relativePath, error }) => [relativePath, error])),
  };
}

const done = { success: true, skipped: 0, failed: 0, failures: [] };
const written = new Date('2026-01-02T03:04:05.678Z');
const places = [
  ['AWS', undefined],
  ['a server of one’s own', aws.endpoint],
] as const;

it.each(places)('makes a bucket of %s like the folder, and keeps what objects have', async (_, endpoint) => {
  using sync = new TestLocalSync(aws.credentials, endpoint);
  await fill(sync, { 'a/new.html': 'new', changed: 'changed', same: 'same' }, { same: 'same', gone: 'gone' });
  for (const name of ['a/new.html', 'changed']) utimesSync(join(sync.folder, name), written, written);
  await put('changed', 'before', {
    ContentType: 'text/x-own',
    CacheControl: 'no-store',
    Tagging: 'kind=note',
    WebsiteRedirectLocation: '/über',
    ACL: 'public-read',
    Metadata: { author: 'Ada', 'mirelo-local-mtime': '5' },
  });
  // Their answers get lost, but not what they do.
  for (const operation of ['PutObject', 'DeleteObject']) aws.fault(operation, { times: 1, cutReplyAfter: 0 });
  expect(await sync.execute(await sync.review('folder'))).toEqual({ ...done, copied: 2, deleted: 1 });

  expect(await objects()).toEqual(sync.files());
  const time = { 'mirelo-local-mtime': String(written.getTime()) };
  expect(await head('a/new.html')).toMatchObject({ ContentType: 'text/html', Metadata: time });
  expect(await head('changed')).toMatchObject({
    ContentType: 'text/x-own',
    CacheControl: 'no-store',
    WebsiteRedirectLocation: Buffer.from('/über').toString('latin1'),
    Metadata: { author: 'Ada', ...time },
  });
  const { TagSet } = await aws.client().send(new GetObjectTaggingCommand({ Bucket, Key: 'changed' }));
  expect(TagSet).toEqual([{ Key: 'kind', Value: 'note' }]);
  const { Grants } = await aws.client().send(new GetObjectAclCommand({ Bucket, Key: 'changed' }));
  expect(Grants).toContainEqual(expect.objectContaining({ Permission: 'READ' }));
  // Thousands of files would drive all else out of the list, and out of the window.
  expect(sync.journal.listTransfers()).toEqual([]);
  expect(new Set(sync.events.map(([channel]) => channel))).toEqual(new Set(['localS3SyncProgress']));
});

it('says of no plain file that it is compressed', async () => {
  using sync = new TestLocalSync(aws.credentials);
  const files = { 'plain.css': 'a{}', 'packed.css': gzipSync('a{}') };
  for (const [name, content] of Object.entries(files)) {
    sync.write(name, content);
    await put(name, gzipSync('before'), { ContentEncoding: 'gzip', CacheControl: 'no-store' });
  }
  expect(await sync.execute(await sync.review('folder'))).toEqual({ ...done, copied: 2, deleted: 0 });
  const headers = await Promise.all(Object.keys(files).map(head));
  expect(headers.map(({ ContentEncoding, CacheControl }) => [ContentEncoding, CacheControl])).toEqual([
    [undefined, 'no-store'],
    ['gzip', 'no-store'],
  ]);
});

it.each(places)('makes the folder like a bucket of %s', async (_, endpoint) => {
  using sync = new TestLocalSync(aws.credentials, endpoint);
  await put('changed', 'changed', { Metadata: { 'local-mtime': written.toISOString() } });
  await fill(
    sync,
    { 'to be file/1': '1', 'to be file/2/3': '3', 'to be folder': 'x', changed: 'before', same: 'same' },
    { 'to be file': 'file', 'to be folder/1': 'y', 'to be folder/2': 'z', same: 'same', 'a/b/c': '' },
  );
  // Folders whose files were deleted, and what a killed sync has left.
  mkdirSync(join(sync.folder, 'empty/folder'), { recursive: true });
  await put('empty', 'file');
  sync.write('a/.mirelo-part-1', 'le');
  // What is left of a download of another revision is neither gone on with nor thrown away.
  sync.write('changed.mirelo-part', 'bef');
  chmodSync(join(sync.folder, 'changed'), 0o600);
  expect(await sync.execute(await sync.review('bucket'))).toEqual({ ...done, copied: 6, deleted: 3 });

  expect(sync.files()).toEqual({ ...(await objects()), 'changed.mirelo-part': 'bef' });
  const { mode, mtime } = statSync(join(sync.folder, 'changed'));
  expect([mode & 0o777, mtime]).toEqual([0o600, written]);
  expect(statSync(join(sync.folder, 'a/b/c')).mtime).toEqual((await head('a/b/c')).LastModified);
});

it('reads, replaces and deletes each file under its real name', async () => {
  using sync = new TestLocalSync(aws.credentials);
  const [mac, composed] = ['e\u0301', '\u00e9'];
  await fill(
    sync,
    { [`${mac}/new`]: 'new', [`${mac}/changed`]: 'changed' },
    { [`${composed}\\changed`]: 'old', [`${composed}\\gone`]: 'old' },
  );
  expect(await sync.execute(await sync.review('folder'))).toMatchObject({ copied: 2, deleted: 1 });
  expect(await objects()).toEqual({ [`${composed}/new`]: 'new', [`${composed}\\changed`]: 'changed' });

  await put(`${composed}\\changed`, 'changed again');
  sync.write(`${mac}/gone`, 'old');
  expect(await sync.execute(await sync.review('bucket'))).toMatchObject({ copied: 1, deleted: 1 });
  expect(sync.files()).toEqual({ [`${mac}/new`]: 'new', [`${mac}/changed`]: 'changed again' });
});

it('brings files to another folder with the time of their content, so that none looks newer there', async () => {
  using sync = new TestLocalSync(aws.credentials);
  sync.write('film', 'x'.repeat(12 * 1024 ** 2), written);
  for (const name of ['1', '2', '3']) sync.write(name, name, written);
  const names = Object.keys(sync.files());
  await sync.execute(await sync.review('folder'));
  for (const name of names) rmSync(join(sync.folder, name));
  expect(await sync.execute(await sync.review('bucket'))).toMatchObject({ copied: 4 });
  expect(names.map((name) => statSync(join(sync.folder, name)).mtime)).toEqual(names.map(() => written));
  expect(await sync.execute(await sync.review('bucket'))).toEqual({ ...done, copied: 0, deleted: 0 });
});

it.each(places)('leaves alone what has changed at %s since the review', async (place, endpoint) => {
  using sync = new TestLocalSync(aws.credentials, endpoint);
  await fill(
    sync,
    {
      appeared: '1',
      edited: '22',
      replaced: '333',
      'at once': '4444',
      fine: '55555',
      'being edited': '666666',
    },
    {
      replaced: 'old',
      'at once': 'old',
      'being edited': 'old',
      gone: 'is gone',
      'gone at once': 'is gone at once',
    },
  );
  const planId = await sync.review('folder');
  sync.write('edited', '33', new Date(Date.now() + 2500));
  const edit = () => sync.write('being edited', 'longer');
  aws.fault({ operation: 'HeadObject', key: 'being edited' }, { times: 1, meanwhile: edit });
  for (const key of ['appeared', 'replaced', 'gone']) await put(key, 'new');
  // AWS itself minds the condition; elsewhere nobody can do more than to look right before.
  const late = place === 'AWS' ? ['at once', 'gone at once'] : [];
  if (endpoint) aws.fault('PutObject', { ignoreConditions: true });
  for (const key of late) {
    const meanwhile = () => put(key, 'new');
    aws.fault({ operation: 'PutObject', key }, { meanwhile });
    aws.fault({ operation: 'DeleteObject', key }, { meanwhile });
  }
  const changed = 'Remote target changed after review';
  expect(readOutcome(await sync.execute(planId))).toMatchObject({
    error: `${5 + late.length} operation(s) failed; successful operations were retained`,
    copied: late.length ? 1 : 2,
    deleted: late.length ? 0 : 1,
    failures: {
      appeared: 'Remote target appeared after review',
      edited: 'Local file changed after review: edited',
      'being edited': 'The file has changed meanwhile, and was not uploaded.',
      replaced: changed,
      gone: changed,
      ...Object.fromEntries(late.map((key) => [key, changed])),
    },
  });
  expect(await objects()).toEqual({
    ...{ appeared: 'new', replaced: 'new', gone: 'new', fine: '55555' },
    ...{ 'at once': '4444', 'being edited': 'old' },
    ...Object.fromEntries(late.map((key) => [key, 'new'])),
  });
});

it('leaves alone what has changed in the folder since the review, and what is behind a link', async () => {
  using sync = new TestLocalSync(aws.credentials);
  const outside = mkdtempSync(join(tmpdir(), 'corvane-outside-'));
  await fill(
    sync,
    { edited: 'old', gone: 'old', 'linked/gone': 'old', 'linked/edited': 'old' },
    {
      edited: '1',
      appeared: '22',
      'linked/edited': '333',
      'linked/new': '4444',
      overwritten: '5',
      fine: '666666',
      'a file now/new': '7777777',
    },
  );
  const planId = await sync.review('bucket');
  sync.write('gone', 'edited');
  sync.write('a file now', 'mine');
  await put('overwritten', '6');
  renameSync(join(sync.folder, 'linked'), join(outside, 'linked'));
  symlinkSync(join(outside, 'linked'), join(sync.folder, 'linked'));
  // Both happen while the new content is on its way.
  aws.fault({ operation: 'GetObject', key: 'edited' }, { meanwhile: () => sync.write('edited', 'edited') });
  aws.fault({ operation: 'GetObject', key: 'appeared' }, { meanwhile: () => sync.write('appeared', 'mine') });

  const link = `${join(sync.folder, 'linked')} is a link, which no sync follows`;
  expect(readOutcome(await sync.execute(planId))).toMatchObject({
    copied: 1,
    deleted: 0,
    failures: {
      edited: 'Local file changed after review: edited',
      appeared: 'Local target appeared after review',
      gone: 'Local file changed after review: gone',
      overwritten: expect.stringContaining('overwritten changed in S3'),
      'linked/edited': link,
      'linked/new': link,
      'linked/gone': link,
      'a file now/new': `${join(sync.folder, 'a file now')} is in the way`,
    },
  });
  expect(sync.files()).toEqual({
    ...{ edited: 'edited', appeared: 'mine', gone: 'edited', fine: '666666' },
    ...{ 'linked/edited': 'old', 'linked/gone': 'old', 'a file now': 'mine' },
  });
});

it('brings what is in a folder, and not the object that has its name', async () => {
  using sync = new TestLocalSync(aws.credentials);
  await fill(sync, {}, { a: '', 'a/b': 'b', 'a/c/d': 'd' });
  const both = 'The bucket also has a folder of this name, and no disk can hold both';
  expect(readOutcome(await sync.execute(await sync.review('bucket')))).toMatchObject({
    copied: 2,
    failures: { a: both },
  });
  expect(sync.files()).toEqual({ 'a/b': 'b', 'a/c/d': 'd' });
});

it('uploads a new file to a server that takes a deleted object for one that is there', async () => {
  using sync = new TestLocalSync(aws.credentials, aws.endpoint);
  sync.write('new', 'new');
  aws.fault({ headers: { 'if-none-match': '*' } }, { status: 412, code: 'PreconditionFailed' });
  expect(await sync.execute(await sync.review('folder'))).toEqual({ ...done, copied: 1, deleted: 0 });
});

it('keeps what may be the last copy of a file that could not be copied to its new place', async () => {
  using sync = new TestLocalSync(aws.credentials);
  await fill(
    sync,
    { moved: 'content', moving: '22' },
    { 'moved here': 'content', 'moving/1': '1', 'moved there': '22' },
  );
  const planId = await sync.review('bucket');
  aws.fault({ operation: 'GetObject', key: /^moved/ }, { status: 403, code: 'AccessDenied', message: 'No' });
  const kept = (path: string) => `Kept, as it may be the same as ${path}, which could not be copied`;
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
  await expect.poll(() => aws.requests('UploadPart').length).toBeGreaterThan(0);
  expect(sync.work.describeWork().map(({ phrase }) => phrase)).toContain('syncs of a folder with a bucket');
  expect(await sync.api.tier4StopLocalS3Sync({ planId })).toEqual({ success: true });
  expect(await running).toMatchObject({ success: false, copied: 1, deleted: 0, failed: 0 });
  held.resolve();
  release();
  expect(Object.keys(await objects())).toEqual(['first', 'gone']);
  expect(await sync.api.tier4StopLocalS3Sync({ planId })).toMatchObject({ success: false });

  expect(await sync.execute(await sync.review('folder'))).toEqual({ ...done, copied: 1, deleted: 1 });
  expect((await head('large')).ContentLength).toBe(large.length);
});

it('leaves no parts of an upload that has failed', async () => {
  using sync = new TestLocalSync(aws.credentials);
  sync.write('large', 'x'.repeat(6 * 1024 ** 2));
  const planId = await sync.review('folder');
  aws.fault('UploadPart', { status: 403, code: 'AccessDenied', message: 'No' });
  expect(readOutcome(await sync.execute(planId))).toMatchObject({ failures: { large: 'No' } });
  const { Uploads } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket }));
  expect(Uploads).toBeUndefined();
});

it('ends with a logout, and takes no plan over to another sign-in', async () => {
  using sync = new TestLocalSync(aws.credentials);
  await put('film', 'film');
  const [planId, other] = [await sync.review('bucket'), await sync.review('bucket')];
  const held = Promise.withResolvers<void>();
  aws.fault('GetObject', { delay: held.promise });
  const running = sync.execute(planId);
  await expect.poll(() => aws.requests('GetObject').length).toBe(1);
  expect(await sync.logOut()).toMatchObject({ signedOut: true });
  held.resolve();
  expect(await running).toMatchObject({ success: false, copied: 0, failed: 0 });
  sync.signIn({ ...aws.credentials, accessKeyId: 'ANOTHER' });
  expect(await sync.execute(other)).toMatchObject({ code: 'ConnectionChanged' });
  expect(sync.files()).toEqual({});
});
