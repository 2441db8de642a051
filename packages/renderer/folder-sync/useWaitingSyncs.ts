import { describeWaitingSyncs } from '@corvane/bridge/folder-sync/waitingSyncs.ts';
import { useFolderSyncProfiles, useSyncRuns } from './useFolderSync.ts';

/** What of the signed-in account's folder sync waits for the user, in a few words; nothing when nothing does. */
export function useWaitingSyncs(): string | undefined {
  const reading = useFolderSyncProfiles();
  const known = reading.isPending || reading.isLoadingError ? undefined : reading.data;
  return useSyncRuns((runs) => (known ? describeWaitingSyncs({ ...known, ...runs }) : ''));
}
