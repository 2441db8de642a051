/*
 * Creates a folder or file in a drive and returns it as a drive item. create() checks the drive,
 * the name and the write permission before anything is sent, then takes one of two paths: a marker
 * object for a folder, or an upload for a file. Both record the outcome in the audit, and a
 * finished item is noted on the drive. Failures meant for the user are thrown as DriveError.
 */
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { inTurn } from '../../s3/settings/inTurn.ts';
import { createFolderMarker } from '../../transfers/index.ts';
import { folderItem } from '../items/fileItem.ts';
import type { DriveItem } from '../items/item.ts';
import { fileId, folderId } from '../items/itemIds.ts';
import { invalidNameReason, isLocalOnlyName } from '../items/names.ts';
import { DriveError, toDriveError } from './driveError.ts';
import type { OpenDrive } from './openDrive.ts';
import { type ChildName, head, itemFromHead, parseContainer } from './reading.ts';
import { hasContent, type OnProgress, send } from './sending.ts';
import { readUploadSource } from './uploadSource.ts';
import { audit, requireWritable } from './writeGuard.ts';

export interface NewItem extends ChildName {
  /** The local file with its content. */
  sourcePath?: string | null | undefined;
  onProgress?: OnProgress | undefined;
}

/** Fails where no item of the drive may get a name. */
export function requireName(drive: OpenDrive, name: string): void {
  // The platform is passed along because the check of a name may depend on it. Messages quote at
  // most 80 characters of the name.
  const reason = invalidNameReason(name, drive.services.platform);
  if (reason)
    throw new DriveError('INVALID_NAME', `“${name.slice(0, 80)}” can't be used as a name (${reason}).`);
  if (isLocalOnlyName(name))
    throw new DriveError('LOCAL_ONLY', 'System and editor lock files stay on this computer.');
}

/** Makes a folder or a file, which replaces nothing. */
export async function create(drive: OpenDrive, item: NewItem): Promise<DriveItem> {
  drive.checkIdentity();
  const { parentId, name, kind } = item;
  const base = parseContainer(parentId);
  requireName(drive, name);
  // The trailing slash is what sets a folder's key apart from a file's: with the base "docs/" and
  // the name "a", a folder gets "docs/a/" and a file "docs/a".
  const relativeKey = `${base}${name}${kind === 'folder' ? '/' : ''}`;
  requireWritable(drive, 'nativeDrive:create', relativeKey);
  const made =
    kind === 'folder' ? await createFolder(drive, relativeKey) : await createFile(drive, relativeKey, item);
  // Reached only when creation succeeded, so a failed attempt leaves no trace among the drive's
  // updates.
  drive.noteUpdate(made);
  return made;
}

/** One that is there already is as good. */
async function createFolder(drive: OpenDrive, relativeKey: string): Promise<DriveItem> {
  const { bucketName, key: s3Key } = drive.placeOf(relativeKey);
  try {
    await createFolderMarker(drive.client(), { bucketName, s3Key });
  } catch (error) {
    // The audit takes its code from the original error, before that is turned into one for the
    // user.
    audit(drive, 'nativeDrive:create', relativeKey, 'failed', extractAwsErrorCode(error));
    throw toDriveError(error, 'creating the folder');
  }
  audit(drive, 'nativeDrive:create', relativeKey, 'success', 'folder');
  return folderItem(folderId(relativeKey), drive.now);
}

async function createFile(
  drive: OpenDrive,
  relativeKey: string,
  { name, sourcePath, onProgress }: NewItem,
): Promise<DriveItem> {
  const client = drive.client();
  // Read before the turn for this key is requested, so a source that can't be read fails without
  // taking one.
  const source = await readUploadSource(drive.services, drive.config.id, sourcePath);
  return await inTurn('drive', drive.placeOf(relativeKey), async () => {
    const made = await send({ drive, client, source, onProgress }, relativeKey);
    // A send without a result is taken as a sign that the key is occupied, and only then is the
    // object there looked up.
    const found = made ? undefined : await head(drive, client, relativeKey);
    // An earlier try may have arrived without an answer. Empty files are locks: somebody else's is not ours.
    const isOwn = found && source.size > 0 && hasContent(found, source);
    // If 1200 bytes were to be sent and the object found has that same content, the call succeeds
    // as a repeat. Other content, an empty source or no object found ends in EXISTS.
    if (!made && !isOwn) {
      audit(drive, 'nativeDrive:create', relativeKey, 'blocked', 'exists');
      throw new DriveError('EXISTS', `An item named “${name.slice(0, 80)}” already exists here.`);
    }
    audit(drive, 'nativeDrive:create', relativeKey, 'success');
    // Without `made`, this line is reached only when `isOwn` holds, which requires `found`; that
    // is why the assertion holds.
    return made ?? itemFromHead(fileId(relativeKey), found!);
  });
}
