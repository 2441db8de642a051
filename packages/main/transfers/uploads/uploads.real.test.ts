import { hash } from 'node:crypto';
import { cpSync, mkdirSync, readdirSync, unlinkSync } from 'node:fs';
import { basename, join } from 'node:path';
import {
  CreateBucketCommand,
  GetObjectCommand,
  ListMultipartUploadsCommand,
  ListObjectsV2Command,
  PutBucketWebsiteCommand,
  PutObjectCommand,
  type PutObjectCommandInput,
} from '@aws-sdk/client-s3';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { type Fault, type LocalAws, startLocalAws } from '../../../../test/aws/index.ts';
import { TestUploads } from './testUploads.ts';

const bucketName = 'photos';
const MiB = 1024 ** 2;
const [replace, skip, cancel] = [0, 1, 2];

let aws: LocalAws;
let program: TestUploads;

beforeAll(async () => {
  aws = await startLocalAws();
  for (const [name, value] of Object.entries(aws.env)) vi.stubEnv(name, value);
});
beforeEach(async () => {
  await aws.erase();
  await aws.client().send(new CreateBucketCommand({ Bucket: bucketName }));
  program = new TestUploads({ credentials: aws.credentials });
});
afterEach(async () => {
  aws.reset();
  await program[Symbol.asyncDispose]();
});
afterAll(async () => {
  vi.unstubAllEnvs();
  await aws.stop();
});

/** The objects by their keys, with their content; of large ones only the size. */
async function stored(): Promise<Record<string, string | number>> {
  const client = aws.client();
  const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket: bucketName }));
  const objects = Contents.map(async ({ Key = '' }) => {
    const { Body } = await client.send(new GetObjectCommand({ Bucket: bucketName, Key }));
    const content = await Body!.transformToString();
    return [Key, content.length > MiB ? content.length : content];
  });
  return Object.fromEntries(await Promise.all(objects));
}

const put = (Key: string, Body: string, more: Partial<PutObjectCommandInput> = {}) =>
  aws.client().send(new PutObjectCommand({ Bucket: bucketName, Key, Body, ...more }));

const itemOf = (path: string) => ({ path, name: basename(path) });

async function upload(paths: string[], { s3BasePrefix = '', count = 1 } = {}) {
  const items = paths.map(itemOf);
  expect(await program.api.startFileUploads({ bucketName, s3BasePrefix, items })).toEqual({ success: true });
  await expect.poll(() => program.outcomes.length, { timeout: 30_000 }).toBe(count);
  return program.outcomes.at(-1)!;
}

it('uploads files and folders under their own names, and tells the window', async () => {
  program.write('album/a/b.txt', 'b');
  program.write('album/deep/c.txt', 'c');
  mkdirSync(join(program.folder, 'empty/nothing'), { recursive: true });
  const outcome = await upload(
    [
      program.write('a.txt', 'a'),
      join(program.folder, 'album'),
      join(program.folder, 'empty'),
      '/etc/hostname',
    ],
    { s3BasePrefix: 'in//' },
  );
  expect(await stored()).toEqual({
    'in//a.txt': 'a',
    'in//album/a/b.txt': 'b',
    'in//album/deep/c.txt': 'c',
    'in//empty/': '',
  });
  expect(outcome).toMatchObject({
    bucketName,
    profileName: 'ada',
    region: 'us-east-1',
    overallSuccess: false,
  });
  expect(outcome.results.map(({ s3Key, success }) => [s3Key, success]).sort()).toEqual([
    ['in//a.txt', true],
    ['in//album/a/b.txt', true],
    ['in//album/deep/c.txt', true],
    ['in//empty/', true],
    ['in//hostname', false],
  ]);
  expect(readdirSync(join(program.userDataFolder, 'upload-sessions'))).toEqual([]);
});

const conditions = () =>
  Object.fromEntries(
    aws.requests('PutObject').map(({ key, headers }) => [key, headers['if-none-match']] as const),
  );

it.each([
  ['replaces them', replace, { 'a.txt': 'new a', 'b.txt': 'new b' }, true],
  ['keeps them', skip, { 'a.txt': 'old', 'b.txt': 'new b' }, true],
  ['sends nothing', cancel, { 'a.txt': 'old' }, false],
])('asks before it replaces objects, and %s', async (_, press, content, overallSuccess) => {
  await put('a.txt', 'old');
  program.presses.push(press);
  const outcome = await upload([program.write('a.txt', 'new a'), program.write('b.txt', 'new b')]);
  expect(program.asked).toMatchObject([
    { message: '1 of 2 files is in photos already. Replace it?', detail: 'a.txt' },
  ]);
  expect(await stored()).toEqual(content);
  expect(outcome.overallSuccess).toBe(overallSuccess);
  expect(outcome.results.filter(({ skipped }) => skipped)).toEqual(
    press === skip ? [{ s3Key: 'a.txt', success: true, skipped: true }] : [],
  );
  // What was free must still be so.
  if (press === replace) expect(conditions()).toEqual({ 'a.txt': undefined, 'b.txt': '*' });
});

it('replaces nothing that it may not look for', async () => {
  await put('a.txt', 'old');
  aws.fault('ListObjectsV2', { status: 403, code: 'AccessDenied' });
  const path = program.write('a.txt', 'new');
  const outcome = await upload([path]);
  expect(outcome.results).toMatchObject([{ success: false, preconditionFailed: true }]);
  expect(program.asked).toEqual([]);
  expect(await stored()).toEqual({ 'a.txt': 'old' });
  // The user knows now.
  expect(await program.api.retryFileUpload({ bucketName, s3Key: 'a.txt', filePath: path })).toMatchObject({
    success: true,
  });
  expect(await stored()).toEqual({ 'a.txt': 'new' });
});

it('waits for a server that does not answer yet', async () => {
  aws.fault('ListObjectsV2', { times: 4, status: 503, code: 'SlowDown' });
  const outcome = await upload([program.write('a.txt', 'a')]);
  expect(outcome.overallSuccess).toBe(true);
  expect(conditions()).toEqual({ 'a.txt': '*' });
});

it('lets everybody read what goes to a web site', async () => {
  const WebsiteConfiguration = { IndexDocument: { Suffix: 'index.html' } };
  await aws.client().send(new PutBucketWebsiteCommand({ Bucket: bucketName, WebsiteConfiguration }));
  mkdirSync(join(program.folder, 'empty'));
  await upload([program.write('a.html', 'a'), program.write('b.html', 'b'), join(program.folder, 'empty')]);
  expect(aws.requests('PutObject').map(({ headers }) => headers['x-amz-acl'])).toEqual(
    Array(3).fill('public-read'),
  );
  expect(aws.requests('GetBucketWebsite')).toHaveLength(1);
});

/** Holds back all writes, so that three files are on their way and the others wait. */
function holdBack(fault: Fault = {}) {
  const gate = Promise.withResolvers<void>();
  aws.fault('PutObject', { ...fault, delay: gate.promise });
  return gate.resolve;
}

const names = ['1', '2', '3', '4', '5', '6', '7'];
const started = () => expect.poll(() => aws.requests('PutObject').length).toBe(3);

async function startFolder(...before: string[]): Promise<void> {
  for (const name of names) program.write(`album/${name}`, name);
  const items = [...before, join(program.folder, 'album')].map(itemOf);
  await program.api.startFileUploads({ bucketName, s3BasePrefix: '', items });
}

it('ends files that wait as the user wishes, and goes on behind one that has gone', async () => {
  const letGo = holdBack();
  await startFolder();
  await started();
  const [paused, cancelled, gone] = ['album/4', 'album/5', 'album/6'] as const;
  expect(await program.api.pauseUpload({ bucketName, s3Key: paused })).toEqual({ success: true });
  expect(await program.api.cancelUpload({ bucketName, s3Key: cancelled })).toEqual({ success: true });
  unlinkSync(join(program.folder, gone));
  letGo();
  await expect.poll(() => program.outcomes.length).toBe(1);
  expect(Object.keys(await stored())).toEqual(['album/1', 'album/2', 'album/3', 'album/7']);
  const failures = program.outcomes[0]!.results.filter(({ success }) => !success);
  expect(failures).toMatchObject([
    { s3Key: paused, paused: true },
    { s3Key: cancelled, manuallyCanceled: true },
    { s3Key: gone, error: expect.stringContaining('no') },
  ]);
  expect(program.heard('onUploadFileComplete').filter(({ success }) => !success)).toMatchObject(failures);
  expect(program.journal.listTransfers()).toMatchObject([{ key: paused, status: 'failed', resumable: true }]);

  const filePath = join(program.folder, paused);
  expect(await program.api.retryFileUpload({ bucketName, s3Key: paused, filePath })).toMatchObject({
    success: true,
  });
  // What is cancelled can be chosen again.
  const items = [{ name: cancelled, path: join(program.folder, cancelled) }];
  await program.api.startFileUploads({ bucketName, s3BasePrefix: '', items });
  await expect.poll(async () => Object.keys(await stored())).toHaveLength(6);
});

it('cancels everything, and leaves nothing to go on with', async () => {
  const letGo = holdBack();
  await startFolder();
  await started();
  const stopped = program.api.cancelAllUploads();
  letGo();
  expect(await stopped).toEqual({ success: true });
  await expect.poll(() => program.outcomes.length).toBe(1);
  expect(program.uploads.hasActiveUploads()).toBe(false);
  expect(aws.requests('PutObject')).toHaveLength(3);
  expect(readdirSync(join(program.userDataFolder, 'upload-sessions'))).toEqual([]);
  expect(
    program.heard('onUploadFileComplete').filter(({ manuallyCanceled }) => manuallyCanceled),
  ).toHaveLength(program.outcomes[0]!.results.filter(({ manuallyCanceled }) => manuallyCanceled).length);
});

it.each([
  ['finishes what it has begun and rests', 3, undefined],
  ['rests, also with what its old keys cannot finish,', 0, { status: 400, code: 'ExpiredToken' }],
])('%s while somebody else is signed in', async (_, finished, fault) => {
  const letGo = holdBack(fault);
  await startFolder();
  await started();
  program.signIn('bob');
  letGo();
  await expect.poll(() => program.heard('onUploadFileComplete').length).toBe(3);
  expect(Object.keys(await stored())).toHaveLength(finished);
  // Bob's sign-out is not kept waiting, and ends nothing of Ada's.
  expect(program.uploads.isActive()).toBe(false);
  expect(await program.api.cancelAllUploads()).toEqual({ success: true });
  aws.reset();
  program.signIn('ada');
  expect(program.uploads.isActive()).toBe(true);
  await expect.poll(() => program.outcomes.length).toBe(1);
  expect(program.outcomes[0]!.overallSuccess).toBe(true);
  expect(Object.keys(await stored())).toHaveLength(names.length);
});

/** The program as it would start after the power went now. */
async function restart(endpoint?: string): Promise<void> {
  const userDataFolder = join(program.folder, 'after-the-cut');
  cpSync(program.userDataFolder, userDataFolder, { recursive: true, preserveTimestamps: true });
  await program.uploads.suspend();
  const { folder } = program;
  program = new TestUploads({ credentials: aws.credentials, endpoint, userDataFolder, folder });
}

it('goes on with a folder after a power cut, with the missing files and parts only', async () => {
  await put('album/3', 'old');
  program.presses.push(replace);
  const large = 'x'.repeat(16 * MiB);
  const largeFile = program.write('large', large);
  const letGo = Promise.withResolvers<void>();
  aws.fault('UploadPart', { after: 2, delay: letGo.promise });
  const held = aws.fault({ operation: 'PutObject', key: /[3-7]$/ }, { delay: letGo.promise });
  await startFolder(largeFile);
  await expect.poll(() => aws.requests({ operation: 'UploadPart', status: 200 }).length).toBe(2);
  await expect.poll(async () => Object.keys(await stored()).length).toBe(3);
  const restarted = restart();
  letGo.resolve();
  await restarted;
  held();
  aws.reset();

  // The window asks as well.
  await Promise.all([program.uploads.resume(), program.api.resumePendingUploads()]);
  await expect.poll(() => program.outcomes.length, { timeout: 30_000 }).toBe(1);
  expect(program.outcomes[0]).toMatchObject({ overallSuccess: true });
  expect(program.asked).toEqual([]);
  const objects = await stored();
  expect(objects).toEqual({
    ...Object.fromEntries(names.map((name) => [`album/${name}`, name])),
    large: large.length,
  });
  expect(aws.requests('CreateMultipartUpload')).toEqual([]);
  expect(aws.requests('UploadPart').length).toBeLessThan(4);
  expect(aws.requests({ operation: 'PutObject', key: /[12]$/ })).toEqual([]);
  const { Uploads } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket: bucketName }));
  expect(Uploads ?? []).toEqual([]);
  expect(readdirSync(join(program.userDataFolder, 'upload-sessions'))).toEqual([]);
});

it('tells its own work from that of others after a power cut, also on servers without conditions', async () => {
  const { endpoint, credentials } = aws;
  await program[Symbol.asyncDispose]();
  program = new TestUploads({ credentials, endpoint });
  const letGo = holdBack();
  await startFolder();
  await started();
  const restarted = restart(endpoint);
  letGo();
  await restarted;
  await aws.erase();
  aws.reset();
  await aws.client().send(new CreateBucketCommand({ Bucket: bucketName }));
  const Metadata = { 'mirelo-source-sha256': hash('sha256', '1') };
  await put('album/1', '1', { Metadata });
  await put('album/2', 'x');

  await program.api.resumePendingUploads();
  await expect.poll(() => program.outcomes.length).toBe(1);
  expect(program.outcomes[0]!.results.filter(({ success }) => !success)).toMatchObject([
    { s3Key: 'album/2', preconditionFailed: true },
  ]);
  expect(
    aws
      .requests('PutObject')
      .map(({ key }) => key)
      .sort(),
  ).toEqual(names.slice(2).map((name) => `album/${name}`));
  expect(new Set(Object.values(conditions()))).toEqual(new Set([undefined]));
  expect(await stored()).toMatchObject({ 'album/1': '1', 'album/2': 'x', 'album/7': '7' });
});

it('settles single uploads after a restart: only what was interrupted goes on by itself', async () => {
  const large = 'x'.repeat(11 * MiB);
  const files = Object.fromEntries(
    ['interrupted', 'paused', 'gone'].map((name) => [name, program.write(name, large)] as const),
  );
  const letGo = Promise.withResolvers<void>();
  aws.fault({ operation: 'UploadPart', query: { partNumber: /[^1]/ } }, { delay: letGo.promise });
  const { api } = program;
  const ended = Object.entries(files).map(([s3Key, filePath]) =>
    api.retryFileUpload({ bucketName, s3Key, filePath }),
  );
  await expect.poll(() => aws.requests('CreateMultipartUpload').length).toBe(3);
  await expect.poll(() => aws.requests({ operation: 'UploadPart', status: 200 }).length).toBe(3);
  expect(await api.pauseUpload({ bucketName, s3Key: 'paused' })).toEqual({ success: true });
  const restarted = restart();
  letGo.resolve();
  await restarted;
  await Promise.all(ended);
  unlinkSync(files.gone!);
  aws.reset();

  program.isReadOnly = true;
  await program.api.resumePendingUploads();
  expect(program.journal.listTransfers().map(({ status }) => status)).toContain('active');
  program.isReadOnly = false;
  // Bob has nothing to do with them.
  program.signIn('bob');
  await program.api.resumePendingUploads();
  program.signIn('ada');
  await program.api.resumePendingUploads();
  const rows = async () =>
    Object.values(await program.resumeJournal.getUploadState()).map(({ s3Key, status }) => [s3Key, status]);
  await expect.poll(rows, { timeout: 30_000 }).toEqual([['paused', 'paused']]);
  expect(await stored()).toEqual({ interrupted: large.length });
  expect(aws.requests('CreateMultipartUpload')).toEqual([]);
  expect(aws.requests('AbortMultipartUpload').map(({ key }) => key)).toEqual(['gone']);

  await program.api.retryFileUpload({ bucketName, s3Key: 'paused', filePath: files.paused! });
  expect(Object.keys(await stored())).toEqual(['interrupted', 'paused']);
  expect(aws.requests('CreateMultipartUpload')).toEqual([]);
  const entries = program.journal
    .listTransfers()
    .map(({ key, status, resumable }) => [key, status, resumable]);
  expect(entries.sort()).toEqual([
    ['gone', 'interrupted', true],
    ['interrupted', 'completed', false],
    ['paused', 'completed', false],
  ]);
});

it('takes nothing more up once the program is about to end', async () => {
  const files = ['one', 'two'].map((name) => program.write(name, 'x'.repeat(6 * MiB)));
  const letGo = Promise.withResolvers<void>();
  aws.fault({ operation: 'UploadPart', query: { partNumber: '2' } }, { delay: letGo.promise });
  const ended = files.map((filePath) =>
    program.api.retryFileUpload({ bucketName, s3Key: basename(filePath), filePath }),
  );
  await expect.poll(() => aws.requests({ operation: 'UploadPart', status: 200 }).length).toBe(2);
  await restart();
  await Promise.all(ended);
  await program.api.resumePendingUploads();
  await expect.poll(() => program.uploads.hasActiveUploads()).toBe(true);
  await program.uploads.suspend();
  expect(program.uploads.hasActiveUploads()).toBe(false);
  letGo.resolve();
  const rows = Object.values(await program.resumeJournal.getUploadState());
  expect(rows.map(({ s3Key, status }) => [s3Key, status]).sort()).toEqual([
    ['one', 'uploading'],
    ['two', 'uploading'],
  ]);
  expect(await stored()).toEqual({});
  // A window that opens again asks for them.
  await program.api.resumePendingUploads();
  await expect.poll(stored, { timeout: 30_000 }).toEqual({ one: 6 * MiB, two: 6 * MiB });
});
