import { expect, test } from 'vitest';
import { compareSchemas } from './compareSchemas.ts';
import { describeTableBucketsError, listAllTableBuckets } from './tableBuckets.ts';

const bucket = (name: string, type?: string) => ({ arn: `arn:${name}`, name, type });
/**
 * Calls of one reader share its list and take from the front, so a reader is used up after as many
 * calls as it has pages.
 */
const pages =
  (...all: { buckets: ReturnType<typeof bucket>[]; nextToken?: string }[]) =>
  async () => ({ success: true as const, ...all.shift()! });

test('lists each table bucket of all pages once, and ends where the pages lead round', async () => {
  const both = pages(
    { buckets: [bucket('a'), bucket('b'), { arn: '', name: 'none', type: undefined }], nextToken: '1' },
    { buckets: [bucket('a', 'aws')] },
  );
  // The second page replaces 'a' with its typed entry, yet 'a' stays first, as a Map keeps the
  // place of a key that is set again. The entry with an empty ARN is left out.
  expect(await listAllTableBuckets(both, 'eu-west-1')).toEqual([bucket('a', 'aws'), bucket('b')]);
  const round = pages({ buckets: [], nextToken: '1' }, { buckets: [], nextToken: '1' });
  await expect(listAllTableBuckets(round, 'eu-west-1')).rejects.toThrow('repeated continuation token');
  const long = pages({ buckets: [], nextToken: '1' });
  await expect(listAllTableBuckets(long, 'eu-west-1', 1)).rejects.toThrow('exceeded 1 pages');
  // The reader has no page left by now, which does not matter: a blank Region is refused before
  // the first read.
  await expect(listAllTableBuckets(long, ' ')).rejects.toThrow('Region is required');
});

test('tells who may not list them from what has failed', () => {
  expect(describeTableBucketsError('User X is NOT authorized to do this').kind).toBe('denied');
  expect(describeTableBucketsError(' Slow down ')).toEqual({ kind: 'error', text: 'Slow down' });
  expect(describeTableBucketsError().text).toBe('Could not load table buckets');
});

test('finds where the catalog and the objects differ', () => {
  const catalog = [{ name: 'ID', type: 'BIGINT' }, { name: 'gone' }, { name: 'price', type: 'double' }];
  const sampled = [
    { name: 'id', type: 'bigint' },
    { name: 'price', type: 'string' },
    { name: 'New', type: 'date' },
    { type: 'string' },
  ];
  // 'ID' with BIGINT equals 'id' with bigint, so case counts neither in names nor in types, and
  // 'New' is reported as 'new'. The sampled column without a name is passed over.
  expect(compareSchemas(catalog, sampled)).toEqual({
    added: ['new'],
    missing: ['gone'],
    changed: [{ name: 'price', catalogType: 'double', sampledType: 'string' }],
  });
});
