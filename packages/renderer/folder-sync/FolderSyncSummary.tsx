/*
 * Sums up folder sync in one line: the run under way if there is one, otherwise how many profiles
 * there are, and behind either the number that need attention. The profiles come from a reading
 * and the live state from the store of runs; both go into `totalUnderWay` and `needsAttention`.
 * Nothing is rendered until the profiles have been read successfully.
 */
import type { GlobalSyncProgress } from '@corvane/bridge/folder-sync/events.ts';
import { useHasSyncedElsewhere } from '../connections/index.ts';
import { formatCount, pluralizeCount } from '../text/formatNumbers.ts';
import { formatTimeLeft, formatTransferRate, transfersPanelStore } from '../transfers/index.ts';
import { Button } from '../ui/index.ts';
import { sendWindowEvent } from '../window/index.ts';
import { needsAttention } from './profiles/standingOf.ts';
import { totalUnderWay } from './runs/totalUnderWay.ts';
import { type FolderSync, useFolderSyncProfiles, useSyncRuns } from './useFolderSync.ts';

/** How folder sync stands, in a line for the list of transfers. */
export function FolderSyncSummary() {
  const reading = useFolderSyncProfiles();
  const runs = useSyncRuns(({ globalProgress, progress, pullProblems }) => ({
    globalProgress,
    progress,
    pullProblems,
  }));
  const hasOthers = useHasSyncedElsewhere();
  if (!reading.isSuccess) return null;
  const known: FolderSync = reading.data;
  const { profiles } = known;
  const total = runs && totalUnderWay(runs, profiles);
  // A pull that failed also counts. Before there is any state of runs, the profiles are judged
  // with an empty list of such problems.
  const attention = profiles.filter((profile) =>
    needsAttention(profile, known, runs?.pullProblems ?? []),
  ).length;
  // "Yet" would mislead someone who has synced under another account, so that case gets its own
  // wording.
  const idle =
    profiles.length > 0
      ? `Idle · ${pluralizeCount(profiles.length, 'sync profile')}`
      : hasOthers
        ? 'No sync profiles in this account'
        : 'No sync profiles yet';
  // Closes the panel of transfers first, then asks by a window event for the dialog, which
  // `FolderSyncHost` opens.
  const open = () => {
    transfersPanelStore.getState().setOpen(false);
    sendWindowEvent('mirelo:open-folder-sync');
  };
  return (
    <div className="flex items-center gap-3 px-5 pb-3">
      <p
        role="status"
        aria-live="off"
        aria-label="Folder Sync summary"
        className="min-w-0 flex-1 text-muted tabular-nums"
      >
        <span className="font-medium text-ink">Folder Sync:</span> {total ? describeRun(total) : idle}
        {attention > 0 && <span className="text-warning"> · {formatCount(attention)} need attention</span>}
      </p>
      <Button variant="outline" size="sm" aria-label="Open Folder Sync" onClick={open}>
        Open
      </Button>
    </div>
  );
}

function describeRun(total: GlobalSyncProgress): string {
  const { completedFiles, totalFiles, activeProfileCount, bytesPerSecond } = total;
  // Rounded before the test below: 0.4 seconds become 0, and the time left is dropped from the
  // line.
  const seconds = Math.round(total.estimatedSecondsRemaining);
  return [
    `Syncing ${formatCount(completedFiles)} of ${formatCount(totalFiles)} files across ${pluralizeCount(activeProfileCount, 'profile')}`,
    formatTransferRate(bytesPerSecond),
    seconds > 0 && formatTimeLeft(seconds),
  ]
    .filter(Boolean)
    .join(' · ');
}
