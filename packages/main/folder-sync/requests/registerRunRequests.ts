import type { ReplyOf } from '@corvane/bridge/declare.ts';
import { conflictRequests } from '@corvane/bridge/folder-sync/conflicts.ts';
import { runRequests } from '@corvane/bridge/folder-sync/runs.ts';
import type { RequestRegistry } from '@corvane/shell';
import { replaceFile } from '@corvane/shell/storage/replaceFile.ts';
import { answer } from '../../answer.ts';
import { registerHandler, registerHandlers } from '../../bridge.ts';
import { endOfRequest } from '../../connections/index.ts';
import { messageOf } from '../../messageOf.ts';
import { getSyncHealth } from '../automatic/syncHealth.ts';
import type { FolderSync } from '../folderSync.ts';
import { dryRunProfile } from '../plan/dryRunProfile.ts';
import { AccountProfiles } from './accountProfiles.ts';
import { syncReport } from './syncReport.ts';

const { folderSyncPullFromS3: _pull, ...answered } = runRequests;

/** Answers what the window asks about runs and their conflicts, and begins and ends runs. */
export function registerRunRequests(requests: RequestRegistry, sync: FolderSync): void {
  const { services, store, engine, automatic } = sync;
  const account = new AccountProfiles(sync);
  /** Answers for a profile of this account; else with why there is none, and `nothing`. */
  const answerFor = async <Reply extends object>(
    id: string,
    nothing: NoInfer<Reply>,
    work: () => Reply | Promise<Reply>,
  ): Promise<Reply & { error?: string }> => {
    try {
      account.get(id);
    } catch (error) {
      return { ...nothing, error: messageOf(error) };
    }
    return await work();
  };
  /** Those of this account. */
  const own = <Row extends { profileId: string }>(rows: readonly Row[]): Row[] => {
    const ids = new Set(account.list().map(({ id }) => id));
    return rows.filter(({ profileId }) => ids.has(profileId));
  };

  registerHandlers(
    requests,
    answered,
  )({
    folderSyncSyncNow: ({ id }) =>
      answer('The sync could not be started.', () => {
        account.get(id);
        const confirmed = { firstRunConfirmed: true, accountIdentifier: account.requireName() };
        const profile = engine.updateProfile(id, confirmed);
        if (profile) automatic.arm(profile);
        void engine.syncProfile(id, 'asked');
        return {};
      }),

    folderSyncDryRun({ id }) {
      const counts = { filesToUpload: 0, filesToDelete: 0, bytesToUpload: 0 };
      const nothing = { profileId: id, ok: false, ...counts, truncated: false, sample: [] };
      const signal = endOfRequest()?.signal ?? new AbortController().signal;
      return answerFor(id, nothing, () => dryRunProfile(store, id, signal));
    },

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
      answerFor(id, { plan: null }, () => {
        const plan = engine.getPendingConfirmations().find(({ profileId }) => profileId === id);
        return { plan: plan ?? null };
      }),

    folderSyncGetAllPendingConfirmations: () => ({ plans: own(engine.getPendingConfirmations()) }),

    folderSyncConfirmPendingSync: ({ id }) =>
      answerFor(id, { ok: false }, () => engine.confirmPendingSync(id)),

    folderSyncCancelPendingSync: ({ id }) => answerFor(id, { ok: false }, () => engine.cancelPendingSync(id)),

    folderSyncGetSyncHistory: ({ id, limit }) =>
      answerFor(id, { history: [] }, () => ({ history: store.history.getSyncHistory(id, limit) })),

    folderSyncGetSyncFileHistory: ({ id, syncHistoryId, limit }) =>
      answerFor(id, { files: [] }, () => ({
        files: store.history.getSyncFileHistory(id, syncHistoryId, limit),
      })),

    folderSyncExportReport: ({ id, format }) =>
      answerFor<ReplyOf<typeof runRequests.folderSyncExportReport>>(id, { ok: false }, async () => {
        const profile = account.get(id);
        const extension = format === 'csv' ? 'csv' : 'json';
        const chosen = await services.shell.dialogs.showSaveDialog({
          parent: services.getMainWindow(),
          title: 'Export Folder Sync report',
          defaultPath: `${profile.name.replace(/[^\w-]+/g, '-')}-sync-report.${extension}`,
          filters: [{ name: extension.toUpperCase(), extensions: [extension] }],
        });
        if (chosen.canceled) return { ok: false, canceled: true };
        replaceFile(chosen.path, syncReport(store, profile, extension));
        return { ok: true, path: chosen.path };
      }),

    folderSyncGetHealth: () => ({ health: getSyncHealth(sync) }),
  });

  registerHandler(
    requests,
    conflictRequests.folderSyncGetConflicts,
  )(({ id }) =>
    answerFor(id, { conflicts: [] }, () => ({ conflicts: store.conflicts.listConflictsForProfile(id) })),
  );
  registerHandler(
    requests,
    conflictRequests.folderSyncGetAllConflicts,
  )(() => ({
    conflicts: own(store.conflicts.listAllConflicts()),
  }));
}
