import type { ListObjectsV2CommandOutput } from '@aws-sdk/client-s3';
import { fileItem, folderItem } from './fileItem.ts';
import type { DriveItem, ItemKind } from './item.ts';
import { containerRelativePrefix, fileId, folderId, relativeKeyOf } from './itemIds.ts';
import { collisionKey, type DrivePlatform, invalidNameReason, isJunkName } from './names.ts';

/** What the drive leaves out, and why. Folders have their slash. */
export interface HiddenEntry {
  key: string;
  reason: string;
}

/** The names that are taken in a folder, by their collision keys. All pages of a listing share it. */
export type TakenNames = Map<string, ItemKind>;

/** Why a system's own files are hidden: nobody misses them. */
export const systemFile = 'system file';
export const otherLetterCase = 'name differs only in letter case from another item';
const sameAsFolder = 'a folder has the same name';

export const collator = new Intl.Collator();
export const inKeyOrder = (one: string, other: string) => Number(one > other) - Number(one < other);

interface ListingPlace {
  drivePrefix: string;
  containerId: string;
  platform: DrivePlatform;
}

type ListedPage = Pick<ListObjectsV2CommandOutput, 'Contents' | 'CommonPrefixes'>;

/** Makes items of one page of a folder's listing. Where two names cannot be side by side, the first one is shown. */
export function itemsFromListing(
  { drivePrefix, containerId, platform }: ListingPlace,
  { Contents = [], CommonPrefixes = [] }: ListedPage,
  taken: TakenNames = new Map(),
): { items: DriveItem[]; hidden: HiddenEntry[] } {
  const base = containerRelativePrefix(containerId);
  const items: DriveItem[] = [];
  const hidden: HiddenEntry[] = [];
  const nameIn = (key: string) => {
    const relative = relativeKeyOf(drivePrefix, key);
    return relative?.startsWith(base) ? relative.slice(base.length) : undefined;
  };
  const place = (key: string, name: string, kind: ItemKind, makeItem: () => DriveItem) => {
    const fault = invalidNameReason(name, platform) ?? (isJunkName(name) ? systemFile : null);
    const reason = fault ?? takeName(taken, name, kind);
    if (reason) hidden.push({ key, reason });
    else items.push(makeItem());
  };

  const folders = CommonPrefixes.flatMap(({ Prefix: key = '' }) => {
    const name = key && nameIn(key);
    return name ? [{ key, name: name.replace(/\/$/, '') }] : [];
  });
  folders.sort((one, other) => collator.compare(one.name, other.name));
  for (const { key, name } of folders)
    place(key, name, 'folder', () => folderItem(folderId(`${base}${name}/`)));

  const files = Contents.toSorted((one, other) => inKeyOrder(one.Key ?? '', other.Key ?? ''));
  for (const { Key: key = '', Size: size, LastModified: modifiedAt, ETag: etag, StorageClass } of files) {
    const name = nameIn(key);
    if (!name || name.endsWith('/')) continue;
    const facts = { size, modifiedAt, etag, storageClass: StorageClass };
    place(key, name, 'file', () => fileItem(fileId(base + name), facts));
  }
  return { items, hidden };
}

/** Answers why an item cannot have the name beside the others, or gives it to it. */
export function takeName(taken: TakenNames, name: string, kind: ItemKind): string | undefined {
  const key = collisionKey(name);
  const holder = taken.get(key);
  if (!holder) taken.set(key, kind);
  if (!holder) return undefined;
  return kind === 'file' && holder === 'folder' ? sameAsFolder : otherLetterCase;
}
