import type { GlobalSyncProgress, PendingSync, QueuedFile } from '@corvane/bridge/folder-sync/events.ts';
import type { SyncHistoryEntry } from '@corvane/bridge/folder-sync/history.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { Outcome } from '@corvane/bridge/folder-sync/runs.ts';
import type { FolderSyncServices } from '../services.ts';
import type { SyncStore } from '../store/syncStore.ts';
import type { SyncEvents } from './syncEvents.ts';

export type StopMode = 'pause' | 'cancel';

/** Why a run begins: those that nobody has asked for are quiet and keep to the profile's hours. */
export type RunCause = 'asked' | 'automatic';

/** How a run has ended. */
export interface LastRun {
  status: Exclude<SyncHistoryEntry['status'], 'running'>;
  /** In milliseconds since 1970. */
  endedAt: number;
}

/** Begins and ends all runs, at most one at a time for each profile. */
export class FolderSyncEngine {
  constructor(_services: FolderSyncServices, _store: SyncStore, _events: SyncEvents) {}

  /** Returns when the run has ended, however it did. While the profile is busy the run is owed, and follows once. */
  syncProfile(_profileId: string, _cause: RunCause): Promise<void> {
    throw new Error('To be built');
  }

  /** Keeps runs of a profile away while other work on it goes on; answers nothing when it is busy. */
  claim(_profileId: string, _work: (signal: AbortSignal) => Promise<void>): Promise<void> | undefined {
    throw new Error('To be built');
  }

  /** Returns when the profile's run has stopped, or after 5 seconds. A pause keeps what large files have sent. */
  stopSync(_profileId: string, _mode: StopMode): Promise<void> {
    throw new Error('To be built');
  }

  stopAllSyncs(_mode: StopMode): Promise<void> {
    throw new Error('To be built');
  }

  cancelFile(_profileId: string, _relPath: string): Promise<void> {
    throw new Error('To be built');
  }

  isBusy(_profileId: string): boolean {
    throw new Error('To be built');
  }

  /** For whoever begins runs: nothing before a profile's first one in this session. */
  getLastRun(_profileId: string): LastRun | undefined {
    throw new Error('To be built');
  }

  hasActiveSyncs(): boolean {
    throw new Error('To be built');
  }

  /** Changes a profile's record and tells the window. */
  updateProfile(_id: string, _changes: Partial<FolderSyncProfile>): FolderSyncProfile | undefined {
    throw new Error('To be built');
  }

  /** For a window that opens during a run. */
  getSyncState(): { globalProgress: GlobalSyncProgress | null; fileQueue: QueuedFile[] } {
    throw new Error('To be built');
  }

  /** The plans that wait for the user's consent. */
  getPendingConfirmations(): PendingSync[] {
    throw new Error('To be built');
  }

  confirmPendingSync(_profileId: string): Outcome {
    throw new Error('To be built');
  }

  cancelPendingSync(_profileId: string): Outcome {
    throw new Error('To be built');
  }

  /** Forgets what it keeps in memory for a profile that is deleted. */
  forget(_profileId: string): void {
    throw new Error('To be built');
  }
}
