/*
 * Carries folder sync's news to the main window, with all of it passing through one typed sender.
 * The names of events are looked up in the bridge's declaration, which also fixes the payload that
 * each accepts.
 */
import type { PayloadOf } from '@corvane/bridge/declare.ts';
import { folderSyncEvents } from '@corvane/bridge/folder-sync/events.ts';
import { push } from '../../bridge.ts';
import { isOwn } from '../ownProfiles.ts';
import type { FolderSyncServices } from '../services.ts';
import type { SyncStore } from '../store/syncStore.ts';

type Topic = typeof folderSyncEvents;

/** What the window hears of folder sync. */
export interface SyncEvents {
  push<Name extends keyof Topic>(event: Name, payload: PayloadOf<Topic[Name]>): void;
  /** Sends the signed-in account's profiles as they stand. */
  profilesChanged(): void;
  /** Tells the user of something that concerns one profile. */
  error(profileId: string, message: string, code?: string): void;
}

export function createSyncEvents(
  services: Pick<FolderSyncServices, 'getMainWindow' | 'identity'>,
  { profiles }: Pick<SyncStore, 'profiles'>,
): SyncEvents {
  // The window is asked for at each event, so one that was opened later is still reached; without
  // a window, the page is undefined.
  const send: SyncEvents['push'] = (event, payload) =>
    push<unknown>(services.getMainWindow()?.page, folderSyncEvents[event], payload);
  return {
    push: send,
    profilesChanged: () =>
      send(
        'onFolderSyncProfilesChanged',
        profiles.getProfiles().filter((profile) => isOwn(profile, services)),
      ),
    // An undefined or empty code leaves the key out of the payload altogether.
    error: (profileId, message, code) =>
      send('onFolderSyncError', { profileId, message, ...(code && { code }) }),
  };
}
