import type { ConflictChoice } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { Activity } from '../run/profileWork.ts';
import { type ActionParts, actOnFolder, type FolderAction } from './folderAction.ts';
import { CopyRemainsError, keepBoth } from './keepBoth.ts';
import { keepLocal } from './keepLocal.ts';
import { keepRemote } from './keepRemote.ts';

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

/** Resolves one conflict after the other, while nothing else is done to the profile. Never fails. */
export async function resolveConflicts(
  parts: ActionParts,
  profile: FolderSyncProfile,
  relPaths: readonly string[],
  choice: ConflictChoice,
): Promise<Resolution[]> {
  const failAll = (error: string) => relPaths.map((relPath): Resolution => ({ relPath, error }));
  const resolutions: Resolution[] = [];
  try {
    const acted = await actOnFolder(parts, profile, async (action) => {
      for (const relPath of relPaths) resolutions.push(await resolve(parts, action, relPath, choice));
    });
    if (!acted) return failAll(busyReasons[parts.engine.busyWith(profile.id) ?? 'conflict action']);
  } catch (error) {
    if (resolutions.length < relPaths.length) return failAll(messageOf(error) || 'Resolution failed');
  }
  if (choice === 'local' && resolutions.some(({ error }) => !error))
    void parts.engine.syncProfile(profile.id, 'asked');
  return resolutions;
}

async function resolve(
  { store, engine }: ActionParts,
  action: FolderAction,
  relPath: string,
  choice: ConflictChoice,
): Promise<Resolution> {
  const { signal } = action.control;
  try {
    signal.throwIfAborted();
    const conflict = store.conflicts.getConflict(action.scope.profile.id, relPath);
    if (!conflict) throw new Error('Conflict no longer exists; refresh and try again');
    if (choice === 'both') return { relPath, keptLocalPath: await keepBoth(action, conflict) };
    if (choice === 'local') await keepLocal(action, conflict, engine.approvedUploads);
    else await keepRemote(action, conflict);
    return { relPath };
  } catch (error) {
    const reason = signal.aborted ? signal.reason : error;
    return {
      relPath,
      error: messageOf(reason) || 'Resolution failed',
      ...(error instanceof CopyRemainsError && { keptLocalPath: error.keptLocalPath, error: error.message }),
    };
  }
}
