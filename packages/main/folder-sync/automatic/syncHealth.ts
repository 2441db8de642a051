/*
 * Sums up conflicts, open confirmations, pending aborts and the state of the keys in one snapshot,
 * computed anew at each call. Conflicts and confirmations count only for the signed-in user's own
 * profiles, pending aborts for the whole store.
 */
import type { SyncHealth } from '@corvane/bridge/folder-sync/runs.ts';
import { isOwn } from '../ownProfiles.ts';
import type { FolderSyncEngine } from '../run/folderSyncEngine.ts';
import type { FolderSyncServices } from '../services.ts';
import type { SyncStore } from '../store/syncStore.ts';

/** In milliseconds: keys that end sooner count as expired. */
const leastTime = 60_000;

/** How folder sync stands for who is signed in. */
export function getSyncHealth({
  services,
  store,
  engine,
}: {
  services: Pick<FolderSyncServices, 'clients' | 'identity'>;
  store: Pick<SyncStore, 'profiles' | 'conflicts' | 'pendingAborts'>;
  engine: Pick<FolderSyncEngine, 'getPendingConfirmations'>;
}): SyncHealth {
  const profiles = store.profiles.getProfiles().filter((profile) => isOwn(profile, services));
  const conflicts = store.conflicts.countConflicts();
  // As a set, a profile with several plans counts once.
  const plans = new Set(engine.getPendingConfirmations().map(({ profileId }) => profileId));
  const expiresAt = services.clients.getCredentialsExpiresAt();
  // With nobody signed in staleCredentials is null, not false. An expiresAt of 0 counts as not
  // stale, while keys with exactly 60 seconds left already do.
  return {
    conflictCount: profiles.reduce((count, { id }) => count + (conflicts.get(id) ?? 0), 0),
    pendingConfirmationCount: profiles.filter(({ id }) => plans.has(id)).length,
    pendingAbortCount: store.pendingAborts.listAllPendingAborts().length,
    staleCredentials: services.identity.currentOwner()
      ? expiresAt > 0 && expiresAt - Date.now() <= leastTime
      : null,
  };
}
