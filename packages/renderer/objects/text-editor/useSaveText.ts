import type { TextEdit } from '@corvane/bridge/objects/objectText.ts';
import { newestVersionKeys } from '../../bucket-settings/index.ts';
import { useChange } from '../../requests/index.ts';
import { listingsOf } from '../listing/cachedListings.ts';

/** Saves a text in the place of the object that it was read from, after the review of costs and permissions. */
export function useSaveText() {
  return useChange({
    request: (edit: Omit<TextEdit, 'confirm'>) => api.tier4SaveObjectTextContent({ ...edit, confirm: true }),
    reason: 'Save failed',
    name: 'Save',
    review: ({ bucketName, key, content, createBackup }) => ({
      operation: 's3-upload',
      resource: `s3://${bucketName}/${key}`,
      usage: { objectCount: createBackup ? 2 : 1, bytes: new Blob([content]).size },
      permissions: ['s3:GetObject', 's3:GetObjectTagging', 's3:PutObject'],
      details: [
        'Uses the ETag captured when the editor opened; a concurrent change causes a conflict instead of a silent overwrite.',
        createBackup
          ? 'Copies the exact source ETag into a hidden .mirelo-edit-backups prefix before overwriting.'
          : 'No backup copy will be created; bucket versioning may still retain a prior version.',
        'Preserves current object metadata, tags, storage class, and server-side encryption settings.',
      ],
    }),
    touches: (object) => [...listingsOf(object.bucketName), ...newestVersionKeys(object)],
  });
}
