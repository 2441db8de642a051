/*
 * Reads the audit evidence of a bucket and of its account, each under its own key, for the region
 * that `useRead` hands to the request.
 */
import { useRead } from '../requests/index.ts';

/** How far back the events go that are shown. */
export const shownDays = 30;

export function useBucketEvidence(bucketName: string) {
  return useRead({
    key: ['awsAudit', bucketName],
    // The empty state of the CloudTrail tab names the same `shownDays`, so the two cannot
    // disagree.
    request: ({ region }) => api.awsAuditInspectBucket({ bucketName, region, days: shownDays }),
    reason: 'Could not inspect the bucket',
    staleTime: 0,
  });
}

export function useOrganizationEvidence() {
  return useRead({
    key: ['awsAuditOrganization'],
    request: ({ region }) => api.awsAuditOrganizationStorageLens({ region }),
    reason: 'Could not inspect organization Storage Lens',
    staleTime: 0,
  });
}
