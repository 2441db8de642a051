/*
 * Handles the window's requests to start, preview, confirm and cancel runs, and to read their
 * history, health and reports. The engine does the running; the handlers check input, choose the
 * order of steps and shape the replies. Most requests for one profile pass through the account's
 * helper, which turns an exception into a reply with an error. The first run needs care: the
 * user's consent is stored on the profile, either when a sync is asked for or after a suitable
 * first pull.
 */
import type { ReplyOf } from '@corvane/bridge/declare.ts';
import { type FolderSyncProfile, isFirstRunConfirmed } from '@corvane/bridge/folder-sync/profile.ts';
import { runRequests } from '@corvane/bridge/folder-sync/runs.ts';
import type { RequestRegistry } from '@corvane/shell';
import { replaceFile } from '@corvane/shell/storage/replaceFile.ts';
import { endOfRequest } from '../../connections/index.ts';
import { answer } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isText, requireInput } from '../../requests/inputs.ts';
import type { FolderSync } from '../folderSync.ts';
import { dryRunProfile } from '../plan/dryRunProfile.ts';
import { emptyPull } from '../pull/emptyPull.ts';
import { AccountProfiles } from './accountProfiles.ts';
import { getSyncHealth } from './syncHealth.ts';
import { syncReport } from './syncReport.ts';

/** Answers what the window asks about runs, and begins and ends runs. */
export function registerRunRequests(requests: RequestRegistry, sync: FolderSync): void {
  const { services, store, engine, automatic } = sync;
  const account = new AccountProfiles(sync);

  /** Whoever begins with the bucket's files has agreed to keep them in step, but not to send what else is in the folder. */
  const confirmAfterPull = async (profile: FolderSyncProfile) => {
    // Nothing keeps this controller, so the dry run cannot be aborted and goes on to its end.
    const { filesToUpload } = await dryRunProfile(store, profile, new AbortController().signal);
    // A single file left to upload means that the folder holds something the user has not agreed
    // to send, so the profile stays unconfirmed.
    if (filesToUpload > 0) return;
    account.update(profile.id, { firstRunConfirmed: true });
    automatic.begin(profile.id);
  };

  registerHandlers(
    requests,
    runRequests,
  )({
    folderSyncSyncNow: ({ id }) =>
      answer('The sync could not be started.', () => {
        // Asking for a sync counts as consent to the first run. The update also throws for a
        // profile that is not the account's, so it must come before the engine starts.
        account.update(id, { firstRunConfirmed: true });
        // Not awaited: the reply says that the run was asked for, not how it ended.
        void engine.syncProfile(id, 'asked');
        return {};
      }),

    folderSyncDryRun({ id }) {
      const counts = { filesToUpload: 0, filesToDelete: 0, bytesToUpload: 0 };
      const nothing = { profileId: id, ok: false, ...counts, truncated: false, sample: [] };
      // Uses the signal of the current request where there is one, and otherwise a signal that
      // never fires.
      const signal = endOfRequest()?.signal ?? new AbortController().signal;
      return account.answerFor(id, nothing, (profile) => dryRunProfile(store, profile, signal));
    },

    folderSyncPullFromS3: ({ id, paths }) =>
      account.answerFor(id, emptyPull, async (profile) => {
        const arePaths = Array.isArray(paths) && paths.every((path) => isText(path) && path.length <= 1000);
        // Leaving the paths out is allowed and is passed on as undefined. A list may have up to
        // 500 entries of up to 1000 characters each.
        const isAllowed = paths === undefined || (arePaths && paths.length <= 500);
        requireInput(isAllowed, 'paths must contain at most 500 relative path strings');
        // Comes after the check of the paths, so a refused request fails at once and does not wait
        // for the engine.
        await engine.untilFree(id);
        const result = await engine.pullProfile(id, 'asked', paths);
        // Consent follows only from a pull that succeeded, on a profile not yet confirmed that was
        // set up to begin with one. Profiles set to push or merge are not confirmed by pulling.
        if (result.ok && !isFirstRunConfirmed(profile) && profile.initialSyncMode === 'pull')
          await confirmAfterPull(profile);
        return result;
      }),

    async folderSyncCancelSync({ id }) {
      await engine.stopSync(id, 'cancel');
      return { success: true };
    },

    async folderSyncCancelAllSyncs() {
      await engine.stopAllSyncs('cancel');
      return { success: true };
    },

    async folderSyncCancelFile({ profileId, filePath }) {
      await engine.cancelFile(profileId, filePath);
      return { success: true };
    },

    folderSyncHasActiveSyncs: () => ({ active: engine.hasActiveSyncs() }),

    folderSyncGetSyncState: () => engine.getSyncState(),

    folderSyncGetPendingConfirmation: ({ id }) =>
      account.answerFor(id, { plan: null }, () => {
        const plan = engine.getPendingConfirmations().find(({ profileId }) => profileId === id);
        // No waiting plan is a normal answer, given as null without an error.
        return { plan: plan ?? null };
      }),

    // The engine's plans are narrowed to the account's profiles before they leave.
    folderSyncGetAllPendingConfirmations: () => ({ plans: account.select(engine.getPendingConfirmations()) }),

    folderSyncConfirmPendingSync: ({ id }) =>
      account.answerFor(id, { ok: false }, () => engine.confirmPendingSync(id)),

    folderSyncCancelPendingSync: ({ id }) =>
      account.answerFor(id, { ok: false }, () => engine.cancelPendingSync(id)),

    folderSyncGetSyncHistory: ({ id, limit }) =>
      account.answerFor(id, { history: [] }, () => ({ history: store.history.getSyncHistory(id, limit) })),

    folderSyncGetSyncFileHistory: ({ id, syncHistoryId, limit }) =>
      account.answerFor(id, { files: [] }, () => ({
        files: store.history.getSyncFileHistory(id, syncHistoryId, limit),
      })),

    folderSyncExportReport: ({ id, format }) =>
      account.answerFor<ReplyOf<typeof runRequests.folderSyncExportReport>>(
        id,
        { ok: false },
        async (profile) => {
          // Any format but 'csv' falls back to JSON. The same value sets the file's ending, the
          // dialog's filter and the kind of report.
          const extension = format === 'csv' ? 'csv' : 'json';
          // Each run of characters other than ASCII letters, digits, underscores and hyphens
          // becomes one hyphen in the suggested name: 'Tax & Bills' gives
          // 'Tax-Bills-sync-report.csv'.
          const chosen = await services.shell.dialogs.showSaveDialog({
            parent: services.getMainWindow(),
            title: 'Export Folder Sync report',
            defaultPath: `${profile.name.replace(/[^\w-]+/g, '-')}-sync-report.${extension}`,
            filters: [{ name: extension.toUpperCase(), extensions: [extension] }],
          });
          if (chosen.canceled) return { ok: false, canceled: true };
          // The report is built only after a place is chosen, so cancelling costs nothing. If
          // building or writing it throws, the reply carries the error.
          replaceFile(chosen.path, syncReport(store, profile, extension));
          return { ok: true, path: chosen.path };
        },
      ),

    folderSyncGetHealth: () => ({ health: getSyncHealth(sync, account) }),
  });
}
