/*
 * Shows the search over a bucket's local index, or says why there is none. The index status
 * decides the body: loading, a failed read, the search itself, or a hint that leads to the index
 * settings. Both ways out, to the settings and to a found object, close this dialog first and then
 * hand over through openTool.
 */
import type { InventoryObjectRow } from '@corvane/bridge/local-index/inventory.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Database, ListTree } from 'lucide-react';
import { ReadFailure } from '../../bucket-settings/index.ts';
import { useProviderCapabilities } from '../../connections/index.ts';
import { useLocalIndexStatus } from '../../hooks/useLocalIndexStatus.ts';
import { formatAge } from '../../text/formatAge.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { Button, PageState, WorkDialog } from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { OnlyAtAws } from '../OnlyAtAws.tsx';
import { showFoundObject } from '../showFoundObject.ts';
import { IndexSearch } from './IndexSearch.tsx';

type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName' | 'openTool'>;

/** Finds objects by what the local index knows of them. */
export function InventorySearchDialog({ isOpen, onOpenChange, bucketName, openTool }: Props) {
  const { isCompatible } = useProviderCapabilities();
  // With no stale time, a status kept from an earlier opening counts as old at once, so indexing
  // done in the meantime is noticed.
  const reading = useLocalIndexStatus(bucketName, { staleTime: 0 });
  const close = () => onOpenChange(false);
  // The settings open on their index tab, where the bucket can be indexed.
  const openSettings = () => {
    close();
    openTool('bucket-settings', { tab: 'index' });
  };
  // Takes the row as the index gave it; showFoundObject tells folders from objects by the key.
  const navigateTo = (row: InventoryObjectRow) => {
    close();
    showFoundObject(bucketName, row, openTool);
  };
  // Stays undefined until a read has succeeded, so neither the search nor the hint about a missing
  // index shows before the answer is known.
  const status = reading.isSuccess ? reading.data.status : undefined;
  return (
    <WorkDialog
      open={isOpen}
      onOpenChange={onOpenChange}
      className="w-[95%] max-w-5xl"
      title={
        <>
          <ListTree aria-hidden />
          Inventory index — {visibleName(bucketName)}
        </>
      }
      description={describe(status?.updatedAt)}
    >
      {isCompatible && <OnlyAtAws />}
      {reading.isPending && <PageState variant="loading" title="Looking into the index..." />}
      {reading.isLoadingError && (
        <ReadFailure what="the local index" reading={reading} permission="s3:GetInventoryConfiguration" />
      )}
      {status?.indexed && (
        <IndexSearch bucketName={bucketName} onChoose={navigateTo} onOpenSettings={openSettings} />
      )}
      {status && !status.indexed && !isCompatible && (
        <PageState
          variant="empty"
          icon={<Database />}
          title="This bucket is not indexed yet"
          description="Read one of its inventory reports in to find any object by a piece of its name, without listing the bucket."
          action={<Button onClick={openSettings}>Open Index settings</Button>}
        />
      )}
    </WorkDialog>
  );
}

/**
 * Without a time, as before the status is read, only the sentence about the cost is given, so no
 * age is claimed for an index that may not exist.
 */
function describe(updatedAt: number | undefined): string {
  const cost = 'Searched on this computer, without a request to S3.';
  if (updatedAt === undefined) return cost;
  return `${cost} Shows the bucket as of ${formatDateTime(updatedAt)} (${formatAge(updatedAt)}).`;
}
