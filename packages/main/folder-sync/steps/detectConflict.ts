import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { withProof } from '../../s3/copying/contentChecks.ts';
import { findObject, type ObjectHead } from '../../s3/findObject.ts';
import type { PlannedUpload } from '../plan/planPush.ts';
import { inConflict, isReviewed, remotelyDeleted } from './inConflict.ts';
import {
  hasDoubtfulNotes,
  hasNotedSha256,
  isStillSynced,
  remoteBytesProvablyMatch,
} from './objectIdentity.ts';
import { isOwnWrite } from './ownWrite.ts';
import { type InConflict, keyOf, type RunScope } from './step.ts';

/**
 * `identical`: the bucket has these bytes. `no-conflict`: what was found, if anything, may be replaced, but nothing that comes
 * to its place meanwhile.
 */
export type Decision =
  | { kind: 'identical'; found: ObjectHead }
  | { kind: 'no-conflict'; found: ObjectHead | undefined }
  | InConflict;

/** Looks whether an upload would overwrite what somebody else has written since the file was last in step with its object. */
export async function detectConflict(
  scope: Omit<RunScope, 'folder' | 'bucket'>,
  upload: Pick<PlannedUpload, 'relPath' | 'absolutePath' | 'md5' | 'size' | 'mtimeMs' | 'ctimeMs' | 'cached'>,
  signal: AbortSignal,
  /** What the user has agreed to overwrite. */
  approved?: SyncConflict,
): Promise<Decision> {
  const { client, profile } = scope;
  const { relPath, md5, size, cached } = upload;
  const key = keyOf(scope, relPath);
  const look = (more = {}) => findObject(client, profile.bucketName, key, more);
  const found = await withProof(await look(), look);
  if (!found) {
    if (!approved || approved.kind === 'remote-deleted') return { kind: 'no-conflict', found };
    return { kind: 'conflict', conflict: { ...approved, ...remotelyDeleted, detectedAt: Date.now() } };
  }
  if (!found.ETag) throw new Error(`S3 HEAD did not return an ETag for ${key}`);
  if (approved) {
    if (isReviewed(found, approved)) return { kind: 'no-conflict', found };
  } else {
    if (!hasDoubtfulNotes(found, cached) && remoteBytesProvablyMatch(found, md5, size))
      return { kind: 'identical', found };
    if ((cached && isStillSynced(found, cached)) || isOwnWrite(scope, relPath, found, upload))
      return { kind: 'no-conflict', found };
    // The user has uploaded the folder before it was synced.
    if (!cached && (await hasNotedSha256(found, upload, signal))) return { kind: 'identical', found };
  }
  return inConflict(scope, { relPath, md5 }, found);
}
