/*
 * Asks the API to delete a folder and brings the cached listings into line. On success the keys
 * under the prefix are taken out of them; on an error they are marked stale and the error goes on
 * to the caller.
 */
import { useQueryClient } from '@tanstack/react-query';
import { connectionKey, expectConnection } from '../../connections/index.ts';
import { formatCount } from '../../formatNumbers.ts';
import { refreshListings, showRemoved } from './cachedListings.ts';

/** Deletes a folder with everything in it, and answers how many objects that were. */
export function useDeleteFolder() {
  const queryClient = useQueryClient();
  return async (bucketName: string, folderPrefix: string): Promise<number> => {
    const connection = connectionKey();
    try {
      await expectConnection(connection);
      const reply = await api.deleteFolder({ bucketName, folderPrefix });
      if (!reply.success) throw new Error(describeFailure(reply));
      // After a switch, the cached bucket of this name may belong to the other connection, so it
      // is left alone.
      if (connectionKey() === connection)
        await showRemoved(queryClient, bucketName, (key) => key.startsWith(folderPrefix));
      return reply.deletedCount;
    } catch (error) {
      // A failed deletion may still have removed some objects, and the reply gives a count but not
      // their keys. The listings can't be edited then, only read again.
      refreshListings(queryClient, bucketName);
      throw error;
    }
  };
}

function describeFailure({ error, deletedCount }: { error: string; deletedCount?: number }): string {
  const reason = error || 'An unknown error occurred during folder deletion.';
  // A count of 0 or none leaves the bare reason.
  return deletedCount ? `${formatCount(deletedCount)} of its objects were deleted. ${reason}` : reason;
}
