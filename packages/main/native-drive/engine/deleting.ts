import type { _Object as ListedObject, S3Client } from '@aws-sdk/client-s3';
import { inLanes } from '../../async/inLanes.ts';
import { removeLookedAt } from '../../s3/copying/removeSource.ts';
import { deleteKeys, MAX_KEYS_PER_DELETE } from '../../s3/deleteKeys.ts';
import { isSameETag } from '../../s3/eTags.ts';
import { findObject } from '../../s3/findObject.ts';
import { placeOf } from '../../s3/places/jobPlaces.ts';
import { refuseMeeting } from '../../s3/places/refuseMeeting.ts';
import { DriveError, toDriveError } from './driveError.ts';
import { listTree, requireSeen } from './folderTree.ts';
import type { OpenDrive } from './openDrive.ts';
import { head, parse } from './reading.ts';
import { audit, requireWritable } from './writeGuard.ts';

export interface Deletion {
  id: string;
  baseEtag?: string | null | undefined;
  /** Also what is in the folder. */
  recursive?: boolean;
}

/** Deletes a file or a folder, unless somebody else has changed it since it was shown. */
export async function remove(drive: OpenDrive, { id, baseEtag, recursive }: Deletion): Promise<void> {
  drive.checkIdentity();
  const parsed = parse(id);
  if (parsed.kind === 'root')
    throw new DriveError('BAD_REQUEST', "The drive itself can't be deleted from here.");
  const { relativeKey } = parsed;
  requireWritable(drive, 'nativeDrive:delete', relativeKey);
  const detail = await (parsed.kind === 'file'
    ? removeFile(drive, relativeKey, baseEtag)
    : removeFolder(drive, relativeKey, recursive === true)
  ).catch((error) => {
    const failure = toDriveError(error, 'deleting');
    audit(drive, 'nativeDrive:delete', relativeKey, 'failed', failure.code);
    throw failure;
  });
  audit(drive, 'nativeDrive:delete', relativeKey, 'success', detail);
  drive.noteDeletion(id);
}

/** One that is gone already is as good. */
async function removeFile(
  drive: OpenDrive,
  relativeKey: string,
  baseEtag: string | null | undefined,
): Promise<undefined> {
  const client = drive.client();
  const address = drive.placeOf(relativeKey);
  const { services } = drive;
  await refuseMeeting(services.work, { takes: [placeOf(services, address.bucketName, '', [address.key])] });
  const found = await head(drive, client, relativeKey);
  if (!found) return;
  const isExpected = !baseEtag || isSameETag(baseEtag, found.ETag);
  if (isExpected && (await removeLookedAt(client, address, found))) return;
  throw new DriveError('CONFLICT', 'Someone else changed this file; it was not deleted.');
}

async function removeFolder(drive: OpenDrive, relativeKey: string, isRecursive: boolean): Promise<string> {
  const client = drive.client();
  const { bucketName, key: prefix } = drive.placeOf(relativeKey);
  const { services } = drive;
  await refuseMeeting(services.work, { takes: [placeOf(services, bucketName, prefix)], empties: true });
  const objects = await listTree(drive, client, relativeKey);
  if (!isRecursive && objects.some(({ Key }) => Key !== prefix))
    throw new DriveError('NOT_EMPTY', "The folder isn't empty.");
  requireSeen(drive, relativeKey, objects);
  const kept = await removeObjects(client, bucketName, objects);
  if (kept.length === 0) return `${objects.length} object(s)`;
  drive.forgetFolder(`d:${relativeKey}`);
  throw new DriveError(
    'CONFLICT',
    `${kept.length} file(s) in this folder changed on S3 while it was being deleted and were kept.`,
  );
}

/** Deletes objects that are still as they were listed, and answers the keys of the others. */
async function removeObjects(
  client: S3Client,
  bucketName: string,
  objects: readonly ListedObject[],
): Promise<string[]> {
  const kept: string[] = [];
  if (client.config.isCustomEndpoint) {
    await inLanes(8, objects, async ({ Key: key = '', ETag }) => {
      const found = await findObject(client, bucketName, key);
      if (!found) return;
      const isSame = isSameETag(found.ETag, ETag);
      if (!(isSame && (await removeLookedAt(client, { bucketName, key }, found)))) kept.push(key);
    });
    return kept;
  }
  for (let start = 0; start < objects.length; start += MAX_KEYS_PER_DELETE) {
    const batch = objects.slice(start, start + MAX_KEYS_PER_DELETE).map(({ Key, ETag }) => ({ Key, ETag }));
    const { errors } = await deleteKeys(() => client, bucketName, batch);
    const failures = errors.filter(({ code }) => code !== 'NoSuchKey');
    const others = failures.filter(({ code }) => code !== 'PreconditionFailed');
    // The try before may have deleted it without an answer.
    await inLanes(8, failures, async (failure) => {
      if (others.includes(failure)) return;
      const { key = '' } = failure;
      if (await findObject(client, bucketName, key)) kept.push(key);
    });
    const [first] = others;
    if (!first) continue;
    throw new DriveError(
      first.code === 'AccessDenied' ? 'ACCESS_DENIED' : 'INTERNAL',
      `${others.length} object(s) couldn't be deleted (${first.code ?? 'error'}: ${first.key}).`,
    );
  }
  return kept;
}
