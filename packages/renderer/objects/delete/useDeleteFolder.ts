/*
 * Sends the deletion of one folder, takes its keys out of the cached listings, and words a failure
 * so that it tells how much was already deleted.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useChange } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { listingsOf, showRemoved } from '../listing/cachedListings.ts';

/** Deletes a folder with everything in it, and answers how many objects that were. */
export function useDeleteFolder() {
  const queryClient = useQueryClient();
  return useChange({
    request: (request: { bucketName: string; folderPrefix: string }) => api.deleteFolder(request),
    reason: describeFailure,
    touches: ({ bucketName }) => listingsOf(bucketName),
    // Matches by the start of the key, so the prefix needs its closing slash: "a" would also take
    // out "ab.txt".
    show: (_, { bucketName, folderPrefix }) =>
      showRemoved(queryClient, bucketName, (key) => key.startsWith(folderPrefix)),
  });
}

function describeFailure({ error, deletedCount }: { error: string; deletedCount?: number }): string {
  const reason = error || 'An unknown error occurred during folder deletion.';
  // A count that is missing or zero leaves the reason alone.
  return deletedCount ? `${formatCount(deletedCount)} of its objects were deleted. ${reason}` : reason;
}
