/*
 * Connects the window's requests about conflicts and file versions to the code that does the work.
 * Requests for one profile first look it up through the account, so an id that is not its own ends
 * in an error reply. Decisions must also carry what the user saw of each conflict, and are checked
 * before anything is resolved. Expected failures come back as replies in the usual shape with an
 * error added, so the window need not catch them.
 */
import {
  type BulkOutcome,
  type ConflictChoice,
  conflictRequests,
  type FileVersion,
  type SeenConflict,
} from '@corvane/bridge/folder-sync/conflicts.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isKey, isListOf, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { previewConflict } from '../conflicts/previewConflict.ts';
import { resolveConflicts } from '../conflicts/resolveConflicts.ts';
import type { FolderSync } from '../folderSync.ts';
import { listFileVersions } from '../versions/listFileVersions.ts';
import { restoreFileVersion } from '../versions/restoreFileVersion.ts';
import { AccountProfiles } from './accountProfiles.ts';

/**
 * Checked at run time because the type says nothing about what the window really sends.
 */
const choices: readonly ConflictChoice[] = ['local', 'remote', 'both'];
/** How many conflicts of a profile the window has at hand: there may be a hundred thousand. */
const mostShown = 100;
/** How many conflicts are resolved at a time. */
const most = 500;

/** Answers what the window asks about files that changed on two sides, and about their earlier versions. */
export function registerConflictRequests(requests: RequestRegistry, sync: FolderSync): void {
  const { conflicts } = sync.store;
  const account = new AccountProfiles(sync);
  const requireDecision = (choice: ConflictChoice, seen: SeenConflict[], count: number) => {
    requireInput(choices.includes(choice), `Unknown resolution choice: ${choice}`);
    // One seen entry must come with each decision, and each must be an object. Two paths with one
    // entry are refused as a whole.
    const isWhole = isListOf(isRecord)(seen) && seen.length === count;
    requireInput(isWhole, 'A decision must say which conflict was seen');
  };

  registerHandlers(
    requests,
    conflictRequests,
  )({
    folderSyncGetConflicts: ({ id }) =>
      account.answerFor(id, { conflicts: [] }, () => ({ conflicts: conflicts.listConflictsForProfile(id) })),

    folderSyncGetAllConflicts() {
      const ids = account.list().map(({ id }) => id);
      // Both lists follow the order of the account's profiles, so the second count belongs to the
      // second profile. With 250 conflicts in a profile, up to 100 rows come back but its count is
      // still 250, which tells the window that more exist.
      return {
        conflicts: ids.flatMap((id) => conflicts.listConflictsForProfile(id, mostShown)),
        counts: ids.map((id) => conflicts.countConflicts(id)),
      };
    },

    folderSyncPreviewConflict({ id, relPath }) {
      const nothing = { ok: false, relPath, localBinary: false, remoteBinary: false, truncated: false };
      return account.answerFor(id, nothing, (profile) => previewConflict(sync, profile, relPath));
    },

    folderSyncResolveConflict: ({ id, relPath, choice, seen }) =>
      account.answerFor(id, { ok: false }, async (profile) => {
        // A single decision is wrapped in a list to pass the same check as a bulk one, so a
        // missing entry is refused here too.
        requireDecision(choice, [seen], 1);
        const [resolution] = await resolveConflicts(sync, profile, new Map([[relPath, seen]]), choice);
        // The map holds one path, so one resolution is expected, and the assertion relies on that.
        const { error, keptLocalPath } = resolution!;
        return { ok: !error, ...(error && { error }), ...(keptLocalPath && { keptLocalPath }) };
      }),

    async folderSyncResolveConflictsBulk({ id, relPaths, choice, seen }): Promise<BulkOutcome> {
      // Has its own try instead of the shared helper, because failures here are reported in a list
      // of paths and not in a single error field.
      try {
        const profile = account.get(id);
        const isList = isListOf(isKey)(relPaths) && relPaths.length > 0 && relPaths.length <= most;
        requireInput(isList, `Select between 1 and ${most} conflicts`);
        requireDecision(choice, seen, relPaths.length);
        // Pairs by position: the first path goes with the first seen entry. A path given twice
        // stays once in the map, with the later entry.
        const decided = new Map(relPaths.map((relPath, index) => [relPath, seen[index]!]));
        const resolutions = await resolveConflicts(sync, profile, decided, choice);
        // One failed path does not hide the others: five resolutions with two errors give ok
        // false, three resolved and two failed.
        const failed = resolutions.flatMap(({ relPath, error }) => (error ? { relPath, error } : []));
        return { ok: failed.length === 0, resolved: resolutions.length - failed.length, failed };
      } catch (error) {
        // A failure of the whole request is reported as one entry that belongs to no path.
        return { ok: false, resolved: 0, failed: [{ relPath: '', error: messageOf(error) }] };
      }
    },

    folderSyncListFileVersions: ({ id, relPath, limit = 20 }) =>
      account.answerFor<{ ok: boolean; versions: FileVersion[] }>(
        id,
        { ok: false, versions: [] },
        async (profile) => {
          // Obtained inside the callback, so an exception here becomes the error of the reply.
          const client = holdClient(sync.services)();
          const place = { profile, oddKeys: sync.store.hashCaches.getOddKeys(id) };
          return { ok: true, versions: await listFileVersions(client, place, relPath, limit) };
        },
      ),

    folderSyncRestoreFileVersion({ id, relPath, versionId, target, force }) {
      return account.answerFor(id, { ok: false }, (profile) => {
        requireInput(isKey(relPath) && isKey(versionId), 'relPath and versionId are required.');
        // Only a literal true forces; any other value that counts as true does not.
        return restoreFileVersion(sync, profile, { relPath, versionId, target, isForced: force === true });
      });
    },
  });
}
