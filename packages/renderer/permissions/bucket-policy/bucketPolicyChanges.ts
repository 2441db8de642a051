import { useStore } from 'zustand';
import { connectionKey, credentialsStore, useConnectionKey } from '../../connections/index.ts';
import { prettyJson } from '../../json-text/index.ts';
import { useChange } from '../../requests/index.ts';
import { inspectorStore } from '../../window/index.ts';

const keyOf = ({ bucketName }: { bucketName: string }) => ['bucketPolicy', bucketName];

/**
 * Keeps policies in the history of their bucket, on the server for which the screen was drawn. Whoever has signed out
 * meanwhile leaves nothing behind.
 */
export function usePolicyHistory() {
  const endpoint = useStore(credentialsStore, ({ endpointUrl }) => endpointUrl);
  const { connection } = useConnectionKey();
  return (bucket: string, text: string | null) => {
    if (connectionKey() === connection)
      inspectorStore.getState().pushPolicySnapshot({ bucket, endpoint, text: text ?? '' });
  };
}

/** Gives a bucket another policy in place of the one that the user has seen. Both stand in the history then. */
export function usePutBucketPolicy() {
  const put = useChange({
    request: (change: Parameters<typeof api.putBucketPolicy>[0]) => api.putBucketPolicy(change),
    reason: ({ error, code = 'Unknown' }) => error || `Failed to update bucket policy. Code: ${code}`,
    touches: (change) => [keyOf(change)],
  });
  const remember = usePolicyHistory();
  return async (change: Parameters<typeof put>[0]) => {
    // Before it is replaced: the program may be ended before S3 has answered.
    remember(change.bucketName, change.seen);
    await put(change);
    // As it will be seen, so that the next change does not add it again.
    remember(change.bucketName, prettyJson(change.policy));
  };
}

/** Takes the policy that the user has seen from a bucket. It stays in the history. */
export function useDeleteBucketPolicy() {
  const remove = useChange({
    request: (change: Parameters<typeof api.deleteBucketPolicy>[0]) => api.deleteBucketPolicy(change),
    reason: ({ error, code = 'Unknown' }) => error || `Failed to delete bucket policy. Code: ${code}`,
    touches: (change) => [keyOf(change)],
  });
  const remember = usePolicyHistory();
  return async (change: Parameters<typeof remove>[0]) => {
    remember(change.bucketName, change.seen);
    await remove(change);
  };
}
