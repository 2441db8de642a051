import type { SyncConflict } from '@corvane/bridge/folder-sync/events.ts';

/** Files whose two sides await the user's decision, one record for each. The newest come first. */
export interface Conflicts {
  recordConflict(conflict: SyncConflict): void;
  clearConflict(profileId: string, relPath: string): void;
  clearConflictsForProfile(profileId: string): void;
  listConflictsForProfile(profileId: string): SyncConflict[];
  listAllConflicts(): SyncConflict[];
}
