/*
 * Puts together the two sentences of the delete dialog, one on what goes with the folders and one
 * on whether it can come back. The file count and the versioning status are read independently,
 * and each sentence has a wording for an answer that is pending or failed, so neither read holds
 * up the other.
 */
import { useBucketVersioning } from '../../bucket-settings/index.ts';
import { Button } from '../../ui/index.ts';
import type { DeletionItem } from './deletionItems.ts';
import { useFileCount } from './useFileCount.ts';

interface Props {
  bucketName: string;
  items: readonly DeletionItem[];
  /** Leads to what was there earlier. */
  onTimeTravel: () => void;
}

/** Says how many files go with the folders, and whether anything can be brought back. Nobody has to wait for it. */
export function DeletionConsequences({ bucketName, items, onTimeTravel }: Props) {
  // Only folders are counted, as files in the selection are known already. Without a folder the
  // read is switched off and its sentence left out.
  const folders = items.filter(({ isFolder }) => isFolder).map(({ key }) => key);
  const count = useFileCount(bucketName, folders, { enabled: folders.length > 0 });
  const versioning = useBucketVersioning(bucketName);
  // Undefined both while it loads and after a failure; either way the last text below applies,
  // which promises nothing.
  const status = versioning.isSuccess ? versioning.data.status : undefined;
  // Shared by two of the texts below, of which one at most is shown.
  const timeTravel = (
    <Button variant="link" className="h-auto p-0" onClick={onTimeTravel}>
      Time Travel
    </Button>
  );
  // One folder with 1,234 files reads "The folder is deleted with everything in it: 1,234 files."
  return (
    <div className="flex flex-col gap-2">
      {folders.length > 0 && (
        <p aria-live="polite">
          {folders.length === 1 ? 'The folder is' : 'Folders are'} deleted with everything in{' '}
          {folders.length === 1 ? 'it' : 'them'}
          {count.isSuccess ? (
            <>
              : <strong className="tabular-nums">{count.data}</strong>.
            </>
          ) : count.isError ? (
            '.'
          ) : (
            ': counting…'
          )}
        </p>
      )}
      {/* The buttons below stay where they are when the answer comes. */}
      <p className="min-h-10">
        {status === 'Enabled' ? (
          <>The bucket keeps earlier versions, so this can be brought back with {timeTravel}.</>
        ) : status === 'Suspended' ? (
          <>Versioning is suspended: only versions from before that can be brought back, with {timeTravel}.</>
        ) : status === 'Disabled' ? (
          'This cannot be undone: the bucket keeps no earlier versions.'
        ) : (
          'This cannot be undone, unless the bucket has versioning: then earlier versions stay in it.'
        )}
      </p>
    </div>
  );
}
