import type { CopyRequest, RenameResult } from '@corvane/bridge/objects/browsing.ts';
import { useQueryClient } from '@tanstack/react-query';
import { connectionKey, expectConnection } from '../../connections/index.ts';
import { useBillableOperation } from '../../cost/index.ts';
import { refreshListings, showRenamed } from '../actions/cachedListings.ts';

/**
 * Renames an object after the review of costs and permissions. It is sent once: a second time would find the new name
 * taken by the object itself.
 */
export function useRenameObject() {
  const queryClient = useQueryClient();
  const confirm = useBillableOperation();
  return async (request: CopyRequest): Promise<RenameResult> => {
    const { bucketName, sourceKey, destinationKey } = request;
    const connection = connectionKey();
    const isApproved = await confirm({
      operation: 's3-copy',
      resource: `s3://${bucketName}/${sourceKey} → ${destinationKey}`,
      usage: { objectCount: 1 },
      details: [
        'Performs a destination preflight, copies the object, then deletes the source after a successful copy.',
      ],
    });
    if (!isApproved) throw new Error('Rename canceled during cost and permission review');
    await expectConnection(connection);

    try {
      const reply = await api.renameObject(request);
      if (reply.success && connectionKey() === connection)
        await showRenamed(queryClient, request, !reply.isOriginalKept);
      else refreshListings(queryClient, bucketName);
      return reply;
    } catch (error) {
      // It may have been renamed all the same.
      refreshListings(queryClient, bucketName);
      throw error;
    }
  };
}
