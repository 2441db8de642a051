import type { SeenConflict, SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { isSameETag } from '../../s3/eTags.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import type { InConflict, RunScope } from './step.ts';

/** Says what was found in place of the object that a file was last in step with. `md5` is of the file. */
export function inConflict(
  { profile }: Pick<RunScope, 'profile'>,
  { relPath, md5 }: { relPath: string; md5: string },
  { ETag, LastModified, Metadata }: ObjectHead,
): InConflict {
  return {
    kind: 'conflict',
    conflict: {
      profileId: profile.id,
      relPath,
      localMd5: md5,
      remoteMd5: Metadata?.['content-md5'] ?? null,
      remoteDeviceId: Metadata?.['device-id'] ?? null,
      remoteLastModified: LastModified?.getTime() ?? null,
      remoteEtag: ETag ?? null,
      detectedAt: Date.now(),
      kind: 'multi-device',
    },
  };
}

/** In the record of an object that is gone. */
export const remotelyDeleted = {
  remoteMd5: null,
  remoteDeviceId: null,
  remoteLastModified: null,
  remoteEtag: null,
  kind: 'remote-deleted',
} as const;

/** Whether the user would be asked the same again. What is known of the object's content does not count: its ETag tells more. */
export function isSameConflict(one: SeenConflict, other: SyncConflict | undefined): boolean {
  const facts = ['kind', 'localMd5', 'remoteEtag'] as const;
  return other !== undefined && facts.every((fact) => one[fact] === other[fact]);
}

/** Whether an object still is the one that the user was told of. */
export function isReviewed(
  { ETag, LastModified, Metadata }: ObjectHead,
  { kind, remoteEtag, remoteMd5, remoteLastModified }: SyncConflict,
): boolean {
  if (kind === 'remote-deleted') return false;
  if (remoteEtag) return isSameETag(ETag, remoteEtag);
  if (!LastModified || (remoteMd5 && remoteMd5 !== Metadata?.['content-md5'])) return false;
  // Only a listing knows times to more than whole seconds.
  return Math.trunc(LastModified.getTime() / 1000) === Math.trunc((remoteLastModified ?? 0) / 1000);
}
