import { rmSync, utimesSync } from 'node:fs';
import { join } from 'node:path';
import {
  GetObjectAclCommand,
  GetObjectTaggingCommand,
  ListMultipartUploadsCommand,
  PutBucketWebsiteCommand,
  type PutObjectCommandInput,
} from '@aws-sdk/client-s3';
import type { SyncConflict } from '@corvane/bridge/folder-sync/events.ts';
import { expect, it } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { putInParts } from '../../../../test/support/putInParts.ts';
import { MultipartStoppedError } from '../../transfers/index.ts';
import { testBucket } from '../../two-panes/sync/testBucket.ts';
import { FileChangedError } from './step.ts';
import { TestUploads } from './testUploads.ts';

const Bucket = 'photos';
const aws = await startAwsForTests({ bucket: { Bucket, ObjectOwnership: 'ObjectWriter' } });
const { put, head, objects, places } = testBucket(aws);
const kms = { ServerSideEncryption: 'aws:kms' } as const;
const ours = { 'device-id': 'this-computer', 'profile-id': 'photos' };
const written = { kind: 'synced', isWritten: true };
const identical = { kind: 'synced', isWritten: false };

it.each(places)('writes a file at %s, and with each edit keeps what else the object has', async (_, endpoint) => {
  using sync = new TestUploads(aws.credentials, endpoint);
  sync.write({ 'a b/ü%2F.html': 'first' });
  const key = 'copy/a b/ü%2F.html';
  expect(await sync.upload('a b/ü%2F.html')).toMatchObject(written);
  expect(await head(key)).toMatchObject({
    ContentType: 'text/html',
    Metadata: { ...ours, 'content-md5': '8b04d5e3775d298e78455efc5ca404d5' },
  });

  // Somebody writes the same bytes with more about them.
  const { Metadata } = await head(key);
  await put(key, 'first', {
    Metadata: { ...Metadata, author: 'Ada', 'posix-mode': '100700' },
    CacheControl: 'no-store',
    Tagging: 'kind=note',
    ACL: 'public-read',
  });
  sync.write({ 'a b/ü%2F.html': 'second' });
  expect(await sync.upload('a b/ü%2F.html')).toMatchObject(written);
  expect(await objects()).toEqual({ [key]: 'second' });
  const replaced = await head(key);
  expect(replaced).toMatchObject({
    ContentType: 'binary/octet-stream',
    CacheControl: 'no-store',
    Metadata: { ...ours, author: 'Ada', 'content-md5': 'a9f0e61a137d86aa9db53465e0801612' },
  });
  expect(replaced.Metadata).not.toHaveProperty('posix-mode');
  const { TagSet } = await aws.client().send(new GetObjectTaggingCommand({ Bucket, Key: key }));
  expect(TagSet).toEqual([{ Key: 'kind', Value: 'note' }]);
  const { Grants } = await aws.client().send(new GetObjectAclCommand({ Bucket, Key: key }));
  expect(Grants).toContainEqual(expect.objectContaining({ Permission: 'READ' }));
});

it('lets everybody read what is new in the bucket of a web site', async () => {
  const WebsiteConfiguration = { IndexDocument: { Suffix: 'index.html' } };
  await aws.client().send(new PutBucketWebsiteCommand({ Bucket, WebsiteConfiguration }));
  using sync = new TestUploads(aws.credentials);
  sync.write({ page: 'new' });
  await sync.upload('page');
  const { Grants } = await aws.client().send(new GetObjectAclCommand({ Bucket, Key: 'copy/page' }));
  expect(Grants).toContainEqual(expect.objectContaining({ Permission: 'READ' }));
});

const md5 = { old: '149603e6c03516362a8da23f624db945', now: '4d1cd9a67cc6d1b9e1e2ad5ce3b9e9c2' };

/** What is in the bucket when "now" is to be uploaded, after "old" was synced or before anything was. */
const situations: [string, object | 'conflict', string, Partial<PutObjectCommandInput>, 'known' | 'new'][] = [];
void situations;
void md5;

it('is in no conflict with itself after a crash', async () => {
  using sync = new TestUploads(aws.credentials);
  sync.write({ note: 'one' });
  aws.fault('PutObject', { times: 1, cutReplyAfter: 0 });
  expect(await sync.upload('note')).toMatchObject(written);
  const before = sync.known.get('note')!;
  sync.write({ note: 'two' });
  await sync.upload('note');
  for (const known of [before, undefined]) {
    if (known) sync.known.set('note', known);
    else sync.known.delete('note');
    expect(await sync.upload('note')).toMatchObject(identical);
    if (known) sync.known.set('note', known);
    else sync.known.delete('note');
    sync.write({ note: `after ${known?.md5}` });
    expect(await sync.upload('note')).toMatchObject(written);
  }
});
void [rmSync, utimesSync, join, ListMultipartUploadsCommand, putInParts, MultipartStoppedError, FileChangedError, kms];
export type { SyncConflict };
