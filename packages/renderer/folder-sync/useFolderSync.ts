import type { ConflictCount, SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncError, PendingSync } from '@corvane/bridge/folder-sync/events.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { SyncState } from '@corvane/bridge/folder-sync/runs.ts';
import { useRead } from '../requests/index.ts';
import { refusable } from './refusable.ts';

/** What the cached answers about the profiles, and about what runs, are called. */
export const profilesKey = ['folderSyncProfiles'];
export const runsKey = ['folderSyncRuns'];

/** The signed-in account's profiles, and what waits for the user. */
export interface FolderSync {
  profiles: FolderSyncProfile[];
  /** The newest of each profile. */
  conflicts: SyncConflict[];
  /** How many conflicts there are. */
  conflictCounts: ConflictCount[];
  plans: PendingSync[];
  /** The profiles whose folders are looked through now and then, as they cannot be watched. */
  polledIds: string[];
  /** The profiles whose folders may hold changes that no run has looked for yet. */
  uncheckedIds: string[];
}

/**
 * The signed-in account's profiles, with what waits for the user. They are read together: a profile whose conflicts are not
 * known would look in step.
 */
export function useFolderSyncProfiles() {
  return useRead({
    key: profilesKey,
    async request() {
      const [listed, { conflicts, counts }, { plans }, { profileIds, uncheckedIds }] = await Promise.all([
        refusable(api.folderSyncGetProfiles()),
        api.folderSyncGetAllConflicts(),
        api.folderSyncGetAllPendingConfirmations(),
        api.folderSyncGetPollingModeProfiles(),
      ]);
      return { ...listed, conflicts, conflictCounts: counts, plans, polledIds: profileIds, uncheckedIds };
    },
    isGlobal: true,
    staleTime: 0,
    gcTime: 0,
  });
}

export interface ToldError extends FolderSyncError {
  /** When the profile had been synced last: the next time that all is in step, it is over. */
  lastSyncAt: string | null;
}

/** What runs now, and what the user was told of it. */
export interface SyncRuns extends SyncState {
  errors: ToldError[];
}

/** What runs now; `useFolderSyncEvents` keeps it up to date. Who selects a part is drawn anew only when that changes. */
export function useSyncRuns<Part>(select: (runs: SyncRuns) => Part): Part | undefined {
  const reading = useRead({
    key: runsKey,
    request: async (): Promise<SyncRuns> => ({ ...(await api.folderSyncGetSyncState()), errors: [] }),
    isGlobal: true,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
    select,
  });
  return (reading as { data?: Part }).data;
}
