import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { SyncDryRun } from '@corvane/bridge/folder-sync/runs.ts';
import { useState } from 'react';
import type { BillableOperationRequest } from '../../cost/index.ts';
import { formatCount } from '../../formatNumbers.ts';
import { messageOf } from '../../messageOf.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../../requests/index.ts';
import { useIsClosed } from '../../useIsClosed.ts';
import { addressOf } from '../addressOf.ts';
import { profilesKey } from '../useFolderSync.ts';

/** A run that was asked for, with what it would do if that is known. */
export interface PlannedSync {
  profile: FolderSyncProfile;
  dryRun: SyncDryRun | undefined;
}

/** The last profile that was to be synced, and what was in the way. */
interface Tried {
  id: string;
  problem?: string;
}

/** Whether the user has seen what the first run does, and has agreed. */
export function isConfirmed({ firstRunConfirmed, lastSyncAt }: FolderSyncProfile): boolean {
  return firstRunConfirmed === true || !!lastSyncAt;
}

/** Syncs a profile when the user asks for it. What its first run does is shown before. */
export function useSyncNow() {
  const [tried, setTried] = useState<Tried>();
  const [preview, setPreview] = useState<PlannedSync>();
  const [isPreviewOpen, setPreviewOpen] = useState(false);
  const isClosed = useIsClosed();
  const look = useChange({
    request: async (id: string) => {
      const dryRun = await api.folderSyncDryRun(id);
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

  const flight = useSingleFlight(async (id: string, work: () => Promise<unknown>) => {
    setTried({ id });
    try {
      await work();
    } catch (error) {
      if (!(error instanceof ReviewDeclined)) setTried({ id, problem: messageOf(error, 'Sync failed') });
    }
  });
  const run = (profile: FolderSyncProfile) =>
    flight.run(profile.id, async () => {
      const isFirst = !isConfirmed(profile);
      const dryRun = await look(profile.id).catch((error) => {
        // Nobody has agreed yet to what it would do.
        if (isFirst) throw error;
        return undefined;
      });
      // Whoever has closed the dialog meanwhile is asked nothing any more.
      if (isClosed()) return;
      if (isFirst && dryRun && dryRun.filesToUpload + dryRun.filesToDelete > 0) {
        setPreview({ profile, dryRun });
        setPreviewOpen(true);
      } else await start({ profile, dryRun });
    });
  const startPreviewed = () =>
    flight.run(preview!.profile.id, async () => {
      try {
        await start(preview!);
      } finally {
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
  const common = {
    operation: 's3-folder-sync',
    region: profile.region,
    resource: addressOf(profile),
  } as const;
  if (!dryRun)
    return {
      ...common,
      details: [
        'Dry run was unavailable; exact request and storage quantities are unknown.',
        'Sync uses the saved profile rules.',
      ],
    };
  const { filesToUpload, filesToDelete, bytesToUpload, truncated } = dryRun;
  return {
    ...common,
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
