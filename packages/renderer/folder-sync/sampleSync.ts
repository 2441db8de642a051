/*
 * Answers folder sync requests in tests from plain fields. Each answer is put together when it is
 * requested, so a test can change or replace a field at any time and the next request shows it.
 * Conflicts lie in one flat list, from which `#conflictsOf` picks those of a profile.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { PendingSync } from '@corvane/bridge/folder-sync/events.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { SyncDryRun, SyncState } from '@corvane/bridge/folder-sync/runs.ts';

/** A profile that is in step. */
export function sampleProfile(name: string, more: Partial<FolderSyncProfile> = {}): FolderSyncProfile {
  // `more` comes last and so wins over each default. Without it, the name `Docs` gives the id
  // `Docs` and the prefix `docs`.
  return {
    id: name,
    name,
    localPath: `/home/ana/${name}`,
    bucketName: 'backup',
    s3Prefix: name.toLowerCase(),
    region: 'eu-west-1',
    enabled: true,
    autoSync: true,
    excludePatterns: [],
    firstRunConfirmed: true,
    lastSyncAt: '2026-03-01T09:00:00.000Z',
    lastSyncStatus: 'success',
    lastSyncError: null,
    createdAt: '2026-02-01T09:00:00.000Z',
    ...more,
  };
}

/** What the main process knows, as tests change it, and the requests that read it. */
export class SampleSync {
  profiles: FolderSyncProfile[] = [];
  conflicts: SyncConflict[] = [];
  plans: PendingSync[] = [];
  polledIds: string[] = [];
  uncheckedIds: string[] = [];
  state: SyncState = { globalProgress: null, fileQueue: [], progress: [], pullProblems: [] };
  dryRun: Partial<SyncDryRun> = {};

  /**
   * The arrow functions hold on to the sample's `this`, so they still read its fields after `api`
   * has been spread into another object.
   */
  readonly api: Partial<Api> = {
    folderSyncGetProfiles: async () => ({ profiles: this.profiles }),
    // The list is cut to 100 conflicts for each profile, but the counts are not: of 130 conflicts,
    // 100 are listed and `total` says 130. Conflicts of a profile that is not in `profiles` appear
    // in neither.
    folderSyncGetAllConflicts: async () => ({
      conflicts: this.profiles.flatMap(({ id }) => this.#conflictsOf(id).slice(0, 100)),
      counts: this.profiles.map(({ id }) => ({
        profileId: id,
        total: this.#conflictsOf(id).length,
        remotelyDeleted: this.#conflictsOf(id).filter(({ kind }) => kind === 'remote-deleted').length,
      })),
    }),
    folderSyncGetConflicts: async (id) => ({ conflicts: this.#conflictsOf(id) }),
    folderSyncGetAllPendingConfirmations: async () => ({ plans: this.plans }),
    folderSyncGetPollingModeProfiles: async () => ({
      profileIds: this.polledIds,
      uncheckedIds: this.uncheckedIds,
    }),
    folderSyncGetOtherDeviceProfiles: async () => ({ available: false, signedIn: false, profiles: [] }),
    folderSyncGetSyncState: async () => this.state,
    // Succeeds with nothing to do, unless a test sets some fields of `dryRun`, which override
    // these.
    folderSyncDryRun: async (profileId) => ({
      profileId,
      ok: true,
      filesToUpload: 0,
      filesToDelete: 0,
      bytesToUpload: 0,
      truncated: false,
      sample: [],
      ...this.dryRun,
    }),
  };

  #conflictsOf(id: string): SyncConflict[] {
    return this.conflicts.filter(({ profileId }) => profileId === id);
  }
}
