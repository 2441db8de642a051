/*
 * Fills a view with keys and checks the names, their order and the counts that it shows.
 */
import { expect, test } from 'vitest';
import { FolderView } from './folderView.ts';
import type { SnapshotEntry } from './versionSnapshot.ts';

const version = { versionId: '1', isDeleteMarker: false, lastModified: 0 };

const view = async (prefix: string, keys: string[], delimiter = '/') => {
  const folder = new FolderView(prefix, delimiter);
  for (const key of keys) folder.add(key, version as SnapshotEntry);
  const { folders, objects, ...counts } = await folder.show();
  const names = [...folders, ...objects].map(({ key, displayName }) => {
    // Only names are returned for comparison, so the full key of each row is checked here.
    expect(key).toBe(prefix + displayName);
    return displayName;
  });
  return { names, ...counts };
};

test.each([
  ['photos/', '/', ['2026/', 'Ähre', 'zebra']],
  // As S3 lists it.
  ['photos', '/', ['/', '2/']],
  ['photos/', '-', ['2026/a', '2026/b', 'Ähre', 'zebra']],
])('one level of a bucket, by name: %s %s', async (prefix, delimiter, names) => {
  // With the prefix "photos", the rest of "photos2/x" is cut after its slash to "2/". No key
  // contains "-", so with that delimiter all become objects.
  const keys = ['photos/', 'photos/2026/a', 'photos/2026/b', 'photos/zebra', 'photos/Ähre', 'photos2/x', 'q'];
  expect(await view(prefix, keys, delimiter)).toMatchObject({ names });
});

test('of very many entries the first are told, folders before objects', async () => {
  const many = Array.from({ length: 1500 }, (_, index) => String(index).padStart(4, '0'));
  const { names, ...counts } = await view('', [...many, ...many.map((name) => `${name}/x`)]);
  // The counts cover everything, while the rows stop at 2000: 1500 folders leave room for 500
  // objects.
  expect(counts).toEqual({ folderCount: 1500, objectCount: 1500 });
  expect(names).toEqual([...many.map((name) => `${name}/`), ...many.slice(0, 500)]);
});
