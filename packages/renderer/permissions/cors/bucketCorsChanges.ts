import { useChange } from '../../requests/index.ts';

const keyOf = ({ bucketName }: { bucketName: string }) => ['bucketCors', bucketName];

/** Gives a bucket other CORS rules in place of those that the user has seen. */
export function usePutBucketCors() {
  return useChange({
    request: (change: Parameters<typeof api.putBucketCors>[0]) => api.putBucketCors(change),
    reason: 'Could not save CORS rules',
    touches: (change) => [keyOf(change)],
  });
}

/** Takes the CORS rules that the user has seen from a bucket. */
export function useDeleteBucketCors() {
  return useChange({
    request: (change: Parameters<typeof api.deleteBucketCors>[0]) => api.deleteBucketCors(change),
    reason: 'Could not delete CORS rules',
    touches: (change) => [keyOf(change)],
  });
}
