import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';

/** Which files and objects a profile is about: what is known of its files holds only as long as this is the same. */
export function syncScopeOf(profile: FolderSyncProfile): string {
  const { localPath, symlinkPolicy = 'skip', bucketName, s3Prefix, region } = profile;
  const { excludePatterns = [], includePatterns = [] } = profile;
  return JSON.stringify([
    localPath,
    symlinkPolicy,
    bucketName,
    s3Prefix,
    region,
    excludePatterns.toSorted(),
    includePatterns.toSorted(),
  ]);
}
