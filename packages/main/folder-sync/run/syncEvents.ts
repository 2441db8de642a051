import type { PayloadOf } from '@corvane/bridge/declare.ts';
import type { folderSyncEvents } from '@corvane/bridge/folder-sync/events.ts';

type Topic = typeof folderSyncEvents;

/** What the window hears of folder sync. */
export interface SyncEvents {
  push<Name extends keyof Topic>(event: Name, payload: PayloadOf<Topic[Name]>): void;
  /** Sends the signed-in account's profiles as they stand. */
  profilesChanged(): void;
  /** Tells the user of something that concerns one profile. */
  error(profileId: string, message: string, code?: string): void;
}
