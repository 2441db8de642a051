/*
 * Shows one mounted drive: where it is, how it caches, what is still uploading and what went
 * wrong. Refreshing goes straight to the shared actions, while unmounting is left to the parent
 * through onUnmount. If the drive still has files to send, the actions hold a question for its
 * path, and the card turns that into a choice between waiting and unmounting now.
 */
import type { MountedDrive } from '@corvane/bridge/mounted-drive/drives.ts';
import { formatDateTime } from '../text/formatDateTime.ts';
import { Button, CollapsibleSection, ExactName, InlineNotice } from '../ui/index.ts';
import type { DriveActions } from './useDriveActions.ts';

/**
 * The keys are the values of cacheMode, so a new mode needs a text here.
 */
const kinds = { full: 'retained cached reads', writes: 'write cache', off: 'no content cache' };

interface Props {
  mount: MountedDrive;
  actions: DriveActions;
  /**
   * While this is true, the unmount button drops its aria-label, so that its loading text can be
   * what is read out.
   */
  isUnmounting: boolean;
  /**
   * Unmount and "Keep waiting" both call this without force; "Unmount now" passes true. The
   * buttons wrap it in arrow functions, because a click event handed on as the first argument
   * would count as force.
   */
  onUnmount: (force?: boolean) => void;
}

/** A drive that is mounted. */
export function MountCard({ mount, actions, isUnmounting, onUnmount }: Props) {
  // The number of upload errors is shown inside the line on pending uploads, so it does not appear
  // once nothing is pending.
  const { bucket, prefix, mountPath, pendingUploads, uploadErrors, credentialError, logs } = mount;
  const { question, isBusy } = actions;
  // Keeps the question itself and not just a yes or no, since the notice reads its count. That
  // count comes with the question and can differ from pendingUploads. The path must match, or the
  // notice would show on the cards of other drives too.
  const waiting =
    question?.kind === 'still-uploading' && question.mountPath === mountPath ? question : undefined;
  // Read by the loading text: 1 gives "Finishing 1 upload…", 2 gives "Finishing 2 uploads…", and
  // with 0 the text is "Unmounting…".
  const count = `${pendingUploads} ${pendingUploads === 1 ? 'upload' : 'uploads'}`;
  return (
    <li className="grid gap-2 rounded-md border border-line px-3 py-2.5">
      <div className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <div className="wrap-anywhere font-medium">
            <ExactName name={`${bucket}/${prefix}`} />
          </div>
          <p className="wrap-anywhere select-text text-muted text-xs">
            {mountPath} · {mount.readOnly ? 'read-only' : 'read/write'}
            {mount.method === 'nfsmount' && ' · NFS client'} · {kinds[mount.cacheMode]} · since{' '}
            {formatDateTime(mount.startedAt)}
          </p>
          {pendingUploads > 0 && (
            <p className="text-xs">
              {pendingUploads} {pendingUploads === 1 ? 'file' : 'files'} uploading to S3
              {uploadErrors > 0 && ` · ${uploadErrors} retrying after an error`}
            </p>
          )}
          {credentialError && <p className="wrap-anywhere text-danger text-xs">{credentialError}</p>}
        </div>
        <div className="flex gap-2">
          {mount.canRefresh && (
            <Button
              variant="outline"
              size="sm"
              aria-label={`Refresh listings for ${mountPath}`}
              disabled={isBusy}
              onClick={() => void actions.refresh(mountPath)}
            >
              Refresh
            </Button>
          )}
          <Button
            variant="outline"
            size="sm"
            aria-label={isUnmounting ? undefined : `Unmount ${mountPath}`}
            disabled={isBusy}
            loading={isUnmounting}
            loadingText={pendingUploads > 0 ? `Finishing ${count}…` : 'Unmounting…'}
            onClick={() => onUnmount()}
          >
            Unmount
          </Button>
        </div>
      </div>
      {waiting && (
        <InlineNotice variant="danger">
          {waiting.count === 1
            ? '1 file is still being saved or uploading. Wait for it,'
            : `${waiting.count} files are still being saved or uploading. Wait for them,`}{' '}
          or unmount now: unsent files stay on this computer and upload the next time you mount this drive (or
          with Upload now).
          <span className="mt-2 flex gap-2 text-ink">
            <Button variant="outline" size="sm" disabled={isBusy} onClick={() => onUnmount()}>
              Keep waiting
            </Button>
            <Button variant="outline" size="sm" disabled={isBusy} onClick={() => onUnmount(true)}>
              Unmount now
            </Button>
          </span>
        </InlineNotice>
      )}
      {logs.length > 0 && (
        <CollapsibleSection title="Recent companion log" className="text-xs">
          <pre className="max-h-40 select-text overflow-auto whitespace-pre-wrap rounded-sm bg-canvas px-2 py-1.5">
            {logs.join('\n')}
          </pre>
        </CollapsibleSection>
      )}
    </li>
  );
}
