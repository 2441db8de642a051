import type { QueuedFile } from '@corvane/bridge/folder-sync/events.ts';
import { useEffect, useState } from 'react';
import { isSyncing } from '../profiles/standingOf.ts';
import { useFolderSyncProfiles, useSyncRuns } from '../useFolderSync.ts';
import { SyncStatusBar } from './SyncStatusBar.tsx';
import { totalUnderWay } from './totalUnderWay.ts';

/** A saved file is in the bucket before that: a strip that comes and goes with each would only disturb. */
const patience = 2_000;

/** Shows the running syncs above the workspace, once they take longer than a moment. */
export function SyncStatusHost() {
  const reading = useFolderSyncProfiles();
  const profiles = reading.isSuccess ? reading.data.profiles : [];
  const total = useSyncRuns((runs) => totalUnderWay(runs, profiles));
  const files = useSyncRuns(({ fileQueue }) => fileQueue) ?? [];
  const isActive = total !== undefined;
  const [isLong, setLong] = useState(false);
  useEffect(() => {
    if (!isActive) return;
    const timer = setTimeout(() => setLong(true), patience);
    return () => {
      clearTimeout(timer);
      setLong(false);
    };
  }, [isActive]);
  if (!total || !isLong) return null;
  const running = profiles.filter(isSyncing);
  const isOfRunning = ({ profileId }: QueuedFile) => running.some(({ id }) => id === profileId);
  return <SyncStatusBar total={total} files={files.filter(isOfRunning)} />;
}
