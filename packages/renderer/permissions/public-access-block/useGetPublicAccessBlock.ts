import { useRead } from '../../requests/index.ts';

/** What a bucket refuses of rights for everybody. */
export function useGetPublicAccessBlock(bucketName: string) {
  return useRead({
    key: ['publicAccessBlock', bucketName],
    request: () => api.getPublicAccessBlock({ bucketName }),
    reason: 'Could not load Block Public Access',
    staleTime: 0,
  });
}
