/*
 * Gives files and folders new keys by copying their objects on S3, and reports the outcome to the
 * drive. The order is checked first, then it waits its turn, and renameFile or renameFolder looks
 * at what is on S3 now before moving anything through moveObjects. An object that changed during
 * the move is kept at its old key, and the drive is then told of the old path as well as the new
 * one. Paths are handled relative to the drive's prefix; moveObjects turns them into full keys for
 * the move and back again.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { isSameETag } from '../../s3/eTags.ts';
import { placeOf } from '../../s3/places/jobPlaces.ts';
import { refuseMirrored } from '../../s3/places/mirrors.ts';
import { refuseMeeting } from '../../s3/places/refuseMeeting.ts';
import { isObjectArchived } from '../../s3/restoreHeader.ts';
import { inTurn } from '../../s3/settings/inTurn.ts';
import { createFolderMarker } from '../../transfers/index.ts';
import { fileItem, folderItem } from '../items/fileItem.ts';
import type { DriveItem, ItemKind } from '../items/item.ts';
import { childId, fileId, folderId, parentIdOf } from '../items/itemIds.ts';
import { requireName } from './creating.ts';
import { DriveError, toDriveError } from './driveError.ts';
import { fileManagerOf, listTree } from './folderTree.ts';
import { type MoveOutcome, moveKeys } from './moving.ts';
import type { OpenDrive } from './openDrive.ts';
import { hasObjects, head, itemFromHead, parse, parseContainer, stat } from './reading.ts';
import { audit, requireWritable } from './writeGuard.ts';

export interface Renaming {
  id: string;
  parentId: string;
  name: string;
  /**
   * Compared for files only. Without one, a file is renamed whatever its content is now.
   */
  baseEtag?: string | null | undefined;
}

export interface MovedItem extends DriveItem {
  /** The new ETags of files in a folder, by their paths in it, where the move has changed them. */
  movedEtags?: Record<string, string>;
}

/**
 * Both keys are relative to the drive and have no “f:” or “d:” in front; those of folders end with
 * a slash. The name serves the error messages.
 */
interface Path {
  from: string;
  to: string;
  name: string;
}

/** In bytes. */
const largestCopy = 5 * 1024 ** 3;

/** Gives a file or a folder another name or place. Nothing is replaced there. */
export async function rename(drive: OpenDrive, order: Renaming): Promise<MovedItem> {
  const { id, parentId, name, baseEtag } = order;
  drive.checkIdentity();
  const parsed = parse(id);
  if (parsed.kind === 'root') throw new DriveError('BAD_REQUEST', "The drive itself can't be moved.");
  parseContainer(parentId);
  requireName(drive, name);
  const targetId = childId(parentId, name, parsed.kind);
  // The same place and name need no move, so the order succeeds with the item as it is.
  if (targetId === id) return await stat(drive, id);
  // Folder ids end with a slash, so a prefix means being inside: “d:docs/old/docs/” is refused for
  // “d:docs/”, while “d:docs2/” is not.
  if (parsed.kind === 'folder' && targetId.startsWith(id))
    throw new DriveError('BAD_REQUEST', "A folder can't be moved into itself.");
  const path = { from: parsed.relativeKey, to: targetId.slice(2), name };
  // A move removes at one key and adds at the other, so both must be writable.
  for (const key of [path.from, path.to]) requireWritable(drive, 'nativeDrive:move', key);
  await refuseLoss(drive, path, parsed.kind);
  const client = drive.client();
  // The turn is taken for the old key. What is read from S3 inside it is therefore read after the
  // wait, not before it.
  return await inTurn('drive', drive.placeOf(path.from), async () => {
    try {
      // Without this await, a failed move would leave the try block unseen, and be neither audited
      // nor turned into a drive error.
      return await (parsed.kind === 'file'
        ? renameFile(drive, client, path, baseEtag)
        : renameFolder(drive, client, path));
    } catch (error) {
      audit(drive, 'nativeDrive:move', path.from, 'failed', extractAwsErrorCode(error));
      throw toDriveError(error, `renaming the ${parsed.kind}`);
    }
  });
}

/** Fails where a mirror would delete what is moved, or a job is at work on the same objects. */
async function refuseLoss(drive: OpenDrive, { from, to }: Path, kind: ItemKind): Promise<void> {
  const { services } = drive;
  // A file is named as a single key in its bucket, a folder as a prefix that covers all below it.
  const [source, target] = [from, to].map((relativeKey) => {
    const { bucketName, key } = drive.placeOf(relativeKey);
    return kind === 'file' ? placeOf(services, bucketName, '', [key]) : placeOf(services, bucketName, key);
  });
  const place = (relativeKey: string) => {
    const { bucketName, key } = drive.placeOf(relativeKey);
    return placeOf(services, bucketName, key);
  };
  try {
    refuseMirrored(services.work, { from: place(from), to: place(to), isMove: true });
    await refuseMeeting(services.work, { takes: [source!], empties: kind === 'folder', brings: [target!] });
  } catch (error) {
    throw toDriveError(error, 'renaming');
  }
}

async function renameFile(
  drive: OpenDrive,
  client: S3Client,
  { from, to, name }: Path,
  baseEtag: string | null | undefined,
): Promise<DriveItem> {
  const source = await head(drive, client, from);
  if (!source) throw new DriveError('NOT_FOUND', 'The file no longer exists on S3.');
  // The ETag is that of the content the caller last knew; another one means that the file has
  // changed since.
  if (baseEtag && !isSameETag(baseEtag, source.ETag))
    throw new DriveError('CONFLICT', 'Someone else changed this file; it was not renamed.');
  if (isObjectArchived(source))
    throw new DriveError('ARCHIVED', "Archived files can't be renamed until they are restored.");
  // This ETag goes along with the move, so that a change made after this look can be noticed.
  const { ContentLength: size = 0, ETag: eTag } = source;
  if (size > largestCopy) {
    throw new DriveError(
      'NOT_SUPPORTED',
      "Files over 5 GB can't be renamed from Finder or Explorer. Rename it in Corvane instead (Rename in the file's menu; it shows progress).",
    );
  }
  requireTime(drive, size, 'file');
  // Looked up before the copy starts, because a copy to a key in use would replace what is there.
  if (await head(drive, client, to))
    throw new DriveError('EXISTS', `An item named “${name.slice(0, 80)}” already exists there.`);
  const outcome = await moveObjects(drive, client, [{ from, to, eTag }]);
  const item = itemFromHead(fileId(to), outcome.moved[0]!.copy);
  drive.noteUpdate(item);
  // Nothing kept means that the original is gone, so the old id can be reported as deleted.
  if (outcome.kept.length === 0) {
    drive.noteDeletion(fileId(from));
    audit(drive, 'nativeDrive:move', from, 'success', `to ${drive.placeOf(to).key}`);
    return item;
  }
  // The original has a newer content than the one copied, so it is read again. If it has vanished
  // by now, there is nothing to note, but its folder is still announced.
  const changed = await head(drive, client, from);
  if (changed) drive.noteUpdate(itemFromHead(fileId(from), changed));
  drive.tellChange([parentIdOf(fileId(from))], 'local');
  audit(
    drive,
    'nativeDrive:move',
    from,
    'success',
    `copied to ${drive.placeOf(to).key}; original changed meanwhile and was kept`,
  );
  return item;
}

async function renameFolder(
  drive: OpenDrive,
  client: S3Client,
  { from, to, name }: Path,
): Promise<MovedItem> {
  const objects = await listTree(drive, client, from);
  // Two things can hold the name: objects below “notes/”, or a file whose key is “notes” without
  // the slash. On the drive both would appear under the same name.
  if ((await hasObjects(drive, client, to)) || (await head(drive, client, to.slice(0, -1))))
    throw new DriveError('EXISTS', `A folder named “${name.slice(0, 80)}” already exists there.`);
  // All objects are checked before the first is copied, so that an archived or too large one does
  // not leave the folder half moved.
  for (const { StorageClass: storageClass, Size: size = 0 } of objects) {
    // The item is thrown away; it is built under a made-up id just to learn from the storage class
    // whether the object is archived.
    const { archived } = fileItem('f:-', { size, storageClass, etag: undefined, modifiedAt: undefined });
    if (archived) {
      throw new DriveError(
        'ARCHIVED',
        'This folder contains archived files; rename it in Corvane after restoring them.',
      );
    }
    if (size > largestCopy) {
      throw new DriveError(
        'NOT_SUPPORTED',
        'This folder contains files over 5 GB. Rename it in Corvane instead (Rename or move folder; it shows progress).',
      );
    }
  }
  const total = objects.reduce((sum, { Size = 0 }) => sum + Size, 0);
  requireTime(drive, total, 'folder');
  // The full key of the old folder is cut off. With the prefix “team/” and the folder “docs/”,
  // that is 10 characters: “team/docs/a/b.txt” leaves “a/b.txt”, which goes to “notes/a/b.txt”.
  // The folder's own marker leaves an empty rest and becomes “notes/”.
  const base = drive.placeOf(from).key.length;
  const changes = objects.map(({ Key = '', ETag }) => {
    const rest = Key.slice(base);
    return { from: from + rest, to: to + rest, eTag: ETag };
  });
  const { moved, kept } = await moveObjects(drive, client, changes);
  const { bucketName, key: s3Key } = drive.placeOf(to);
  // With no objects to copy, nothing would exist under the new key, and the folder would be lost.
  if (objects.length === 0) await createFolderMarker(client, { bucketName, s3Key });

  const item = folderItem(folderId(to), drive.now);
  // A copy can get another ETag than its source, for instance when the source was uploaded in
  // parts. Whoever remembers the old one would take the file for changed by others. Folder markers
  // have no content to compare and are left out.
  const rewritten = moved.filter(
    ({ source, copy, to }) => !to.endsWith('/') && !isSameETag(source.ETag, copy.ETag),
  );
  // With files kept, the old folder still exists and must not be reported as deleted; it is noted
  // again as an item below.
  if (kept.length > 0) drive.forgetFolder(folderId(from));
  else drive.noteDeletion(folderId(from));
  const left = kept.length > 0 ? [folderItem(folderId(from))] : [];
  drive.noteUpdate(item, ...left, ...rewritten.map(({ to, copy }) => itemFromHead(fileId(to), copy)));
  if (rewritten.length + kept.length > 0)
    drive.tellChange([item.parentId, parentIdOf(folderId(from))], 'local');
  const more = kept.length > 0 ? `; ${kept.length} changed meanwhile and kept at the old path` : '';
  audit(drive, 'nativeDrive:move', from, 'success', `${objects.length} object(s) to ${s3Key}${more}`);
  if (rewritten.length === 0) return item;
  // The paths are relative to the new folder: “notes/a/b.txt” is listed as “a/b.txt”.
  const eTags = rewritten.map(({ to: key, copy }) => [key.slice(to.length), copy.ETag ?? '']);
  return { ...item, movedEtags: Object.fromEntries(eTags) };
}

/**
 * The ETag is that of the source when it was looked at, before the move began.
 */
interface RelativeChange {
  from: string;
  to: string;
  eTag: string | undefined;
}

/** Moves what the drive knows by relative keys, and tells who has one of the objects open. */
async function moveObjects(
  drive: OpenDrive,
  client: S3Client,
  changes: readonly RelativeChange[],
): Promise<MoveOutcome> {
  const { bucket: bucketName, endpoint } = drive.config;
  const keyOf = (relativeKey: string) => drive.placeOf(relativeKey).key;
  const outcome = await moveKeys(
    { client, bucketName },
    changes.map(({ from, to, eTag }) => ({ from: keyOf(from), to: keyOf(to), eTag })),
  );
  for (const { from, to, source, copy } of outcome.moved) {
    // An object can be among both the moved and the kept: it was copied, but its original stayed.
    // Whoever has that one open must not be sent to the copy.
    if (outcome.kept.some((kept) => kept.from === from)) continue;
    drive.services.work.tellMoved({
      endpoint: endpoint ?? 'aws',
      from: { bucketName, key: from, eTag: source.ETag },
      to: { bucketName, key: to, eTag: copy.ETag, versionId: copy.VersionId },
    });
  }
  // The length of the drive's prefix, which is cut off again because the callers work with
  // relative keys.
  const base = keyOf('').length;
  const relative = <Moved extends { from: string; to: string }>(moved: Moved) => ({
    ...moved,
    from: moved.from.slice(base),
    to: moved.to.slice(base),
  });
  return { moved: outcome.moved.map(relative), kept: outcome.kept.map(relative) };
}

/** Fails where the operating system would give up before all is copied. */
function requireTime(drive: OpenDrive, bytes: number, kind: ItemKind): void {
  // Where no limit is set, any size passes. A size equal to the limit passes too.
  const most = drive.services.limits?.renameBytes ?? Number.POSITIVE_INFINITY;
  if (bytes <= most) return;
  const tool = kind === 'file' ? "Rename in the file's menu" : 'Rename or move folder';
  throw new DriveError(
    kind === 'file' ? 'NOT_SUPPORTED' : 'FOLDER_TOO_LARGE',
    `Renaming copies the data on S3, and this ${kind} holds more than ${Math.round(most / 1024 ** 3)} GB — too much to finish before ${fileManagerOf(drive)} gives up. Rename it in Corvane instead (${tool}; it shows progress).`,
  );
}
