import { connectionKey, credentialsStore } from '../../connections/index.ts';
import { useChange } from '../../requests/index.ts';
import { inspectorStore } from '../../window/index.ts';
import { prettyJson } from '../editing/prettyJson.ts';

const keyOf = ({ bucketName }: { bucketName: string }) => ['bucketPolicy', bucketName];

/** Gives a bucket another policy in place of the one that the user has seen. Both stand in the history then. */
export function usePutBucketPolicy() {
  const put = useChange({
    request: (change: Parameters<typeof api.putBucketPolicy>[0]) => api.putBucketPolicy(change),
    reason: ({ error, code = 'Unknown' }) => error || `Failed to update bucket policy. Code: ${code}`,
    touches: (change) => [keyOf(change)],
  });
  return async (change: Parameters<typeof put>[0]) => {
    const place = { bucket: change.bucketName, endpoint: credentialsStore.getState().endpointUrl };
    const { pushPolicySnapshot } = inspectorStore.getState();
    // Before it is replaced: the program may be ended before S3 has answered.
    pushPolicySnapshot({ ...place, text: change.seen ?? '' });
    const connection = connectionKey();
    await put(change);
    // Whoever has signed out meanwhile leaves nothing behind.
    if (connectionKey() !== connection) return;
    // As it will be seen, so that the next change does not add it again.
    pushPolicySnapshot({ ...place, text: prettyJson(change.policy) });
  };
}

/** Takes the policy that the user has seen from a bucket. */
export function useDeleteBucketPolicy() {
  return useChange({
    request: (change: Parameters<typeof api.deleteBucketPolicy>[0]) => api.deleteBucketPolicy(change),
    reason: ({ error, code = 'Unknown' }) => error || `Failed to delete bucket policy. Code: ${code}`,
    touches: (change) => [keyOf(change)],
  });
}
