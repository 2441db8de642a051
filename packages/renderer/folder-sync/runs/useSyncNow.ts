/*
 * Syncs a profile in two steps: a dry run first, then either a preview that waits for the user or
 * the sync itself. `run` and `startPreviewed` go through the same single flight, so both report
 * through `tried` and `isPending`. The state `preview` carries the profile and its dry run from
 * the first to the second, and the dry run's numbers also fill the review that belongs to the
 * start.
 */
import { type FolderSyncProfile, isFirstRunConfirmed } from '@corvane/bridge/folder-sync/profile.ts';
import type { SyncDryRun } from '@corvane/bridge/folder-sync/runs.ts';
import { useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import type { BillableOperationRequest } from '../../cost/index.ts';
import { useIsClosed } from '../../hooks/useIsClosed.ts';
import { useSteady } from '../../hooks/useSteady.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { addressOf } from '../addressOf.ts';
import { profilesKey } from '../useFolderSync.ts';

/** A run that was asked for, with what it would do. */
export interface PlannedSync {
  profile: FolderSyncProfile;
  dryRun: SyncDryRun;
}

/** The last profile that was to be synced, as it was then, and what was in the way. */
interface Tried {
  profile: FolderSyncProfile;
  problem?: string;
}

/**
 * Syncs a profile when the user asks for it, if it can be told what that does. The first time that is shown before. Whoever has
 * closed the dialog meanwhile is asked nothing any more.
 */
export function useSyncNow(isShown: boolean) {
  const [tried, setTried] = useState<Tried>();
  const [preview, setPreview] = useState<PlannedSync>();
  const [isPreviewOpen, setPreviewOpen] = useState(false);
  const isGone = useIsClosed();
  // Being hidden counts as closed too, so a dry run that ends after that neither opens a preview
  // nor starts a sync.
  const { isClosed } = useSteady({ isClosed: () => isGone() || !isShown });
  const look = useChange({
    request: async (id: string) => {
      const dryRun = await api.folderSyncDryRun(id);
      // An answer whose `ok` is false is recast as `success: false` with its error. `run` reads
      // the counts without checking `ok`, so it relies on such an answer not coming back from
      // `look` as a result.
      return dryRun.ok ? dryRun : { success: false as const, error: dryRun.error };
    },
    reason: 'The folder could not be looked through.',
  });
  const start = useChange({
    request: ({ profile }: PlannedSync) => api.folderSyncSyncNow(profile.id),
    reason: 'Sync failed',
    name: 'Sync',
    review: reviewOf,
    touches: () => [profilesKey],
  });

  const flight = useSingleFlight(async (profile: FolderSyncProfile, work: () => Promise<unknown>) => {
    setTried({ profile });
    try {
      await work();
    } catch (error) {
      // A declined review is the user's own choice, so `tried` then keeps the profile without a
      // problem.
      if (!(error instanceof ReviewDeclined)) setTried({ profile, problem: messageOf(error, 'Sync failed') });
    }
  });
  const run = (profile: FolderSyncProfile) =>
    flight.run(profile, async () => {
      const dryRun = await look(profile.id);
      if (isClosed()) return;
      // An unconfirmed profile with 3 uploads and no deletions gives 3 > 0 and gets the preview.
      // With none of either there is nothing to show, and it goes straight to `start`.
      if (!isFirstRunConfirmed(profile) && dryRun.filesToUpload + dryRun.filesToDelete > 0) {
        setPreview({ profile, dryRun });
        setPreviewOpen(true);
      } else await start({ profile, dryRun });
    });
  // May be called only once a preview has been set. It starts with the profile and numbers that
  // were shown, without another dry run.
  const startPreviewed = () =>
    flight.run(preview!.profile, async () => {
      try {
        await start(preview!);
      } finally {
        // Closes the preview after a failure or a declined review as well; the error still travels
        // on to the flight, which records it.
        setPreviewOpen(false);
      }
    });
  return {
    run,
    isPending: flight.isPending,
    tried,
    preview,
    isPreviewOpen,
    startPreviewed,
    closePreview: () => setPreviewOpen(false),
  };
}

export type SyncNow = ReturnType<typeof useSyncNow>;

function reviewOf({ profile, dryRun }: PlannedSync): BillableOperationRequest {
  const { filesToUpload, filesToDelete, bytesToUpload, truncated } = dryRun;
  return {
    operation: 's3-folder-sync',
    region: profile.region,
    resource: addressOf(profile),
    usage: { objectCount: filesToUpload, bytes: bytesToUpload },
    details: [
      `${formatCount(filesToUpload)} upload(s), ${formatCount(filesToDelete)} deletion(s)`,
      truncated
        ? 'Preview was truncated; final request count can be higher.'
        : 'Preview completed without truncation.',
      'Sync may upload, overwrite, or delete objects according to the saved profile.',
    ],
  };
}
