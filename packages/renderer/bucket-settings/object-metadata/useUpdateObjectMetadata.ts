import type { MetadataUpdate } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import { useChange } from '../../requests/index.ts';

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
    touches: ({ bucketName, key }) => [
      // Corrects the listings, too.
      ['objectMetadata', bucketName, key],
      // To S3 it is a new object, which may have lost its tags and its restored copy.
      ['objectTagging', bucketName, key],
      ['glacier-status', bucketName, key],
      ['previewObject', bucketName, key],
      ['objectVersions', bucketName],
    ],
  });
}
