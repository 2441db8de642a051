import type { MetadataUpdate } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import { useChange } from '../../requests/index.ts';
import { newestVersionKeys } from '../newestVersionKeys.ts';

/** Gives an object other metadata after the review of costs and permissions. */
export function useUpdateObjectMetadata() {
  return useChange({
    request: (update: MetadataUpdate) => api.updateObjectMetadata(update),
    reason: 'Failed',
    name: 'Metadata update',
    review: ({ bucketName, key }) => ({
      operation: 's3-object-mutation',
      resource: `s3://${bucketName}/${key}`,
      usage: { requestCount: 1 },
      permissions: ['s3:GetObject', 's3:PutObject'],
      details: [
        'S3 rewrites the object to replace user metadata; object size and storage class are preserved by the service handler.',
      ],
    }),
    // The metadata correct the listings, once they are read.
    touches: newestVersionKeys,
  });
}
