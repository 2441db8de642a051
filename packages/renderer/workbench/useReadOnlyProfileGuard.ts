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
  });
  return isReadOnlyGuard(data);
}
