import type { RestoreState } from '@corvane/bridge/bucket-settings/archive.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { Button, InlineNotice } from '../../ui/index.ts';
import type { useGlacierRestoreStatus } from './useGlacierRestoreStatus.ts';

interface Props {
  status: ReturnType<typeof useGlacierRestoreStatus>;
  /** Shows nothing for an object that needs no restore. */
  hideActiveStorage?: boolean;
  /** Leads to the restore of an archived object. Its storage class may be another than when it was listed. */
  onRestore?: (storageClass: string) => void;
  className?: string;
}

/** Says how an object stands with the archive, and asks again when the user wants to know. */
export function RestoreStatusBanner({ status, hideActiveStorage = false, onRestore, className }: Props) {
  if (hideActiveStorage && status.isSuccess && status.data.restore.state === 'not-glacier') return null;
  const [title, text] = describe(status);
  return (
    <InlineNotice variant={status.isError ? 'warning' : 'info'} title={title} className={className}>
      <div className="flex flex-wrap items-end justify-end gap-x-2 gap-y-2">
        <p className="min-w-0 grow basis-52 text-pretty">{text}</p>
        {onRestore && status.isSuccess && status.data.restore.state === 'not-restored' && (
          <Button size="sm" onClick={() => onRestore(status.data.storageClass)}>
            Restore…
          </Button>
        )}
        <Button
          variant="outline"
          size="sm"
          className="text-ink"
          // The label changes each time the status is asked for, which nobody wants to have read out.
          aria-live="off"
          loading={status.isFetching}
          loadingText="Checking…"
          onClick={() => status.refetch()}
        >
          Refresh restore status
        </Button>
      </div>
    </InlineNotice>
  );
}

function describe(status: Props['status']): [title: string, text: string] {
  if (status.isError)
    return ['Unable to check restore status', messageOf(status.error, 'Status fetch failed')];
  if (status.isPending) return ['Checking restore status…', 'Reading the current state from S3.'];
  const { restore } = status.data;
  switch (restore.state) {
    case 'in-progress':
      return [
        'Restoration in progress',
        'S3 is restoring this object. Status refreshes automatically every 30 seconds while this view is open.',
      ];
    case 'restored':
      return ['Restoration complete', `The restored copy is available until ${endOf(restore)}.`];
    case 'not-restored':
      return ['Object is archived', 'Restore this object before previewing or downloading its contents.'];
    case 'not-glacier':
      return ['Restore not required', restore.reason];
  }
}

/** When a restored copy goes. Compatible servers may write that in a way that nobody can read. */
function endOf({ expiresAt }: Extract<RestoreState, { state: 'restored' }>): string {
  return Number.isNaN(Date.parse(expiresAt)) ? expiresAt : formatDateTime(expiresAt);
}
