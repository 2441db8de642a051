/*
 * Carries out the user's choice for a set of conflicts and reports an outcome for each path.
 * `resolveConflicts` takes hold of the profile through `actOnFolder` and passes the conflicts one
 * by one to `resolve`. That compares what the user saw with what the store holds now, and hands
 * over to `keepBoth`, `keepLocal` or `keepRemote`. Errors become texts in the outcomes, so one
 * failed conflict does not stop those after it.
 */
import type { ConflictChoice, SeenConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { Activity } from '../run/profileWork.ts';
import { isSameConflict } from '../steps/inConflict.ts';
import { type ActionParts, actOnFolder, type FolderAction } from './folderAction.ts';
import { CopyRemainsError, keepBoth } from './keepBoth.ts';
import { keepLocal } from './keepLocal.ts';
import { keepRemote } from './keepRemote.ts';
import { localChange, remoteChange } from './refusals.ts';

/** What has become of one conflict. Without an `error` it is resolved. */
export interface Resolution {
  relPath: string;
  error?: string;
  /** Where the local file is now, too. */
  keptLocalPath?: string | undefined;
}

const busyReasons: Record<Activity, string> = {
  push: 'A sync is in progress. Wait for it to finish before resolving the conflict.',
  pull: 'A pull is in progress. Wait for it to finish before resolving the conflict.',
  recovery: 'Upload recovery is in progress. Wait for it to finish before resolving the conflict.',
  'conflict action': 'Another conflict action is in progress for this profile. Wait for it to finish.',
};

/**
 * Resolves one conflict after the other, while nothing else is done to the profile. `seen` has them by their paths, as they were
 * when the user decided. Never fails.
 */
export async function resolveConflicts(
  parts: ActionParts,
  profile: FolderSyncProfile,
  seen: ReadonlyMap<string, SeenConflict>,
  choice: ConflictChoice,
): Promise<Resolution[]> {
  const failAll = (error: string) => [...seen.keys()].map((relPath): Resolution => ({ relPath, error }));
  const resolutions: Resolution[] = [];
  try {
    const acted = await actOnFolder(parts, profile, async (action) => {
      for (const decided of seen) resolutions.push(await resolve(parts, action, decided, choice));
    });
    // Nothing was started here, so each path gets the same reason. The fallback covers work that
    // ended before `busyWith` was asked and left nothing to name.
    if (!acted) return failAll(busyReasons[parts.engine.busyWith(profile.id) ?? 'conflict action']);
  } catch (error) {
    // `resolve` catches its own failures, so this error comes from around it. Once each conflict
    // has its outcome, those outcomes are returned and the error is dropped.
    if (resolutions.length < seen.size) return failAll(messageOf(error) || 'Resolution failed');
  }
  // One success among several is enough to ask for a sync. It is not awaited: the outcomes do not
  // depend on it.
  if (choice === 'local' && resolutions.some(({ error }) => !error))
    void parts.engine.syncProfile(profile.id, 'asked');
  return resolutions;
}

async function resolve(
  { store, engine }: ActionParts,
  action: FolderAction,
  [relPath, seen]: [string, SeenConflict],
  choice: ConflictChoice,
): Promise<Resolution> {
  const { signal } = action.control;
  try {
    signal.throwIfAborted();
    const conflict = store.conflicts.getConflict(action.scope.profile.id, relPath);
    if (!conflict) throw new Error('Conflict no longer exists; refresh and try again');
    if (!isSameConflict(seen, conflict)) {
      // Takes the present `localMd5` into what was seen. If both then match, only the local
      // content differs; with any other difference the remote message is given, even if the local
      // file changed too.
      const isOnlyLocal = isSameConflict({ ...seen, localMd5: conflict.localMd5 }, conflict);
      throw new Error(isOnlyLocal ? localChange : remoteChange);
    }
    if (choice === 'both') return { relPath, keptLocalPath: await keepBoth(action, conflict) };
    if (choice === 'local') await keepLocal(action, conflict, engine.approvedUploads);
    else await keepRemote(action, conflict);
    return { relPath };
  } catch (error) {
    // After an abort, the error thrown may only be a consequence of it, so the signal's reason is
    // told instead.
    const reason = signal.aborted ? signal.reason : error;
    return {
      relPath,
      error: messageOf(reason) || 'Resolution failed',
      ...(error instanceof CopyRemainsError && { keptLocalPath: error.keptLocalPath, error: error.message }),
    };
  }
}
