import type {
  BatchJobConfig,
  BatchJobPreview,
  BatchJobSummary,
} from '@corvane/bridge/bucket-settings/batchJobs.ts';
import { useChange, useRead } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';

/** What a job goes through by itself, most often within minutes. */
const passing = /^(New|Preparing|Ready|Active|Pausing|Completing|Cancelling|Failing)$/;
const nextLook = 10_000;

/** All jobs of the account in a Region, read again while one of them goes on. */
export function useBatchJobs(region: string | undefined) {
  return useRead({
    key: ['batchJobs', region],
    isGlobal: true,
    enabled: region !== undefined,
    request: () => listAll(region),
    reason: 'Failed to list batch jobs',
    select: ({ jobs }) => jobs,
    staleTime: 30_000,
    refetchInterval: ({ state }) =>
      state.data?.jobs.some(({ status }) => passing.test(status)) ? nextLook : false,
  });
}

async function listAll(region: string | undefined) {
  const jobs: BatchJobSummary[] = [];
  for (let nextToken: string | undefined; ; ) {
    const page = await api.listBatchJobs({ region, nextToken, maxResults: 1000 });
    if (!page.success) return page;
    jobs.push(...page.jobs);
    nextToken = page.nextToken;
    if (!nextToken) return { success: true as const, jobs };
  }
}

interface JobAddress {
  region: string;
  jobId: string;
}

/** What only a look at the one job tells of it. */
export function useBatchJob({ region, jobId }: JobAddress) {
  return useRead({
    key: ['batchJob', region, jobId],
    isGlobal: true,
    request: () => api.describeBatchJob({ region, jobId }),
    reason: 'Failed to describe batch job',
    select: ({ job }) => job,
  });
}

/** Looks over a job before it is made, with the list of its objects. */
export function usePreviewBatchJob() {
  return useChange({
    request: (config: BatchJobConfig) => api.previewBatchJob({ config }),
    reason: 'Invalid job configuration',
  });
}

/** Makes a job as it was looked over, after the review of its costs. The same one again when it was made already. */
export function useCreateBatchJob() {
  return useChange({
    request: ({ config, region }: BatchJobPreview) => api.createBatchJob({ config, region }),
    reason: 'Create failed',
    touches: ({ region }) => [['batchJobs', region]],
    name: 'Batch job',
    review: ({ config, region, manifest: { objects } }) => ({
      operation: 's3-batch-job',
      region,
      resource: config.manifest.location.objectArn,
      ...(objects !== null && { usage: { objectCount: objects } }),
      details: [
        'Account: active account',
        objects === null
          ? 'Final object count is read from the manifest by S3 Batch Operations.'
          : `Manifest lists about ${formatCount(objects)} object(s); S3 Batch Operations reads the final count from the locked manifest.`,
        `Operation: ${config.operation.type}`,
      ],
    }),
  });
}

/** Lets a job that waits begin, or ends one. */
export function useUpdateBatchJobStatus() {
  return useChange({
    request: (
      change: JobAddress & { requestedJobStatus: 'Ready' | 'Cancelled'; statusUpdateReason?: string },
    ) => api.updateBatchJobStatus(change),
    reason: 'Failed',
    touches: ({ region, jobId }) => [
      ['batchJobs', region],
      ['batchJob', region, jobId],
    ],
  });
}
