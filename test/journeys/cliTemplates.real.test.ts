/*
 * Runs the AWS CLI commands that the app offers as templates and checks their effect on a local
 * AWS. Nearly all work on an object or folder whose name is full of signs that a shell or the CLI
 * could misread, so missing quotes show up as a failure or a wrong key. The run helper fills in
 * the usual parameters, executes the command and expects success. Results are read back through
 * the SDK or from files in a temporary home folder.
 */
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  GetBucketVersioningCommand,
  ListBucketsCommand,
  ListObjectsV2Command,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { beforeEach, expect, it, vi } from 'vitest';
import type { CliParameters } from '../../packages/renderer/code-runner/commands/cliCommandTemplate.ts';
import { findCliTemplate } from '../../packages/renderer/code-runner/commands/cliCommandTemplates.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { BatchJobs } from '../support/batchJobs.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';
import { TestCodeRunner } from '../support/testCodeRunner.ts';

const batch = new BatchJobs();
const aws = await startAwsForTests({
  answers: batch.answers,
  bucket: { Bucket: 'photos' },
});

/** It would end a quoted word, start another command, or be taken for an option, a variable or a pattern. */
const oddName = `--debug it's "a" \\ \${x} $(id) ; * 😀\naws s3 rb s3://photos --force`;
let home: string;
beforeEach(async () => {
  const { HOME } = process.env;
  home = temporaryFolder();
  // Commands that write to the home folder, by "~" or by a relative path, then end up in a
  // temporary one.
  vi.stubEnv('HOME', home);
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket: 'backup' }));
  await client.send(new PutObjectCommand({ Bucket: 'photos', Key: oddName, Body: 'hello' }));
  // Vitest runs a function that beforeEach returns after the test, so the real home is put back
  // each time.
  return () => void vi.stubEnv('HOME', HOME);
});

/**
 * S3 leaves Contents out for an empty bucket, which becomes an empty list here.
 */
const keysOf = async (Bucket: string) =>
  (await aws.client().send(new ListObjectsV2Command({ Bucket }))).Contents?.map(({ Key }) => Key) ?? [];

/** Runs a template's command, which is to succeed, and answers what it has printed. */
async function run(operation: string, more: CliParameters = {}): Promise<string> {
  using user = new TestCodeRunner(aws);
  // What the caller passes comes last and wins, so { bucketName: 'fresh' } replaces photos and
  // keeps the odd key.
  const given = { bucketName: 'photos', s3Key: oddName, region: 'us-east-1', ...more };
  const reply = await user.run(findCliTemplate(operation)!.template(given));
  expect(reply.error, operation).toBeUndefined();
  return reply.output ?? '';
}

it('lists, copies, reads and deletes objects with the oddest names', async () => {
  expect(await run('listBuckets')).toMatch(/ backup\n.* photos\n/);
  // The listing shows the size and the part of the key after its last slash. "hello" has 5 bytes,
  // and the odd name ends in "photos --force".
  expect(await run('listObjects', { prefix: oddName })).toContain(' 5 photos --force');
  await run('downloadFile', { localFile: "~/pictures/--debug it's.txt" });
  expect(readFileSync(join(home, 'pictures', "--debug it's.txt"), 'utf8')).toBe('hello');
  // The relative path finds the file that was just downloaded, so this upload depends on the step
  // before.
  await run('uploadFile', { localFile: "pictures/--debug it's.txt", s3Key: `${oddName}2` });
  await run('copyObject', { sourceBucket: 'photos', sourceKey: oddName, destBucket: 'backup', destKey: 'a' });
  await run('crossBucketCopy', { sourceBucket: 'photos', sourceKey: oddName, destBucket: 'backup' });
  // The copy between buckets names no key for the target and must keep the odd one. It sorts
  // before "a" because it begins with a dash.
  expect(await keysOf('backup')).toEqual([oddName, 'a']);
  expect(JSON.parse(await run('headObject'))).toMatchObject({ ContentLength: 5 });
  const versions = await run('listObjectVersions', { prefix: oddName });
  expect(JSON.parse(versions).Versions).toMatchObject([{ Key: oddName }, { Key: `${oddName}2` }]);
  await run('deleteObject', { s3Key: `${oddName}2` });
  // The name with the 2 at its end is gone, and the one it begins with must have survived.
  expect(await keysOf('photos')).toEqual([oddName]);
});

it('makes links that work in a browser', async () => {
  const [link = ''] = (await run('presignUrl')).split('\n');
  expect(await (await fetch(link)).text()).toBe('hello');
  await aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key: "it's", Body: 'hello' }));
  // The keys are separated by a comma and a space. Signing does not ask whether an object exists,
  // so "missing" gets a link too, which then answers 404.
  const links = (await run('presignBulk', { keys: "it's, missing" })).match(/^http.*$/gm) ?? [];
  expect(await Promise.all(links.map(async (each) => (await fetch(each)).status))).toEqual([200, 404]);
});

it('syncs folders with the oddest names', async () => {
  // A slash cannot be part of a file name, so the folder takes the odd name without it.
  const localPath = oddName.replaceAll('/', '');
  mkdirSync(join(home, localPath));
  writeFileSync(join(home, localPath, 'new'), 'new');
  writeFileSync(join(home, localPath, '*'), 'not this');
  const folder = { localPath, localDir: localPath, prefix: "it's", bucketName: 'backup' };
  expect(await run('syncDryRun', folder)).toContain('(dryrun) upload');
  // The brackets make the star stand for itself. A bare one would exclude all files, "new"
  // included.
  await run('syncUpload', { ...folder, exclude: '[*]' });
  expect(await keysOf('backup')).toEqual(["it's/new"]);
  await run('syncDownload', { ...folder, localPath: "down it's" });
  expect(existsSync(join(home, "down it's", 'new'))).toBe(true);
  await run('syncDirectory', folder);
  // Without the exclusion the file "*" goes up as well, and sorts before "new".
  expect(await keysOf('backup')).toEqual(["it's/*", "it's/new"]);
});

it('makes, sets up and deletes buckets', async () => {
  await run('createBucket', { bucketName: 'fresh' });
  await run('setBucketVersioning', { bucketName: 'fresh', status: 'Enabled' });
  expect(await aws.client().send(new GetBucketVersioningCommand({ Bucket: 'fresh' }))).toMatchObject({
    Status: 'Enabled',
  });
  // Without a name of its own this applies to photos, so the bucket "fresh" stays as it is until
  // it is deleted.
  await run('putLifecycleConfiguration');
  expect(await run('getLifecycleConfiguration')).toContain('MoveToIA');
  await run('getBucketLocation');
  await run('getNotificationConfiguration');
  await run('deleteBucket', { bucketName: 'fresh' });
  const { Buckets } = await aws.client().send(new ListBucketsCommand());
  expect(Buckets?.map(({ Name }) => Name)).toEqual(['backup', 'photos']);

  // It fails where there is none.
  using user = new TestCodeRunner(aws);
  const replication = await user.run(findCliTemplate('getReplication')!.template({ bucketName: 'photos' }));
  expect(replication.error).toContain('ReplicationConfigurationNotFoundError');
});

it('asks the services around S3', async () => {
  await run('getBucketMetrics');
  await run('listLambdaFunctions');
  const accountId = '123456789012';
  await run('createBatchJob', { accountId, manifestKey: oddName });
  // The empty default keeps the line from throwing when no job was made.
  const [{ id: jobId } = { id: '' }] = batch.jobs;
  expect(await run('listBatchJobs', { accountId })).toContain(jobId);
  // The apostrophe in the reason would end a word in single quotes, and must come back whole from
  // the description.
  await run('updateBatchJobStatus', { accountId, jobId, status: 'Cancelled', reason: "it's late" });
  expect(await run('describeBatchJob', { accountId, jobId })).toContain("it's late");

  await aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key: "it's.csv", Body: 'id\n1\n' }));
  await run('s3Select', { key: "it's.csv" });
  // The first line of the CSV gives the names, so the row "1" becomes {"id":"1"}.
  expect(readFileSync(join(home, 'output.json'), 'utf8')).toBe('{"id":"1"}\n');
});
