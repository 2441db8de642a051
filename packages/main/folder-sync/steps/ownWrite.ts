import type { ObjectHead } from '../../s3/findObject.ts';
import { isOlder } from '../scan/hashEntries.ts';
import type { AnnouncedUpload } from '../store/announcedUploads.ts';
import { remoteBytesProvablyMatch } from './objectIdentity.ts';
import { keyOf, type RunScope } from './step.ts';
import { isNotedElsewhere } from './syncMetadata.ts';

/**
 * Whether an object holds just what this profile was sending from here when the program was ended, before it could note that. Then
 * it may be replaced by what the user has made of it since, but not by an older file.
 */
export function isOwnWrite(
  scope: Pick<RunScope, 'deviceId' | 'profile' | 'store' | 'oddKeys'>,
  relPath: string,
  found: ObjectHead,
  /** What is at the file's place now; nothing when that was deleted. */
  file?: Pick<AnnouncedUpload, 'size' | 'mtimeMs' | 'ctimeMs'>,
): boolean {
  const { deviceId, profile, store } = scope;
  const { 'device-id': writer, 'profile-id': profileId } = found.Metadata ?? {};
  if (writer !== deviceId || profileId !== profile.id) return false;
  // The user is still to decide, also when the file was edited since.
  if (isNotedElsewhere(found, keyOf(scope, relPath)) || store.conflicts.hasConflict(profile.id, relPath))
    return false;
  return store.announcedUploads
    .list(profile.id, relPath)
    .some((sent) => remoteBytesProvablyMatch(found, sent.md5, sent.size) && !(file && isOlder(file, sent)));
}
