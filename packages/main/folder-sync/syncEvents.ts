import type { PayloadOf } from '@corvane/bridge/declare.ts';
import { folderSyncEvents, type GlobalSyncProgress } from '@corvane/bridge/folder-sync/events.ts';
import { push } from '../requests/bridge.ts';
import { isForeign, ownProfiles } from './ownProfiles.ts';
import type { FolderSyncServices } from './services.ts';
import type { SyncStore } from './store/syncStore.ts';

type Topic = typeof folderSyncEvents;

/** Events after which other things may wait for the user than before. Conflicts are found in runs, which end with one. */
const turns: ReadonlySet<keyof Topic> = new Set([
  'onFolderSyncProfilesChanged',
  'onFolderSyncProgress',
  'onFolderSyncPullProblems',
  'onFolderSyncPendingConfirmation',
]);

/** What the window hears of folder sync: nothing of what runs of others still do after a sign-in. */
export interface SyncEvents {
  push<Name extends keyof Topic>(event: Name, payload: PayloadOf<Topic[Name]>): void;
  /** Sends the signed-in account's profiles as they stand. */
  profilesChanged(): void;
  /** Tells the user of something that concerns one profile. */
  error(profileId: string, message: string, code?: string): void;
}

/** `onTurn` is called when other things may wait for the user than before. */
export function createSyncEvents(
  services: Pick<FolderSyncServices, 'getMainWindow' | 'identity' | 'status'>,
  store: Pick<SyncStore, 'profiles'>,
  onTurn: () => void,
): SyncEvents {
  const send: SyncEvents['push'] = (event, payload) => {
    const profileId = payload && 'profileId' in payload ? payload.profileId : undefined;
    if (profileId !== undefined && isForeign(profileId, services, store)) return;
    push<unknown>(services.getMainWindow()?.page, folderSyncEvents[event], payload);
    if (event === 'onFolderSyncGlobalProgress')
      services.status?.showSyncProgress(payload as GlobalSyncProgress | null);
    if (turns.has(event)) onTurn();
  };
  return {
    push: send,
    profilesChanged: () => send('onFolderSyncProfilesChanged', ownProfiles(services, store)),
    error: (profileId, message, code) =>
      send('onFolderSyncError', { profileId, message, ...(code && { code }) }),
  };
}
