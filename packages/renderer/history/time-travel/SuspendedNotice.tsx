/*
 * Warns that versioning of the bucket is suspended, and renders nothing in any other state.
 */
import { useBucketVersioning } from '../../bucket-settings/index.ts';
import { InlineNotice } from '../../ui/index.ts';

/** Says what the history of a bucket lacks that keeps no versions any more. */
export function SuspendedNotice({ bucketName }: { bucketName: string }) {
  const reading = useBucketVersioning(bucketName);
  // The first two checks make sure that there is data to look at. A reread that fails leaves the
  // earlier data, so the warning stays.
  if (reading.isPending || reading.isLoadingError || reading.data.status !== 'Suspended') return null;
  return (
    <InlineNotice variant="warning" title="Versioning is suspended" className="text-xs">
      Existing version history can still be browsed. New writes use a single <code>null</code> version, so
      overwritten or deleted data from the suspended period may be unrecoverable and snapshots may be
      incomplete. Restoring can permanently replace the current <code>null</code> version. Re-enable
      versioning under <strong>Bucket Settings → Versioning</strong> to preserve future changes and make
      restores reversible.
    </InlineNotice>
  );
}
