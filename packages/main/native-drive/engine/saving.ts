import { isSameETag } from '../../s3/eTags.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import { isObjectArchived } from '../../s3/restoreHeader.ts';
import { inTurn } from '../../s3/settings/inTurn.ts';
import { conflictCopyRelativeKey } from '../items/conflictCopy.ts';
import type { DriveItem } from '../items/item.ts';
import { fileId, relativeKeyOf } from '../items/itemIds.ts';
import { DriveError, toDriveError } from './driveError.ts';
import type { OpenDrive } from './openDrive.ts';
import { head, itemFromHead, parseFile } from './reading.ts';
import { hasContent, type OnProgress, type Sending, send } from './sending.ts';
import { readUploadSource } from './uploadSource.ts';
import { audit, requireWritable } from './writeGuard.ts';

export interface FileSave {
  id: string;
  sourcePath: string;
  /** Of the content that was changed; without one, whatever is there is newer. */
  baseEtag?: string | null | undefined;
  /** Nobody can tell which content is newer. */
  keepBoth?: boolean;
  onProgress?: OnProgress | undefined;
}

export interface Saved {
  /** What is on S3 under the file's name. */
  item: DriveItem;
  /** Where the content is, if somebody else has changed the file meanwhile. */
  conflictCopy?: DriveItem;
}

/** So often a save is tried while others write and delete the file. */
const mostTries = 5;
const mostCopies = 20;

/** Brings the new content of a file to S3: in the place of what it was made from, or else beside what is there. */
export async function save(
  drive: OpenDrive,
  { id, sourcePath, onProgress, ...order }: FileSave,
): Promise<Saved> {
  drive.checkIdentity();
  const relativeKey = parseFile(id);
  requireWritable(drive, 'nativeDrive:save', relativeKey);
  const client = drive.client();
  const source = await readUploadSource(drive.services, drive.config.id, sourcePath);
  return await inTurn('drive', drive.placeOf(relativeKey), async () => {
    const sending = { drive, client, source, onProgress };
    const item = await saveInPlace(sending, relativeKey, order);
    const saved = item ? { item } : await saveBeside(sending, relativeKey);
    audit(
      drive,
      saved.conflictCopy ? 'nativeDrive:conflictCopy' : 'nativeDrive:save',
      relativeKey,
      'success',
      saved.conflictCopy && `saved as ${saved.conflictCopy.name}`,
    );
    return saved;
  });
}

/** Answers nothing when there is something else. */
async function saveInPlace(
  sending: Sending,
  relativeKey: string,
  { baseEtag, keepBoth }: Pick<FileSave, 'baseEtag' | 'keepBoth'>,
): Promise<DriveItem | undefined> {
  const { drive, client, source } = sending;
  for (let tries = 1; tries <= mostTries; tries++) {
    const found = await head(drive, client, relativeKey);
    // An earlier try may have arrived without an answer.
    const isThere = found && hasContent(found, source);
    const isExpected = !found || (!keepBoth && baseEtag && isSameETag(baseEtag, found.ETag));
    if (!isThere && !isExpected) return undefined;
    if (!isThere) refuseArchived(found);
    const item = isThere ? itemFromHead(fileId(relativeKey), found) : await send(sending, relativeKey, found);
    if (!item) continue;
    drive.noteUpdate(item);
    return item;
  }
  return undefined;
}

function refuseArchived(found: ObjectHead | undefined): void {
  if (!found || !isObjectArchived(found)) return;
  throw new DriveError('ARCHIVED', 'This file is archived in Glacier; restore it before saving over it.');
}

/** Keeps both contents: that of others under the file's name, and this one beside it. */
async function saveBeside(sending: Sending, relativeKey: string): Promise<Saved> {
  const { drive, client } = sending;
  const conflictCopy = (await findCopy(sending, relativeKey)) ?? (await makeCopy(sending, relativeKey));
  drive.noteUpdate(conflictCopy);
  drive.tellChange([conflictCopy.parentId], 'local');
  for (let tries = 1; tries <= mostTries; tries++) {
    const found = await head(drive, client, relativeKey);
    // It was deleted meanwhile: who opens the file again is to find it.
    const item = found ? itemFromHead(fileId(relativeKey), found) : await send(sending, relativeKey);
    if (!item) continue;
    drive.noteUpdate(item);
    return { item, conflictCopy };
  }
  throw new DriveError(
    'CONFLICT',
    `This file kept changing on S3; your version was saved as “${conflictCopy.name}”.`,
  );
}

async function makeCopy(sending: Sending, relativeKey: string): Promise<DriveItem> {
  const time = sending.drive.now;
  for (let attempt = 1; attempt <= mostCopies; attempt++) {
    const copy = await send(sending, conflictCopyRelativeKey(relativeKey, time, attempt));
    if (copy) return copy;
  }
  throw new DriveError(
    'CONFLICT',
    "Someone else changed this file and a conflict copy couldn't be saved. Your file is still on this computer.",
  );
}

/** The copy that an earlier try has made of the same content before it failed. */
async function findCopy(
  { drive, client, source }: Sending,
  relativeKey: string,
): Promise<DriveItem | undefined> {
  const mark = ' (conflict ';
  const copy = conflictCopyRelativeKey(relativeKey, drive.now);
  const start = copy.slice(0, copy.lastIndexOf(mark) + mark.length);
  const { bucketName: Bucket, key: Prefix } = drive.placeOf(start);
  const page = await listPage(client, { Bucket, Prefix, Delimiter: '/' }).catch((error) => {
    throw toDriveError(error, 'listing the folder');
  });
  for (const { Key = '', Size } of page.Contents ?? []) {
    const copyKey = relativeKeyOf(drive.config.prefix, Key);
    if (Size !== source.size || !copyKey) continue;
    const found = await head(drive, client, copyKey);
    if (found && hasContent(found, source)) return itemFromHead(fileId(copyKey), found);
  }
  return undefined;
}
