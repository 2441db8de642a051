import type { S3Client } from '@aws-sdk/client-s3';
import type { SyncItem } from '@corvane/bridge/two-panes/localSync.ts';
import type { SyncInventory } from '../inventories/indexSyncItems.ts';

/** A file and an object of the same path. */
export interface SharedItem {
  file: SyncItem;
  object: SyncItem;
}

/** Where shared items lie, by their real names. */
export interface SharedPlace {
  root: string;
  bucket: string;
  client: () => S3Client;
}

/** What is on both sides, in the order in which the bucket was listed. */
export function sharedItems(local: SyncInventory, remote: SyncInventory): SharedItem[] {
  return [...remote].flatMap(([path, object]) => {
    const file = local.get(path);
    return file ? [{ file, object }] : [];
  });
}
