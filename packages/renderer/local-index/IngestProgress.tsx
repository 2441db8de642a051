/*
 * Turns the latest news of a running import into a message, a bar and a count of rows, beside a
 * button that asks for the import to be stopped.
 */
import type { InventoryProgress } from '@corvane/bridge/local-index/inventory.ts';
import { useSettingChange } from '../bucket-settings/index.ts';
import { formatCount } from '../text/formatNumbers.ts';
import { Button, Progress } from '../ui/index.ts';

interface Props {
  bucketName: string;
  /**
   * Any field may be missing, and the view still has to make sense.
   */
  progress: Partial<InventoryProgress>;
}

/** How far a report is read in, and the way to stop that. */
export function IngestProgress({ bucketName, progress }: Props) {
  const { message = 'Reading the report in…', fraction, insertedRows, inventoryId = '' } = progress;
  // This only sends the request. The view stays until its parent has no progress to pass any more.
  const cancel = useSettingChange(async () => {
    await api.inventoryCancelIngest({ sourceBucket: bucketName, inventoryId });
    return undefined;
  });
  // A `fraction` of 0.5 fills the bar to 50; an unknown one leaves it at 0.
  return (
    <div className="grid gap-2">
      <div className="flex items-center gap-3">
        <p role="status" className="wrap-anywhere min-w-0 flex-1">
          {message}
        </p>
        <Button variant="outline" loading={cancel.isPending} onClick={cancel.run}>
          Cancel
        </Button>
      </div>
      <Progress aria-label="Indexing" value={100 * (fraction ?? 0)} />
      {insertedRows !== undefined && (
        <p className="text-muted text-xs tabular-nums">{formatCount(insertedRows)} rows read</p>
      )}
    </div>
  );
}
