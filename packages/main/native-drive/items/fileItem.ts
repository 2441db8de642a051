import { archiveClasses } from '@corvane/bridge/bucket-settings/archive.ts';
import type { DriveItem, FileFacts } from './item.ts';
import { splitId } from './itemIds.ts';

/** A listing names the class of STANDARD objects, and an answer to HEAD does not: both make the same item. */
export function fileItem(id: string, { size, modifiedAt, etag, storageClass }: FileFacts): DriveItem {
  const bytes = Math.max(0, Number(size) || 0);
  // Some servers tell fractions of seconds in listings alone.
  const time = modifiedAt ? modifiedAt.toISOString().replace(/\.\d+Z$/, '.000Z') : null;
  const storage = storageClass === 'STANDARD' ? undefined : storageClass;
  return {
    id,
    ...splitId(id),
    kind: 'file',
    size: bytes,
    modifiedAt: time,
    etag: etag ?? null,
    ...(storage && { storageClass: storage }),
    ...(archiveClasses.includes(storage ?? '') && { archived: true }),
    contentVersion: etag ?? `size:${bytes}:${time ?? ''}`,
    metadataVersion: [etag, time, storage].map((part) => part ?? '').join('|'),
  };
}

export function folderItem(id: string, modifiedAt?: Date): DriveItem {
  return {
    id,
    ...splitId(id),
    kind: 'folder',
    size: 0,
    modifiedAt: modifiedAt?.toISOString() ?? null,
    etag: null,
    contentVersion: 'folder',
    metadataVersion: 'folder',
  };
}

/** Another one tells that the item has changed. */
export function versionOf({ kind, contentVersion, metadataVersion, size }: DriveItem): string {
  return [kind, contentVersion, metadataVersion, size].join('|');
}
