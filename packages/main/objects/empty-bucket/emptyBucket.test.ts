import { emptyBucketRequests } from '@corvane/bridge/objects/emptyBucket.ts';
import { expect, test } from 'vitest';
import { type BenchServerOptions, startBenchServer } from '../../../../test/bench/s3Server.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestBuckets } from '../testBuckets.ts';

const bucketName = 'photos';
const filled = (count: number) =>
  Object.fromEntries(Array.from({ length: count }, (_, index) => [`${index}.txt`, 'text']));

/** A server of the user's own with this bucket, and somebody who is signed in there. */
async function start(content: Record<string, string | number>, options?: BenchServerOptions) {
  const server = await startBenchServer({ buckets: { [bucketName]: content }, ...options });
  const session = new TestBuckets(server.credentials, server.endpoint);
  return {
    server,
    session,
    async [Symbol.asyncDispose]() {
      session[Symbol.dispose]();
      await server.stop();
    },
  };
}

test.each([
  ['lists versions', []],
  ['knows none', ['ListObjectVersions']],
])('a server that %s gets an ordinary bucket emptied, and tells after each batch', async (_, lacking) => {
  await using running = await start(filled(2500), { lacking });
  const { api, events } = running.session;
  expect(await api.emptyBucket({ bucketName, abortMultipartUploads: true })).toEqual({
    success: true,
    deleted: 2500,
    abortedUploads: 0,
    failedUploads: 0,
  });
  const told = new Set(events.map(([, counts]) => (counts as { deleted: number }).deleted));
  expect([...told].filter(Boolean)).toEqual([1000, 2000, 2500]);
  expect(running.server.requests('DeleteObjects')).toHaveLength(3);
  expect(await api.deleteBucket({ bucketName })).toEqual({ success: true });
});

test('of thousands of refusals all are counted, a hundred are named, and none is tried again', async () => {
  await using running = await start({ 'fixed/': 2500, mine: 'text' });
  expect(await running.session.api.emptyBucket({ bucketName })).toMatchObject({
    success: false,
    code: 'AccessDenied',
    error:
      '1 object(s) were deleted but 2,500 could not be; the bucket is not empty. First error: fixed/file-0000000.txt (AccessDenied): This folder cannot be changed. Objects under Object Lock retention or legal hold cannot be removed until the lock expires or is released.',
    deleted: 1,
    failed: 2500,
    errors: { length: 100 },
  });
  expect(running.server.requests('DeleteObjects')).toHaveLength(3);
});

test('a sign-out ends the run behind its batch with what is gone, and the next run finishes the rest', async () => {
  await using running = await start(filled(10_000), { delay: 50 });
  const { server, session } = running;
  const emptied = session.api.emptyBucket({ bucketName });
  await expect.poll(() => server.requests('DeleteObjects').length).toBeGreaterThan(1);
  expect(session.work.describeWork()).toMatchObject([{ phrase: 'deletions' }]);
  session.barrier.begin();
  const reply = await emptied;
  const deleted = server.requests('DeleteObjects').length * 1000;
  expect(reply).toEqual({
    success: false,
    code: 'AbortError',
    error: 'Stopped because you signed out.',
    deleted,
    abortedUploads: 0,
  });
  session.barrier.end();
  server.delay = 0;
  expect(await session.api.emptyBucket({ bucketName })).toEqual({ success: true, deleted: 10_000 - deleted });
});

test('a run ends with the page that shows it', async () => {
  await using running = await start(filled(5000), { delay: 50 });
  const { server, session } = running;
  const frame = { parent: null, detached: false };
  const page = clientOf(session.registry, emptyBucketRequests, undefined, frame);
  const emptied = page.emptyBucket({ bucketName });
  await expect.poll(() => server.requests('DeleteObjects').length).toBe(1);
  frame.detached = true;
  expect(await emptied).toMatchObject({ success: false, code: 'WindowReloaded', deleted: 1000 });
  expect(server.requests('DeleteObjects')).toHaveLength(1);
});

test('a late batch is not counted to a bucket of the same name elsewhere', async () => {
  await using running = await start(filled(2500), { delay: 50 });
  await using other = await start({});
  const { server, session } = running;
  const emptied = session.api.emptyBucket({ bucketName });
  await expect.poll(() => server.requests('DeleteObjects').length).toBe(1);
  session.signIn(other.server.credentials, other.server.endpoint);
  expect(await emptied).toMatchObject({ success: false, code: 'ConnectionChanged', deleted: 1000 });
  expect(session.events).toEqual([]);
  expect(other.server.requests()).toEqual([]);
});
