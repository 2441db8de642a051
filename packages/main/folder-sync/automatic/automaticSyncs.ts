import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { FolderSyncEngine, StopMode } from '../run/folderSyncEngine.ts';
import type { SyncEvents } from '../run/syncEvents.ts';
import type { FolderSyncServices } from '../services.ts';
import type { InterruptedUploads } from '../steps/interruptedUploads.ts';
import type { SyncStore } from '../store/syncStore.ts';

export interface AutomaticSyncParts {
  services: FolderSyncServices;
  store: SyncStore;
  engine: FolderSyncEngine;
  events: SyncEvents;
  interruptedUploads: InterruptedUploads;
}

/** Begins runs that nobody asks for: after a change in a folder, a sign-in or a sleep, and now and then to make sure. */
export class AutomaticSyncs {
  constructor(_parts: AutomaticSyncParts) {}

  /**
   * Brings what runs by itself for a profile in line with its record: it is watched if it is enabled, syncs by itself and its
   * first run was confirmed.
   */
  arm(_profile: FolderSyncProfile): void {
    throw new Error('To be built');
  }

  /** Ends all that runs by itself for a profile, and its run. */
  disarm(_profileId: string, _mode: StopMode): Promise<void> {
    throw new Error('To be built');
  }

  /** Those whose folders are looked through again and again, as they cannot be watched. */
  getPollingModeProfileIds(): string[] {
    throw new Error('To be built');
  }
}
