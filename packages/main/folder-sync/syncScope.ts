import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';

/** What a profile keeps in step: what is known of its files holds only as long as this is the same. */
export function syncPlacesOf({ localPath, bucketName, s3Prefix, region }: FolderSyncProfile): string {
  return JSON.stringify([localPath, bucketName, s3Prefix, region]);
}

/** Which files and objects a profile is about. A run that has begun with others cannot go on. */
export function syncScopeOf(profile: FolderSyncProfile): string {
  const { symlinkPolicy = 'skip', excludePatterns = [], includePatterns = [] } = profile;
  const patterns = [excludePatterns.toSorted(), includePatterns.toSorted()];
  return JSON.stringify([syncPlacesOf(profile), symlinkPolicy, patterns]);
}
