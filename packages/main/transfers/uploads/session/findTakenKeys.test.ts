/*
 * Runs findTakenKeys against a local bench server and checks both the keys it finds and how many
 * listing requests that costs. The tests share one server, which is reset before each of them.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { type BenchServer, startBenchServer } from '../../../../../test/bench/s3Server.ts';
import { findTakenKeys } from './findTakenKeys.ts';

let server: BenchServer;
beforeAll(async () => {
  const photos = {
    'in/a': '1',
    'in/b/c': '1',
    'in/d/e/f': '1',
    'in/album/': 2500,
    'in/album/~': 'the last of them',
    'in/archive/': 1_000_000,
  };
  server = await startBenchServer({ buckets: { photos } });
});
beforeEach(() => server.reset());
afterAll(() => server.stop());

const many = (count: number) => Array.from({ length: count }, (_, index) => `in/album/new-${index}`);

// The counts follow from one page per ten wanted keys in a folder, and none for a single key. Two
// keys in in/archive/ allow one page, then each is looked for alone: three requests. The 2000 keys
// allow 200 pages, but the listing of in/album/ ends after three.
it.each<[what: string, keys: string[], taken: string[], requests: number]>([
  ['one file', ['in/a'], ['in/a'], 1],
  ['one that only begins like another', ['in/b'], [], 1],
  ['files beside folders with much in them', ['in/a', 'in/b', 'in/new'], ['in/a'], 1],
  ['files below folders', ['in/b/c', 'in/d/e/f', 'in/d/e/g'], ['in/b/c', 'in/d/e/f'], 2],
  ['a folder', many(2000), [], 3],
  ['a few files of a huge folder', ['in/archive/x', 'in/archive/y'], [], 3],
])('looks for %s', async (_, keys, taken, requests) => {
  const client = server.client({ endpoint: server.endpoint });
  const found = await findTakenKeys(client, { bucketName: 'photos', s3BasePrefix: 'in/' }, keys);
  // Single looks run side by side and may finish in any order, hence the sorting.
  expect([...found.keys()].sort()).toEqual(taken);
  expect(server.requests('ListObjectsV2')).toHaveLength(requests);
});

it('does not take the first page for all where a server does not tell how to go on', async () => {
  const client = server.client({ endpoint: server.endpoint });
  client.middlewareStack.add(
    (next) => async (args) => {
      const result = await next(args);
      Object.assign(result.output, { NextContinuationToken: undefined });
      return result;
    },
    { step: 'initialize' },
  );
  // Two keys are needed for a page to be listed at all. The second sorts behind the first page, so
  // only a single look finds it.
  const keys = ['in/album/new', 'in/album/~'];
  const found = await findTakenKeys(client, { bucketName: 'photos', s3BasePrefix: 'in/' }, keys);
  expect([...found.keys()]).toEqual(['in/album/~']);
});
