import { isReadOnlyGuard } from '@corvane/bridge/workbench/profileGuard.ts';
import { useRead } from '../requests/index.ts';

/** Whether the active profile is read-only, so that a screen can say so before a change is refused. */
export function useReadOnlyProfileGuard(): boolean {
  const reading = useRead({
    key: ['activeProfileGuard'],
    request: () => api.zavuGuardGet(),
    isGlobal: true,
    staleTime: 30_000,
    retries: 0,
    // Asked again, also in the background, when the time is over that the user allowed changes for. The answer is the
    // same then, and yet means something else.
    refetchInterval: ({ state }) => Math.max(0, (state.data?.guard.unlockedUntil ?? 0) - Date.now()) || false,
    refetchIntervalInBackground: true,
    structuralSharing: false,
  });
  // The main process decides all the same.
  if (reading.isPending || reading.isLoadingError) return false;
  return isReadOnlyGuard(reading.data);
}
