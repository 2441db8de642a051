/*
 * Lists the locally saved policies that belong to one bucket on the current endpoint and lets each
 * go back into the editor. It follows two stores, so a new snapshot or a change of connection
 * shows at once. Restoring is left to the caller's `onRestore`, while clearing goes straight to
 * the store.
 */
import { useStore } from 'zustand';
import { credentialsStore } from '../../../connections/index.ts';
import { formatAge } from '../../../text/formatAge.ts';
import { formatDateTime } from '../../../text/formatDateTime.ts';
import { pluralizeCount } from '../../../text/formatNumbers.ts';
import { formatObjectSize } from '../../../text/formatObjectSize.ts';
import { Button } from '../../../ui/index.ts';
import { inspectorStore } from '../../../window/index.ts';
import { ContextNote } from './ContextNote.tsx';

interface Props {
  bucketName: string;
  /** Missing while there is no editor that could take it. */
  onRestore: ((text: string) => void) | undefined;
}

/** The policies that the bucket has had, as far as they were saved here. */
export function PolicySnapshotHistory({ bucketName, onRestore }: Props) {
  const endpoint = useStore(credentialsStore, ({ endpointUrl }) => endpointUrl);
  const history = useStore(inspectorStore, ({ policyHistory }) => policyHistory);
  // Buckets on different servers can share a name, so the endpoint must match too; undefined
  // matches snapshots saved without one. Filtering happens outside the selector, because a new
  // array from each call would look to `useStore` like a change.
  const snapshots = history.filter((one) => one.bucket === bucketName && one.endpoint === endpoint);
  const { clearPolicyHistory } = inspectorStore.getState();
  if (!snapshots.length)
    return (
      <ContextNote>
        Saved policies for this bucket will appear here. History is local only — not S3 versioning.
      </ContextNote>
    );
  // Clear passes the same pair of bucket and endpoint as the filter, so other snapshots stay.
  // Without `onRestore` the list remains readable and only its buttons are disabled.
  return (
    <>
      <div className="flex items-center justify-between gap-2 text-muted text-xs">
        {pluralizeCount(snapshots.length, 'saved snapshot')}
        <Button
          variant="ghost"
          size="sm"
          title="Clear saved snapshots for this bucket"
          onClick={() => clearPolicyHistory({ bucket: bucketName, endpoint })}
        >
          Clear
        </Button>
      </div>
      <ul>
        {snapshots.map(({ at, bytes, text }) => (
          <li key={`${at} ${text}`} className="flex items-center justify-between gap-2">
            <span title={formatDateTime(at)}>
              {formatAge(at)} <span className="text-muted text-xs">{formatObjectSize(bytes)}</span>
            </span>
            <Button variant="ghost" size="sm" disabled={!onRestore} onClick={() => onRestore?.(text)}>
              Restore
            </Button>
          </li>
        ))}
      </ul>
    </>
  );
}
