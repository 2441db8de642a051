import type { UploadTarget } from '@corvane/bridge/cost/multipartWaste.ts';
import { useChange, useRead } from '../../requests/index.ts';

const minute = 60_000;

interface OfBucket {
  bucketName: string;
}

/** What shows the unfinished uploads of a bucket. */
const touches = ({ bucketName }: OfBucket) => [
  ['multipartInsights', bucketName],
  ['multipartUploads', bucketName],
];

/** Finds the uploads to a bucket that were begun and never finished, with what their parts cost. */
export function useParkedUploads(bucketName: string, { enabled = true } = {}) {
  return useRead({
    key: ['multipartInsights', bucketName],
    request: () => api.multipartScanBucket({ bucketName }),
    retries: 0,
    staleTime: 5 * minute,
    refetchOnWindowFocus: false,
    enabled,
  });
}

/** Ends one of them. */
export function useAbortUpload() {
  return useChange({
    request: (upload: OfBucket & UploadTarget) => api.multipartAbortOne(upload),
    touches,
  });
}

/** Ends several of them. What became of each is in the answer, also when none has ended. */
export function useAbortUploads() {
  return useChange({
    request: async (uploads: OfBucket & { targets: UploadTarget[]; runId: string }) => {
      const reply = await api.multipartAbortMany(uploads);
      return 'results' in reply ? { success: true as const, outcome: reply } : reply;
    },
    touches,
  });
}

/** Lets S3 end those to come by itself after so many days. */
export function useApplyAutoAbort() {
  return useChange({
    request: (rule: OfBucket & { days: number }) => api.multipartApplyAutoAbortLifecycle(rule),
    touches: ({ bucketName }) => [['lifecycleRules', bucketName]],
  });
}

/** Ends one of those that a bucket's settings list. */
export function useAbortListedUpload() {
  return useChange({
    request: (upload: OfBucket & UploadTarget) => api.abortMultipartUpload(upload),
    touches,
  });
}
