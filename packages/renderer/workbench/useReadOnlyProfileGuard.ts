import { isReadOnlyGuard } from '@corvane/bridge/workbench/profileGuard.ts';
import { useQuery } from '@tanstack/react-query';
import { useStore } from 'zustand';
import { credentialsStore } from '../connections/index.ts';

/** Whether the active profile is read-only, so that a screen can say so before a change is refused. */
export function useReadOnlyProfileGuard(): boolean {
  const profileName = useStore(credentialsStore, (state) => state.profileName);
  const { data } = useQuery({
    queryKey: ['activeProfileGuard', profileName],
    queryFn: () => api.zavuGuardGet(),
    staleTime: 30_000,
    retry: false,
    // Asked again, also in the background, when the time is over that the user allowed changes for. The answer is the
    // same then, and yet means something else.
    refetchInterval: ({ state }) => Math.max(0, (state.data?.guard.unlockedUntil ?? 0) - Date.now()) || false,
    refetchIntervalInBackground: true,
    structuralSharing: false,
  });
  return isReadOnlyGuard(data);
}
