import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { SyncDryRun } from '@corvane/bridge/folder-sync/runs.ts';
import {
  bytesPerSecondSamplesFromHistory,
  estimateUploadCost,
  estimateUploadTimeSeconds,
} from '../../cost/index.ts';
import { seemsUnchanged } from '../scan/hashEntries.ts';
import { scanFolder } from '../scan/scanFolder.ts';
import { SyncedFolder } from '../scan/syncedFolder.ts';
import type { SyncStore } from '../store/syncStore.ts';
import { mirrorsDeletions } from './planPush.ts';

/** How many files of a plan the user sees. */
const sampleSize = 25;
/** How many runs tell how long the next one will take. */
const recentRuns = 10;

/**
 * Says what a profile's next run would do, from the folder and what is known of it alone: no file is read, nothing sent and
 * nothing changed. So a file that was touched or has moved counts as an upload. Fails when the folder cannot be looked through.
 */
export async function dryRunProfile(
  store: Pick<SyncStore, 'hashCaches' | 'history' | 'databasePath' | 'replaceIfDamaged'>,
  profile: FolderSyncProfile,
  signal: AbortSignal,
): Promise<SyncDryRun> {
  const { id: profileId, localPath, region } = profile;
  await SyncedFolder.find(localPath, store.hashCaches.countHashEntries(profileId) > 0);
  const scan = await scanFolder(profile, { store, signal });
  const files = scan.changed.filter((file) => !file.cached || !seemsUnchanged(file, file.cached));
  const uploads = [...scan.newEmptyFolders.map((relPath) => ({ relPath, size: 0 })), ...files];
  const deletions = mirrorsDeletions(profile) ? scan.missing : [];
  const bytesToUpload = uploads.reduce((sum, { size }) => sum + size, 0);
  const speeds = bytesPerSecondSamplesFromHistory(store.history.getSyncHistory(profileId, recentRuns));
  return {
    profileId,
    ok: true,
    filesToUpload: uploads.length,
    filesToDelete: deletions.length,
    bytesToUpload,
    truncated: scan.truncated,
    sample: [
      ...uploads
        .slice(0, sampleSize)
        .map(({ relPath, size }) => ({ relPath, size, action: 'upload' as const })),
      ...deletions
        .slice(0, sampleSize)
        .map(({ relPath }) => ({ relPath, size: 0, action: 'delete' as const })),
    ].slice(0, sampleSize),
    costEstimate: estimateUploadCost({ bytes: bytesToUpload, fileCount: uploads.length, region }),
    estimatedSeconds: estimateUploadTimeSeconds(bytesToUpload, speeds) ?? null,
  };
}
