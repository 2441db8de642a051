import { isActiveJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { useRead } from '../requests/index.ts';
import type { JobsReading } from './JobList.tsx';
import { withNews } from './withNews.ts';

/** What the cached answers with all jobs are called. */
export const transferJobsKey = ['crossProfileTransfers'];

const query = {
  key: transferJobsKey,
  request: () => api.crossProfileTransferList(),
  isGlobal: true,
  staleTime: 0,
};

/** All jobs, the newest first. */
export function useTransferJobs(): JobsReading<CrossProfileTransferJob> {
  return useRead({ ...query, select: ({ jobs }) => jobs });
}

/** Whether any job runs. Who asks for that alone is drawn anew only when it changes. */
export function useHasActiveJob(): boolean {
  const reading = useRead({
    ...query,
    select: ({ jobs }) => jobs.some(({ status }) => isActiveJobState(status)),
  });
  return reading.isSuccess && reading.data;
}

/** Keeps the jobs up to date while they are shown. Each stays in its place, as the next click is meant for it. */
export function useTransferNews(): void {
  const queryClient = useQueryClient();
  useEffect(
    () =>
      api.onCrossProfileTransferProgress((job) =>
        queryClient.setQueriesData<{ jobs: CrossProfileTransferJob[] }>(
          { queryKey: transferJobsKey },
          (known) => known && { ...known, jobs: withNews(known.jobs, job) },
        ),
      ),
    [queryClient],
  );
}
