import { isActiveJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import type { CrossProfileSyncRun } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { useRead } from '../../requests/index.ts';
import { withNews } from '../withNews.ts';

/** What the cached answers with all relationships, and with all runs, are called. */
export const relationshipsKey = ['crossProfileSyncRelationships'];
export const syncRunsKey = ['crossProfileSyncRuns'];

/** All relationships, by name. */
export function useRelationships() {
  return useRead({
    key: relationshipsKey,
    request: () => api.crossProfileSyncListProfiles(),
    isGlobal: true,
    staleTime: 0,
    select: ({ profiles }) => profiles,
  });
}

const runsQuery = {
  key: syncRunsKey,
  request: () => api.crossProfileSyncListRuns(),
  isGlobal: true,
  staleTime: 0,
};

/** The runs of all relationships, the newest first. */
export function useSyncRuns() {
  return useRead({ ...runsQuery, select: ({ runs }) => runs });
}

/** Whether any runs. Who asks for that alone is drawn anew only when it changes. */
export function useHasActiveRun(): boolean {
  const reading = useRead({
    ...runsQuery,
    select: ({ runs }) => runs.some(({ status }) => isActiveJobState(status)),
  });
  return reading.isSuccess && reading.data;
}

/** Keeps the runs up to date while they are shown, and with each that begins or ends what is said of its relationship. */
export function useSyncNews(): void {
  const queryClient = useQueryClient();
  useEffect(
    () =>
      api.onCrossProfileSyncProgress((run) => {
        queryClient.setQueriesData<{ runs: CrossProfileSyncRun[] }>(
          { queryKey: syncRunsKey },
          (known) => known && { ...known, runs: withNews(known.runs, run) },
        );
        if (run.status === 'queued' || !isActiveJobState(run.status))
          void queryClient.invalidateQueries({ queryKey: relationshipsKey });
      }),
    [queryClient],
  );
}
