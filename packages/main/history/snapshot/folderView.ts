import type { HistoryScan, PastFolderView, PastObject } from '@corvane/bridge/history/timeTravel.ts';
import { firstInOrder } from '../../firstInOrder.ts';
import { inPortions } from '../../inPortions.ts';
import type { SnapshotEntry, VersionSnapshot } from './versionSnapshot.ts';

/** How many folders and objects the window gets: more would slow it down. */
const mostRows = 2000;

/** One level of a bucket at a moment. A folder was there when anything in it was. */
export async function buildFolderView(
  keys: VersionSnapshot['keys'],
  prefix: string,
  delimiter: string,
): Promise<Omit<PastFolderView, keyof HistoryScan>> {
  const folders = new Set<string>();
  const objects: string[] = [];
  await inPortions(keys, ([key, { past }]) => {
    // The folder's own marker is no part of what is in it.
    if (!past || past.isDeleteMarker || !key.startsWith(prefix) || key === prefix) return;
    const cut = key.indexOf(delimiter, prefix.length);
    if (cut < 0) objects.push(key.slice(prefix.length));
    else folders.add(key.slice(prefix.length, cut + delimiter.length));
  });
  const { compare } = new Intl.Collator();
  const shownFolders = await firstInOrder(folders, mostRows, compare);
  const shownObjects = await firstInOrder(objects, mostRows - shownFolders.length, compare);
  return {
    folders: shownFolders.map((displayName) => ({ key: prefix + displayName, displayName })),
    folderCount: folders.size,
    objects: shownObjects.map((displayName) => {
      const key = prefix + displayName;
      return { key, displayName, ...describe(keys.get(key)!.past!) };
    }),
    objectCount: objects.length,
  };
}

function describe({ versionId, size, storageClass, lastModified }: SnapshotEntry) {
  const time = lastModified ? new Date(lastModified).toISOString() : undefined;
  return { versionId, size, storageClass, lastModified: time } satisfies Partial<PastObject>;
}
