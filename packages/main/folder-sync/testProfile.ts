/*
 * Builds a complete sync profile from fixed values, so that a test names only the folder and
 * whatever matters to it.
 */
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';

/** For tests: a profile whose first run may begin by itself. */
export function testProfile(localPath: string, changes: Partial<FolderSyncProfile> = {}): FolderSyncProfile {
  // The changes are spread last, so they win over each default, even over localPath.
  return {
    id: 'photos',
    name: 'Photos',
    localPath,
    bucketName: 'photos',
    s3Prefix: 'copy',
    region: 'us-east-1',
    enabled: true,
    autoSync: true,
    excludePatterns: [],
    deleteRemoteOnLocalDelete: true,
    firstRunConfirmed: true,
    lastSyncAt: null,
    lastSyncStatus: null,
    lastSyncError: null,
    accountIdentifier: 'work',
    createdAt: '2026-01-02T03:04:05.678Z',
    ...changes,
  };
}
