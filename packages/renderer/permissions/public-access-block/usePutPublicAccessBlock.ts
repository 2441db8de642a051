import { useChange } from '../../requests/index.ts';

/** Changes what a bucket refuses of rights for everybody. */
export function usePutPublicAccessBlock() {
  return useChange({
    request: (change: Parameters<typeof api.putPublicAccessBlock>[0]) => api.putPublicAccessBlock(change),
    reason: 'Could not save Block Public Access',
    touches: ({ bucketName }) => [['publicAccessBlock', bucketName]],
  });
}
