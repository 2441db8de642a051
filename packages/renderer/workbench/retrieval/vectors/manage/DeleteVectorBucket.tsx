/*
 * Confirms and deletes a vector bucket, and blocks the button while the bucket is known to have
 * indexes. Indexes are not deleted along with it: the notice sends the user to delete them one by
 * one, where each dialog tells what would be lost. The dialog closes on success and shows the
 * problem on failure.
 */
import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { useSettingChange } from '../../../../bucket-settings/index.ts';
import { dataOf } from '../../../../requests/index.ts';
import { formatCount } from '../../../../text/formatNumbers.ts';
import { ConfirmDialog, InlineNotice } from '../../../../ui/index.ts';
import { useVectorIndexes } from '../useIndexes.ts';
import { useDeleteVectorBucket } from './useIndexChanges.ts';

interface Props {
  bucket: Omit<IndexAddress, 'indexName'>;
  onClose: () => void;
}

/** Deletes a vector bucket without indexes when the user agrees. */
export function DeleteVectorBucket({ bucket, onClose }: Props) {
  const { region, bucketName } = bucket;
  // A list that is not read yet counts as empty here, so the notice and the block appear once
  // indexes are known. S3 Vectors itself refuses to delete a bucket that still has some.
  const indexes = dataOf(useVectorIndexes(region, bucketName)) ?? [];
  const remove = useDeleteVectorBucket();
  const deleting = useSettingChange(
    async () => {
      // Closing comes after the request, since a failed one has to leave the dialog open for its
      // message.
      await remove(bucket);
      onClose();
      return { title: 'Deleted', message: `Vector bucket '${bucketName}' deleted` };
    },
    { permission: 's3vectors:DeleteVectorBucket' },
  );
  return (
    <ConfirmDialog
      open
      onOpenChange={onClose}
      title={`Delete "${bucketName}"?`}
      description="The vector bucket goes with its policy and its tags. This cannot be undone."
      confirmLabel="Delete"
      pendingLabel="Deleting..."
      isPending={deleting.isPending}
      confirmDisabled={indexes.length > 0}
      onConfirm={deleting.run}
    >
      {indexes.length > 0 && (
        <InlineNotice
          variant="warning"
          title={
            indexes.length === 1
              ? 'It still has an index'
              : `It still has ${formatCount(indexes.length)} indexes`
          }
        >
          Delete each of them first. You see there what would be lost.
        </InlineNotice>
      )}
      {deleting.problem && <InlineNotice variant="danger">{deleting.problem}</InlineNotice>}
    </ConfirmDialog>
  );
}
