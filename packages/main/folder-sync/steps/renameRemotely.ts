import { isFailedCondition } from '../../errors/awsErrors.ts';
import { isItself, verifyCopy } from '../../objects/index.ts';
import { contentMd5 } from '../../s3/copying/contentChecks.ts';
import { copyWithRights, finishCopy } from '../../s3/copying/copyObject.ts';
import { s3PartLimits } from '../../s3/copying/copyParts.ts';
import type { CopyTask } from '../../s3/copying/copyTask.ts';
import { readSource } from '../../s3/copying/readSource.ts';
import { findObject, type ObjectHead } from '../../s3/findObject.ts';
import { keepNullVersion } from '../../s3/versioning.ts';
import type { PlannedRename } from '../plan/planPush.ts';
import { isStillSynced } from './objectIdentity.ts';
import { removeRemotely } from './removeRemotely.ts';
import { renameNote, renameNoteOf } from './renameNote.ts';
import { keyOf, type RunScope, type StepControl, type Synced } from './step.ts';
import { syncMetadata, typeAfterMove } from './syncMetadata.ts';

/**
 * Moves an object within the bucket instead of sending its bytes again. Fails, and changes nothing that a later upload and
 * deletion would not put right, when the object is not the one that was synced or the server cannot copy it.
 */
export async function renameRemotely(
  scope: RunScope,
  { from, to }: PlannedRename,
  control: StepControl,
  limits = s3PartLimits,
): Promise<Synced> {
  const { client, profile, folder, bucket } = scope;
  const { bucketName } = profile;
  const { signal, onProgress } = control;
  const key = keyOf(scope, from.relPath);
  const destinationKey = keyOf(scope, to.relPath);

  signal.throwIfAborted();
  if (await folder.isPresent(from.relPath)) throw new Error('The file is back at its old place');
  const { source, acl } = await readSource(client, { bucketName, key }, bucket.readAcl);
  // An earlier version may have been brought back here alone: the object has other content than the file.
  const content = contentMd5(source) ?? source.Metadata?.['content-md5'];
  if (!isStillSynced(source, from.cached) || (content && content !== from.cached.md5))
    throw new Error('Rename source changed remotely since the last sync');
  // The copy would take the place of an older version.
  if (await bucket.isSuspended(client, bucketName))
    await keepNullVersion(client, { bucketName, key: destinationKey });

  const note = renameNoteOf(key, source.ETag);
  const copy = await copyOrFind({
    ...{ client, bucketName, sourceKey: key, destinationKey, acl, limits },
    source: {
      ...source,
      ContentType: typeAfterMove(source.ContentType, from.relPath, to.relPath),
      Metadata: { ...source.Metadata, ...(await syncMetadata(scope, to)), [renameNote]: note },
    },
    hasOwnDescription: true,
    failIfExists: true,
    isSuspended: bucket.isSuspended,
    onUpload: noteParts(scope, destinationKey),
    onProgress({ progressPercent }) {
      signal.throwIfAborted();
      onProgress((to.size * progressPercent) / 100);
    },
  });
  if (!copy) return { kind: 'synced', eTag: source.ETag, isWritten: false };
  const { kind } = await removeRemotely(scope, from, control);
  if (kind !== 'removed') throw new Error('The object was copied, but the old one is still needed');
  return { kind: 'synced', eTag: copy.ETag, isWritten: true };
}

/**
 * Makes a copy. What an earlier run has made and not told of is taken for it. Answers nothing when there is nothing to copy, as
 * the server takes "Foo" and "foo" for one object.
 */
async function copyOrFind(task: CopyTask): Promise<ObjectHead | undefined> {
  const { client, bucketName, sourceKey: key, destinationKey, source, onUpload } = task;
  let lacks: string | undefined;
  let refusal: unknown;
  try {
    ({ lacks } = await copyWithRights(task));
    onUpload?.(undefined);
  } catch (error) {
    if (!isFailedCondition(error)) throw error;
    refusal = error;
  }
  const copy = await findObject(client, bucketName, destinationKey);
  if (copy && refusal) {
    if (copy.Metadata?.[renameNote] !== source.Metadata?.[renameNote]) {
      const isOneObject = client.config.isCustomEndpoint && isItself({ key, destinationKey }, source, copy);
      if (isOneObject) return undefined;
      throw refusal;
    }
    lacks = await finishCopy(task, copy);
  }
  if (!copy || !verifyCopy(source, copy)) throw refusal ?? new Error('The copy is not like its source');
  // An upload would lack even more.
  if (lacks) console.warn(`[folderSync] ${key} was moved without ${lacks}`);
  return copy;
}

/** In milliseconds; longer than any copy takes. */
const day = 24 * 60 * 60 * 1000;

/** Has the parts of a copy thrown away if the program is ended before it is whole. */
function noteParts({ store, services, profile, owner }: RunScope, s3Key: string) {
  let noted: string | undefined;
  return (uploadId: string | undefined) => {
    if (noted) store.pendingAborts.removePendingAbort(profile.id, noted);
    noted = uploadId;
    if (!uploadId) return;
    const createdAt = Date.now();
    store.pendingAborts.addPendingAbort({
      ...{ profileId: profile.id, uploadId, bucket: profile.bucketName, s3Key, region: profile.region },
      ...{ attempts: 0, nextAttemptAt: createdAt + day, lastError: null, createdAt },
      endpoint: owner.endpoint,
      accountIdentifier: services.identity.accountIdentifiers()[0] ?? null,
    });
  };
}
