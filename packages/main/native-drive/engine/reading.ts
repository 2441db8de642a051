import type { ListObjectsV2CommandOutput, S3Client } from '@aws-sdk/client-s3';
import { withTransientRetry } from '../../async/transientRetry.ts';
import { findObject, type ObjectHead } from '../../s3/findObject.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import { isObjectArchived } from '../../s3/restoreHeader.ts';
import { fileItem, folderItem, versionOf } from '../items/fileItem.ts';
import type { DriveItem, ItemKind } from '../items/item.ts';
import {
  childId,
  containerRelativePrefix,
  DRIVE_ROOT_ID,
  type ParsedItemId,
  parseItemId,
} from '../items/itemIds.ts';
import { type HiddenEntry, itemsFromListing } from '../items/itemsFromListing.ts';
import { invalidNameReason } from '../items/names.ts';
import { DriveError, toDriveError } from './driveError.ts';
import { addHidden } from './hiddenEntries.ts';
import type { OpenDrive } from './openDrive.ts';

export function parse(id: string): ParsedItemId {
  try {
    return parseItemId(id);
  } catch {
    throw new DriveError('BAD_REQUEST', 'Invalid item identifier.');
  }
}

/** The relative key of a file. */
export function parseFile(id: string): string {
  const parsed = parse(id);
  if (parsed.kind === 'file') return parsed.relativeKey;
  throw new DriveError('BAD_REQUEST', 'Only files have content.');
}

/** The relative prefix of a folder, empty for the root. */
export function parseContainer(id: string): string {
  try {
    const prefix = containerRelativePrefix(id);
    parseItemId(id);
    return prefix;
  } catch {
    throw new DriveError('BAD_REQUEST', 'Invalid folder identifier.');
  }
}

/** What S3 tells of a file; nothing when there is none. */
export async function head(
  drive: OpenDrive,
  client: S3Client,
  relativeKey: string,
): Promise<ObjectHead | undefined> {
  const { bucketName, key } = drive.placeOf(relativeKey);
  const patience = { maxAttempts: 2, signal: drive.signal };
  return await withTransientRetry(() => findObject(client, bucketName, key), patience).catch((error) => {
    throw toDriveError(error, 'checking the file');
  });
}

export function itemFromHead(id: string, found: ObjectHead): DriveItem {
  const { ContentLength: size, LastModified: modifiedAt, ETag: etag, StorageClass: storageClass } = found;
  const { archived: _, ...item } = fileItem(id, { size, modifiedAt, etag, storageClass });
  // A copy that was restored reads like any other file.
  return isObjectArchived(found) ? { ...item, archived: true } : item;
}

export async function stat(drive: OpenDrive, id: string): Promise<DriveItem> {
  drive.checkIdentity();
  const parsed = parse(id);
  if (parsed.kind === 'root') return folderItem(id);
  const client = drive.client();
  if (parsed.kind === 'folder') {
    if (await hasObjects(drive, client, parsed.relativeKey)) return folderItem(id);
    throw new DriveError('NOT_FOUND', 'The folder no longer exists on S3.');
  }
  const found = await head(drive, client, parsed.relativeKey);
  if (found) return itemFromHead(id, found);
  throw new DriveError('NOT_FOUND', 'The file no longer exists on S3.');
}

/** Whether anything lies below a folder, or its marker is there. */
export async function hasObjects(
  drive: OpenDrive,
  client: S3Client,
  relativePrefix: string,
): Promise<boolean> {
  const { bucketName: Bucket, key: Prefix } = drive.placeOf(relativePrefix);
  const page = await listPage(client, { Bucket, Prefix, MaxKeys: 1 }).catch((error) => {
    throw toDriveError(error, 'checking the folder');
  });
  return (page.Contents ?? []).length > 0;
}

export interface ChildName {
  parentId: string;
  name: string;
  kind: ItemKind;
}

export async function findChild(drive: OpenDrive, { parentId, name, kind }: ChildName): Promise<DriveItem> {
  drive.checkIdentity();
  parseContainer(parentId);
  if (invalidNameReason(name, drive.services.platform)) throw new DriveError('NOT_FOUND', 'No such item.');
  return await stat(drive, childId(parentId, name, kind));
}

export interface ListedItems {
  items: DriveItem[];
  hidden: HiddenEntry[];
  /** For the next page. */
  cursor?: string;
}

/** One page of a folder. Once the last one was asked for, changes in the folder are told. */
export async function list(
  drive: OpenDrive,
  containerId: string,
  cursor?: string | null,
): Promise<ListedItems> {
  drive.checkIdentity();
  parseContainer(containerId);
  const client = drive.client();
  const listing = cursor ? drive.listings.goOn(cursor, containerId) : drive.listings.begin(containerId);
  try {
    const page = await listFolderPage(drive, client, containerId, listing.token);
    const { platform } = drive.services;
    const place = { drivePrefix: drive.config.prefix, containerId, platform };
    const { items, hidden } = itemsFromListing(place, page, listing.taken);
    addHidden(listing.hidden, hidden);
    for (const item of items) listing.versions.set(item.id, versionOf(item));
    if (page.IsTruncated && page.NextContinuationToken) {
      listing.token = page.NextContinuationToken;
      return { items, hidden, cursor: drive.listings.keep(listing) };
    }
    drive.setHidden(containerId, listing.hidden);
    const { versions, touched } = listing;
    const shown = new Map(items.map((item) => [item.id, item]));
    await drive.folders.apply({ folderId: containerId, versions, items: shown, touched, isUsed: true });
    listing.end();
    return { items, hidden };
  } catch (error) {
    listing.end();
    throw toDriveError(error, 'listing the folder');
  }
}

/** A page of a folder's listing, as S3 answers it. */
export async function listFolderPage(
  drive: OpenDrive,
  client: S3Client,
  containerId: string,
  ContinuationToken: string | undefined,
): Promise<ListObjectsV2CommandOutput> {
  const { bucketName: Bucket, key } = drive.placeOf(
    containerId === DRIVE_ROOT_ID ? '' : containerRelativePrefix(containerId),
  );
  return await listPage(client, {
    ...{ Bucket, Delimiter: '/', MaxKeys: 1000, ContinuationToken },
    ...(key && { Prefix: key }),
  });
}
