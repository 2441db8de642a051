/*
 * Shows for the selected bucket whether it has a local index, how many objects that holds and
 * whether it is fresh enough to be searched. LargeBuckets handles the case without a bucket, so
 * that IndexStatus and its reading exist only when there is a name to ask for. Changing the index
 * happens elsewhere, in the tab that the button opens.
 */
import { useLocalIndexStatus } from '../../hooks/useLocalIndexStatus.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { Button, InlineNotice } from '../../ui/index.ts';
import type { WorkspaceProps } from '../../window/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';

interface Props extends Pick<WorkspaceProps, 'onOpenTool'> {
  /**
   * Undefined while no bucket is selected; the button is disabled then and a hint takes the place
   * of the status.
   */
  bucketName: string | undefined;
}

/** Tells whether a bucket can be searched on this computer, without asking S3 for each thousand keys. */
export function LargeBuckets({ bucketName, onOpenTool }: Props) {
  return (
    <WorkbenchPanel
      panel="latency-budget"
      title="Large buckets"
      description="S3 lists 1,000 keys at a time. A local index answers searches, sizes and ages of a whole bucket at once."
      actions={
        <Button
          variant="outline"
          size="sm"
          disabled={bucketName === undefined}
          onClick={() => onOpenTool('bucket-settings', 'index')}
        >
          Local index…
        </Button>
      }
    >
      {bucketName === undefined ? (
        <p className="text-muted">Select a bucket to see whether it has one.</p>
      ) : (
        <IndexStatus key={bucketName} bucketName={bucketName} />
      )}
    </WorkbenchPanel>
  );
}

function IndexStatus({ bucketName }: { bucketName: string }) {
  // A stale time of 0 makes each mount ask anew, since an index can be built or grow old while
  // this view is closed.
  const reading = useLocalIndexStatus(bucketName, { staleTime: 0 });
  if (reading.isPending) return <p className="text-muted">Looking for the index of {bucketName}…</p>;
  // True only if the first load failed. When a later one fails, the status read before stays on
  // show. Past this check and the one for pending, the data is there to be read below.
  if (reading.isLoadingError)
    return (
      <InlineNotice variant="warning">
        The local index could not be read. {reading.error.message}
      </InlineNotice>
    );
  // The count may be missing and is then shown as 0; a missing time leaves out the “as of” part.
  const { indexed, fresh, objectCount = 0, updatedAt } = reading.data.status;
  if (!indexed) return <p>{bucketName} has no local index: it is searched at S3, page by page.</p>;
  return (
    <p>
      {pluralizeCount(objectCount, 'object')} of {bucketName} are in its local index
      {updatedAt !== undefined && `, as of ${formatDateTime(updatedAt)}`}.
      {!fresh && ' That is too long ago: it is searched at S3 until the index is renewed.'}
    </p>
  );
}
