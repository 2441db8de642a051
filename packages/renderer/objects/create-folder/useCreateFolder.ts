/*
 * Describes the creation of a folder to useChange: the request, the review before it, the wording
 * of a failure and the effect on cached listings. CreateFolderDialog awaits the resulting function
 * and handles what it throws.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useChange } from '../../requests/index.ts';
import { listingsOf, showNewFolder } from '../listing/cachedListings.ts';

interface CreateFolderRequest {
  bucketName: string;
  /** The new folder's whole key, which ends in "/". */
  folderKey: string;
}

/** Makes an empty folder after the review of costs and permissions. */
export function useCreateFolder() {
  const queryClient = useQueryClient();
  return useChange({
    request: (request: CreateFolderRequest) => api.createFolder(request),
    reason: ({ error, code }) => error || `Failed to create folder. Code: ${code || 'Unknown'}`,
    name: 'Folder creation',
    // Built from the same values as the request, so the resource under review is the key that gets
    // written.
    review: ({ bucketName, folderKey }) => ({
      operation: 's3-object-mutation',
      resource: `s3://${bucketName}/${folderKey}`,
      usage: { requestCount: 1 },
      permissions: ['s3:PutObject'],
      details: ['Creates one zero-byte object whose key ends with a slash.'],
    }),
    // Covers the listings of the whole bucket, not only the parent folder's.
    touches: ({ bucketName }) => listingsOf(bucketName),
    // The reply is not used: the request's own key already says where the folder appears.
    show: (_, { bucketName, folderKey }) => showNewFolder(queryClient, bucketName, folderKey),
  });
}
