/*
 * Lists the folders kept as full local copies and offers to pin or refresh the one that is shown.
 * The list comes from the drive status, which the parent supplies. Opening and unpinning go from a
 * row to the shared actions with the pin itself, while pinning is left to the parent.
 */
import type { DriveStatus, OfflinePin } from '@corvane/bridge/mounted-drive/drives.ts';
import { Badge, Button, ExactName, Section } from '../ui/index.ts';
import type { DriveActions } from './useDriveActions.ts';

interface Props {
  /**
   * Undefined as long as no status is there; the section then shows without badge and list.
   */
  status: DriveStatus | undefined;
  actions: DriveActions;
  /** Whether the shown folder can be pinned now. */
  isReady: boolean;
  /**
   * Takes nothing, as the parent knows which folder is shown. The same button serves for a first
   * pin and for a refresh.
   */
  onPin: () => void;
}

/** The folders that are on this computer whole, with a way to keep the shown one so. */
export function OfflinePins({ status, actions, isReady, onPin }: Props) {
  const { pins = [], nativeStatus } = status ?? {};
  return (
    <Section
      title="Available offline"
      actions={
        <>
          {nativeStatus && <Badge variant="secondary">{nativeStatus.label}</Badge>}
          <Button variant="outline" size="sm" disabled={!isReady || actions.isBusy} onClick={onPin}>
            Pin / refresh this prefix
          </Button>
        </>
      }
    >
      <p className="text-muted text-xs">
        Pinned folders are complete local mirrors that open without S3 connectivity. They are independent of
        the expiring VFS cache and remain available after unmounting.
      </p>
      {pins.length > 0 && (
        <ul className="mt-2 grid gap-2">
          {pins.map((pin) => (
            <PinRow key={pin.pinId} pin={pin} actions={actions} />
          ))}
        </ul>
      )}
    </Section>
  );
}

/**
 * One pinned folder. During a sync neither button works, since the copy is still changing. Another
 * busy action holds back unpinning but not opening.
 */
function PinRow({ pin, actions }: { pin: OfflinePin; actions: DriveActions }) {
  // The size may be missing, and then reads as 0.0 MiB; without the default it would be NaN.
  const { bucket, prefix, status, sizeBytes = 0, localPath, nativeStatus, error } = pin;
  const isSyncing = status === 'syncing';
  return (
    <li className="flex flex-wrap items-start gap-3 rounded-md border border-line px-3 py-2.5">
      <div className="min-w-48 flex-1">
        <div className="wrap-anywhere font-medium">
          <ExactName name={`${bucket}/${prefix}`} />
        </div>
        <p className="wrap-anywhere select-text text-muted text-xs">
          {status} · {(sizeBytes / 2 ** 20).toFixed(1)} MiB · {localPath}
          {nativeStatus && ` · ${nativeStatus}`}
        </p>
        {error && <p className="wrap-anywhere text-danger text-xs">{error}</p>}
      </div>
      <div className="flex gap-2">
        <Button variant="outline" size="sm" disabled={isSyncing} onClick={() => void actions.openPin(pin)}>
          Open offline
        </Button>
        <Button
          variant="destructive"
          size="sm"
          disabled={actions.isBusy || isSyncing}
          onClick={() => void actions.unpin(pin)}
        >
          Unpin
        </Button>
      </div>
    </li>
  );
}
