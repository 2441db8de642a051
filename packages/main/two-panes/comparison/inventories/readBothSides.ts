import type { S3Client } from '@aws-sdk/client-s3';
import type { FolderComparison, SyncItem } from '@corvane/bridge/two-panes/localSync.ts';
import { isIn } from '../../../disk/findAround.ts';
import type { Place } from '../place.ts';
import { ignoresCase } from './ignoresCase.ts';
import { indexSyncItems, type SyncInventory } from './indexSyncItems.ts';
import { listS3SyncInventory } from './listS3SyncInventory.ts';
import { scanLocalFolder } from './scanLocalFolder.ts';

interface Sides {
  /** The local folder, by its real path. */
  root: string;
  place: Place;
  localIsSource: boolean;
  limit: number;
}

interface BothSides extends Pick<FolderComparison, 'local' | 'safeToApply'> {
  files: SyncInventory;
  objects: SyncInventory;
  /** What syncs are receiving, or have left when they were killed. */
  parts: string[];
  remote: Omit<FolderComparison['remote'], 'region'>;
}

/** Lists a folder and a place in a bucket, as far as they can be compared. */
export async function readBothSides(
  client: () => S3Client,
  { root, place, localIsSource, limit }: Sides,
): Promise<BothSides> {
  const [{ links, ...local }, remote] = await Promise.all([
    scanLocalFolder(root, limit),
    listS3SyncInventory(client, place, limit),
  ]);
  // What is behind a link was not looked at: it would seem to be missing, and a mirror would delete it.
  const objects = remote.items.filter(({ relativePath }) => !isIn(links, relativePath));
  // Objects whose names differ only in case would overwrite each other in such a folder.
  const isCaseIgnored = !localIsSource && (await ignoresCase(root, local.items));
  return {
    files: indexSyncItems(localIsSource ? 'Source' : 'Target', local.items, isCaseIgnored),
    objects: indexSyncItems(localIsSource ? 'Target' : 'Source', objects, isCaseIgnored),
    parts: local.parts,
    safeToApply: !local.truncated && !remote.truncated,
    local: { ...sumOf(local.items), truncated: local.truncated, skippedSymlinks: links.size },
    remote: { ...sumOf(objects), truncated: remote.truncated, pages: remote.pages },
  };
}

function sumOf(items: readonly SyncItem[]): { count: number; bytes: number } {
  return { count: items.length, bytes: items.reduce((sum, { size }) => sum + size, 0) };
}
