/*
 * Checks how cached object listings are corrected in place after a change, against a real
 * QueryClient and without any requests. Each test fills the cache with a long list of several
 * pages and a single page, changes something, then compares both the data and whether a listing
 * was marked stale. A long list should be patched and left fresh where the outcome is certain.
 */
import { QueryClient } from '@tanstack/react-query';
import { expect, test } from 'vitest';
import {
  followMetadata,
  patchCachedObjectListings,
  showNewFolder,
  showNewKey,
  showRemoved,
} from './cachedListings.ts';

/**
 * The default time is 5.25 seconds, with a fraction on purpose: metadata tells only whole seconds.
 */
const file = (key: string, lastModified: Date | number = new Date(5_250)) => ({
  key,
  isFolder: false,
  size: 1,
  lastModified,
});
const folder = (key: string) => ({ key, isFolder: true, size: 0 });
const page = (...objects: object[]) => ({ objects, isTruncated: false });

/**
 * The long list holds pages and pageParams, the other two a bare page. The second entry of each
 * key is the bucket, the third the prefix.
 */
const growing = ['bucketObjects', 'photos', '', 'eu-west-1', '@continuous', 1_000];
const indexed = ['bucketObjects', 'photos', 'a/', 'eu-west-1', null, 100];
const other = ['bucketObjects', 'backups', '', 'eu-west-1', null, 100];

function cacheWith(listings: [readonly unknown[], object][]) {
  const client = new QueryClient();
  // A fixed, old time makes it visible if a patch renews the age of a listing.
  for (const [key, data] of listings) client.setQueryData(key, data, { updatedAt: 1_000 });
  const read = (key: readonly unknown[]) => client.getQueryData(key);
  return { client, read };
}

test('corrects an object wherever it is listed, and leaves the listings as old as they were', () => {
  const first = page(folder('a/'), file('b'));
  const { client, read } = cacheWith([
    [growing, { pages: [first, page(file('c'), file('d'))], pageParams: [null, '1'] }],
    [indexed, page(file('c', 5_250))],
    [other, page(file('c'))],
  ]);
  const before = read(growing);
  // The object's own time has no milliseconds.
  patchCachedObjectListings(client, 'photos', 'c', { size: 1, lastModified: '1970-01-01T00:00:05.000Z' });
  // Same size and same whole second, 5.25 against 5, so nothing is written and even the object's
  // identity is kept.
  expect(read(growing)).toBe(before);

  // From here until stop, metadata written to the cache corrects the listings by itself.
  const stop = followMetadata(client);
  const metadata = { contentLength: 9, lastModified: '1970-01-01T00:00:07.000Z', userMetadata: {} };
  client.setQueryData(['objectMetadata', 'photos', 'c', 'eu-west-1'], { success: true, metadata });
  stop();
  const patched = { ...file('c'), size: 9, lastModified: new Date(7_000) };
  expect(read(growing)).toEqual({ pages: [first, page(patched, file('d'))], pageParams: [null, '1'] });
  expect(read(growing)).toHaveProperty('pages.0', first);
  // The time keeps the form it had in each listing: a number here, a Date in the long list.
  expect(read(indexed)).toEqual(page({ ...patched, lastModified: 7_000 }));
  expect(read(other)).toEqual(page(file('c')));
  expect(client.getQueryState(growing)).toMatchObject({ dataUpdatedAt: 1_000, isInvalidated: false });
});

test('shows at once what was deleted or has a new key, and reads only short lists again', async () => {
  const { client, read } = cacheWith([
    [growing, { pages: [page(folder('a/'), file('b')), page(file('c'))], pageParams: [null, '1'] }],
    [indexed, page(file('a/x'))],
  ]);
  await showRemoved(client, 'photos', (key) => key.startsWith('a/'));
  // With true the old key is known to be gone, so d simply takes the place of c and the long list
  // needs no new read.
  await showNewKey(client, { bucketName: 'photos', sourceKey: 'c', destinationKey: 'd' }, true);
  expect(read(growing)).toEqual({ pages: [page(file('b')), page(file('d'))], pageParams: [null, '1'] });
  expect(read(indexed)).toEqual(page());
  expect(client.getQueryState(growing)?.isInvalidated).toBe(false);
  expect(client.getQueryState(indexed)?.isInvalidated).toBe(true);

  // The old name may be there still.
  await showNewKey(client, { bucketName: 'photos', sourceKey: 'd', destinationKey: 'e' }, false);
  expect(read(growing)).toHaveProperty('pages.1', page(file('e')));
  // Whether d is still there is unknown, so this time the long list is marked stale as well.
  expect(client.getQueryState(growing)?.isInvalidated).toBe(true);
});

test('puts a new folder into a long list where S3 will list it, once that far is loaded', async () => {
  const isTruncated = true;
  const first = { ...page(folder('c/'), file('b')), isTruncated };
  const second = { ...page(folder('g/'), file('f')), isTruncated };
  const { client, read } = cacheWith([
    [growing, { pages: [first, second], pageParams: [null, '1'] }],
    [indexed, page(file('a/x'))],
  ]);
  // The second e/ must not add a duplicate. z/ sorts after g/, the last key loaded of a truncated
  // list, so it has to wait for its page. a/new/ lies deeper than the long list's prefix and
  // concerns only the listing of a/.
  for (const key of ['e/', 'e/', 'z/', 'a/new/']) await showNewFolder(client, 'photos', key);
  // e/ sorts after c/, where the first page ends, and before f, so it belongs on the second page,
  // ahead of g/ among the folders.
  const withFolder = { ...page(folder('e/'), folder('g/'), file('f')), isTruncated };
  expect(read(growing)).toEqual({ pages: [first, withFolder], pageParams: [null, '1'] });
  expect(client.getQueryState(growing)?.isInvalidated).toBe(false);
  expect(client.getQueryState(indexed)?.isInvalidated).toBe(true);
});
