import { DeleteObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import { isAccessDenied, isFailedCondition } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { copyVersion } from '../../s3/copying/copyVersion.ts';
import { findObject } from '../../s3/findObject.ts';
import { markDeleted } from '../../s3/markDeleted.ts';
import { isSuspended, keepNullVersion } from '../../s3/versioning.ts';
import { conditionToReplace } from '../../s3/writeOnCondition.ts';
import { listVersionsOf } from './findVersionsMade.ts';
import type { RecentWrite } from './recentWrites.ts';

/** More versions than anybody makes of an object in half an hour. */
const mostVersions = 1000;

/** What is back after a change was taken back: another change may have made it, and can be taken back next. */
interface Undone {
  /** The version that was the newest before the change; nothing where there was no object. */
  before: string | undefined;
  /** The version that stands in its place now. */
  now: string | undefined;
  /** Of the object that is there now, or was until then. */
  eTag: string | undefined;
}

/**
 * Brings an object back to what it was before a change, unless somebody has written it since. Nothing is deleted for good: what
 * the change has made becomes an earlier version.
 */
export async function undoWrite(client: () => S3Client, write: RecentWrite): Promise<Undone> {
  const { key, versionId, madeAs = versionId, isDeletion } = write;
  const address = { bucketName: write.bucketName, key };
  const row = await listVersionsOf(client(), write, mostVersions);
  const [newest] = row;
  if (newest?.VersionId !== versionId) throw changedSince();

  const earlier = row.slice(row.findIndex(({ VersionId }) => VersionId === madeAs) + 1);
  // A deletion whose answer was lost is made twice.
  const before = isDeletion ? earlier.find(({ isDeleteMarker }) => !isDeleteMarker) : earlier[0];
  const checkNewest = async (expected = versionId) => {
    const [found] = await listVersionsOf(client(), write, 1);
    if (found?.VersionId !== expected) throw changedSince();
  };

  // Without new versions, a write takes the place of an old one.
  const keepOldVersions = async () => {
    if (await isSuspended(client(), address.bucketName)) await keepNullVersion(client(), address);
  };

  if (!before || before.isDeleteMarker) {
    if (isDeletion) throw codedError('NoSuchVersion', 'There is no earlier version of it any more.');
    await keepOldVersions();
    await checkNewest();
    const find = async () => {
      const found = await findObject(client(), address.bucketName, key);
      // Only after that look: what came between the two would go in its place.
      if (found) await checkNewest();
      return { isThere: !!found, condition: conditionToReplace(found) };
    };
    await asNewest(() => markDeleted(client, address, find));
    const [marker] = await listVersionsOf(client(), write, 1);
    const now = marker?.isDeleteMarker ? marker.VersionId : undefined;
    return { before: before?.VersionId, now, eTag: newest.ETag };
  }

  if (newest.isDeleteMarker && row[1] === before && (await removeMarker(client, write))) {
    // Somebody may have written another one at the last moment, which hides it now.
    await checkNewest(before.VersionId);
    return { before: before.VersionId, now: before.VersionId, eTag: before.ETag };
  }
  if (before.VersionId !== 'null') await keepOldVersions();
  const beforeWriting = async () => {
    await checkNewest();
    return conditionToReplace(newest.isDeleteMarker ? undefined : newest);
  };
  const old = { ...address, versionId: before.VersionId! };
  const { ETag: eTag, VersionId } = await asNewest(() => copyVersion(client(), old, { beforeWriting }));
  return {
    before: before.VersionId,
    now: VersionId ?? (await listVersionsOf(client(), write, 1))[0]?.VersionId,
    eTag,
  };
}

/** Makes a deleted object visible again. Answers false for those who may remove no version, and can copy one instead. */
async function removeMarker(
  client: () => S3Client,
  { bucketName, key, versionId }: RecentWrite,
): Promise<boolean> {
  try {
    await client().send(new DeleteObjectCommand({ Bucket: bucketName, Key: key, VersionId: versionId }));
    return true;
  } catch (error) {
    if (isAccessDenied(error)) return false;
    throw error;
  }
}

async function asNewest<Result>(write: () => Promise<Result>): Promise<Result> {
  try {
    return await write();
  } catch (error) {
    throw isFailedCondition(error) ? changedSince() : error;
  }
}

const changedSince = () =>
  codedError('ChangedSince', 'It has been written again since. What is there now was left as it is.');
