/*
 * Wraps the rename request in a change that brings its own review, error text and cache update.
 * The bucket's listings count as touched, and on success the new key is put into them.
 */
import type { CopyRequest } from '@corvane/bridge/objects/browsing.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useChange } from '../../requests/index.ts';
import { listingsOf, showNewKey } from '../listing/cachedListings.ts';

/** Renames an object after the review of costs and permissions. */
export function useRenameObject() {
  const queryClient = useQueryClient();
  return useChange({
    request: (request: CopyRequest) => api.renameObject(request),
    // A non-empty `error` wins; the code only decides when there is none.
    reason: ({ code, error }) =>
      error ||
      (code === 'DestinationExists'
        ? 'An object with that name already exists.'
        : 'Failed to rename object.'),
    name: 'Rename',
    review: ({ bucketName, sourceKey, destinationKey }) => ({
      operation: 's3-copy',
      resource: `s3://${bucketName}/${sourceKey} → ${destinationKey}`,
      usage: { objectCount: 1 },
      details: [
        'Performs a destination preflight, copies the object, then deletes the source after a successful copy.',
      ],
    }),
    touches: ({ bucketName }) => listingsOf(bucketName),
    // The flag is turned round: a kept original passes false.
    show: ({ isOriginalKept }, request) => showNewKey(queryClient, request, !isOriginalKept),
  });
}
