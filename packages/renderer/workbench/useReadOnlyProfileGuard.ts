import { isReadOnlyGuard } from '@corvane/bridge/workbench/profileGuard.ts';
import { useRead } from '../requests/index.ts';

/** How the active profile is guarded, as far as that is known. */
export function useProfileGuard() {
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
  return reading.isPending || reading.isLoadingError ? undefined : reading.data;
}

/** Whether the active profile is read-only, so that a screen can say so before a change is refused. */
export function useReadOnlyProfileGuard(): boolean {
  // The main process decides all the same.
  return isReadOnlyGuard(useProfileGuard());
}

/** What to tell whoever begins a change that would be refused; nothing while changes are let through. */
export function useReadOnlyRefusal(): { title: string; message: string } | undefined {
  return useReadOnlyProfileGuard() ? refusal : undefined;
}

const refusal = {
  title: 'This profile is read-only',
  message: 'Changes are refused. You can allow them above the list of objects.',
};
