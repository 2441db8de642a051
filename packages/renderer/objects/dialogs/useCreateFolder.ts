import { useQueryClient } from '@tanstack/react-query';
import { connectionKey, expectConnection } from '../../connections/index.ts';
import { useBillableOperation } from '../../cost/index.ts';
import { refreshListings, showNewFolder } from '../actions/cachedListings.ts';

interface CreateFolderRequest {
  bucketName: string;
  /** The new folder's whole key, which ends in "/". */
  folderKey: string;
}

/** Makes an empty folder after the review of costs and permissions. It is sent once. */
export function useCreateFolder() {
  const queryClient = useQueryClient();
  const confirm = useBillableOperation();
  return async ({ bucketName, folderKey }: CreateFolderRequest): Promise<void> => {
    const connection = connectionKey();
    const isApproved = await confirm({
      operation: 's3-object-mutation',
      resource: `s3://${bucketName}/${folderKey}`,
      usage: { requestCount: 1 },
      permissions: ['s3:PutObject'],
      details: ['Creates one zero-byte object whose key ends with a slash.'],
    });
    if (!isApproved) throw new Error('Folder creation canceled during cost and permission review');
    await expectConnection(connection);

    try {
      const reply = await api.createFolder({ bucketName, folderKey });
      if (!reply.success)
        throw new Error(reply.error || `Failed to create folder. Code: ${reply.code || 'Unknown'}`);
    } catch (error) {
      // It may have been made all the same.
      refreshListings(queryClient, bucketName);
      throw error;
    }
    if (connectionKey() === connection) await showNewFolder(queryClient, bucketName, folderKey);
  };
}
