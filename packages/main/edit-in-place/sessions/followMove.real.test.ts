/*
 * Opens objects in edit sessions against a test server, moves them, and checks under which key the
 * next text arrives. The first test has `renameObject` report the move. The others use
 * `moveFirst`, which moves and reports by hand, so that a save or a foreign change can come before
 * the report.
 */
import { writeFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { renameObject } from '../../s3/copying/renameObject.ts';
import type { MovedObject } from '../../s3/places/movedObject.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestEdits } from './testEdits.ts';

const bucketName = 'photos';
const aws = await startAwsForTests({ bucket: { Bucket: bucketName } });
const { head, objects, places, put, remove } = testBucket(aws);
const patience = { timeout: 15_000 };

/** Brings the first text of an object to its new place, whatever has become of it since, as a server without conditions does. */
async function moveFirst(edits: TestEdits, endpoint = 'aws') {
  // Read at once, as `first.md` is removed before the move is made. Equal texts have equal ETags
  // here, so this one also stands for `list.md` as it was first put, even after a later save.
  const { ETag } = await head('first.md');
  return async () => {
    await put('new/list.md', 'first');
    await remove('list.md');
    const { ETag: eTag } = await head('new/list.md');
    edits.work.tellMoved({
      endpoint,
      from: { bucketName, key: 'list.md', eTag: ETag },
      to: { bucketName, key: 'new/list.md', eTag },
    });
  };
}

test.each(places)('the saves of an open object at %s follow it to its new name', async (_place, endpoint) => {
  using edits = new TestEdits(aws.credentials, endpoint);
  await put('list.md', 'first');
  const { localPath } = await edits.open('list.md');
  const request = { bucketName, sourceKey: 'list.md', destinationKey: 'new/list.md' };
  // `renameObject` tells only the two ends of the move. The endpoint is added here, with "aws" for
  // a place that has none of its own.
  const onMoved = (move: Pick<MovedObject, 'from' | 'to'>) =>
    edits.work.tellMoved({ endpoint: endpoint ?? 'aws', ...move });
  expect(await renameObject(edits.clients, request, { onMoved })).toMatchObject({ success: true });
  writeFileSync(localPath, 'second');
  await expect.poll(() => edits.told, patience).toEqual(['started', 'moved', 'uploading', 'uploaded']);
  expect(await objects()).toEqual({ 'new/list.md': 'second' });
});

test('a save that came too late to move along is sent again to the new place', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('first.md', 'first');
  const move = await moveFirst(edits);
  await remove('first.md');
  await put('list.md', 'first');
  const { localPath } = await edits.open('list.md');
  writeFileSync(localPath, 'second');
  await expect.poll(objects, patience).toEqual({ 'list.md': 'second' });
  // The text reaches the bucket before the session has noted the upload. Only once it is watching
  // again does its record hold "second" as current and the ETag of "first" as replaced, which is
  // how `followMove` recognises an overtaken save and marks it as pending.
  await expect.poll(async () => (await edits.now()).status, patience).toBe('watching');
  await move();
  await expect.poll(objects, patience).toEqual({ 'new/list.md': 'second' });
});

test('a save that found nothing at the old place any more asks nobody once the new one is known', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('first.md', 'first');
  const move = await moveFirst(edits);
  await remove('first.md');
  await put('list.md', 'first');
  const { localPath } = await edits.open('list.md');
  // With the object gone, the save ends in a conflict without a remote ETag. `followMove` drops
  // exactly such a conflict, so the waiting text goes out without a question.
  await remove('list.md');
  writeFileSync(localPath, 'second');
  await expect.poll(async () => (await edits.now()).status, patience).toBe('conflict');
  await move();
  await expect.poll(objects, patience).toEqual({ 'new/list.md': 'second' });
  await expect.poll(() => edits.now(), patience).toMatchObject({ status: 'watching', pendingChange: false });
});

test('what somebody else had changed before the move is not overwritten at the new place', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('list.md', 'mine');
  const { localPath } = await edits.open('list.md');
  // The session knows the ETag of "mine", but the move carries that of "first". `followMove` then
  // changes the key and keeps the old ETag, so the next save meets an object it does not know and
  // stops.
  await put('first.md', 'first');
  const move = await moveFirst(edits);
  await remove('first.md');
  await move();
  writeFileSync(localPath, 'edited');
  await expect.poll(async () => (await edits.now()).status, patience).toBe('conflict');
  expect(await objects()).toEqual({ 'new/list.md': 'first' });
});
