import { useRead } from '../../requests/index.ts';

export const scansKey = (bucketName: string) => ['securityScans', bucketName];

/** The last scans of a bucket, the newest first. */
export function useScans(bucketName: string) {
  return useRead({
    key: scansKey(bucketName),
    request: () => api.piiListScans({ bucket: bucketName }),
    reason: 'Failed to list scans',
    staleTime: 0,
  });
}
