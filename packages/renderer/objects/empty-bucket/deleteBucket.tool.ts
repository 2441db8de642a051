/*
 * Offers deletion in a bucket's menu, turns it down while that bucket is being emptied, and
 * otherwise loads the dialog on demand.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Trash2 } from 'lucide-react';
import type { Tool } from '../../window/index.ts';
import { isEmptyingBucket } from './emptyingBucketsStore.ts';

/** Deletes the bucket, if it is empty. */
export const deleteBucket: Tool = {
  id: 'delete-bucket',
  on: 'bucket',
  label: 'sidebar.row.delete',
  icon: Trash2,
  menu: [4, 1],
  isDestructive: true,
  // A completed or failed emptying does not refuse; the running state alone does.
  refusal: ({ bucketName }) =>
    isEmptyingBucket(bucketName)
      ? {
          title: `“${visibleName(bucketName)}” is being emptied`,
          message: 'It can be deleted as soon as that is done.',
        }
      : undefined,
  dialog: async () => (await import('./DeleteBucketDialog.tsx')).DeleteBucketDialog,
};
