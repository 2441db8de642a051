import { useChange, useRead } from '../../requests/index.ts';

const guardsKey = ['profileGuards'];
const touches = () => [guardsKey, ['activeProfileGuard'], ['auditLog']];

/** Which profiles are read-only, by their names. */
export function useProfileGuards() {
  return useRead({
    key: guardsKey,
    request: () => api.zavuGuardList(),
    isGlobal: true,
    staleTime: 0,
    retries: 0,
    // Asked again when the first of the times is over for which changes are allowed.
    refetchInterval: ({ state }) => {
      const ends = Object.values(state.data?.guards ?? {}).map(
        ({ unlockedUntil = 0 }) => unlockedUntil - Date.now(),
      );
      const next = Math.min(...ends.filter((left) => left > 0));
      return Number.isFinite(next) && next;
    },
    structuralSharing: false,
  });
}

/** Makes a profile read-only or lets it change things again, for good or for some minutes. */
export function useGuardChanges() {
  return {
    setReadOnly: useChange({
      request: (guard: { profile: string; readOnly: boolean }) => api.zavuGuardSet(guard),
      touches,
    }),
    allowFor: useChange({
      request: (unlock: { profile: string; minutes: number }) => api.zavuGuardUnlock(unlock),
      touches,
    }),
    beginAnew: useChange({ request: () => api.zavuGuardReset(), touches }),
  };
}
