/*
 * Asks for consent to Object Lock and spells out what the chosen mode and period mean for new
 * files. It reads the bucket's versioning itself and disables the confirm button while that is
 * being fetched, or when a successful reading says anything but Enabled. In the second case a
 * notice leads to the versioning tab. Nothing is saved from here: the caller does that in
 * onConfirm.
 */
import type { DefaultRetention } from '@corvane/bridge/bucket-settings/objectLock.ts';
import { ConfirmDialog, InlineNotice, NoticeButton } from '../../ui/index.ts';
import type { OpenTool } from '../../window/index.ts';
import { useBucketVersioning } from '../versions/useBucketVersioning.ts';
import { describePeriod } from './retentionDraft.ts';

interface Props {
  bucketName: string;
  /** What new objects get with it. */
  retention: DefaultRetention;
  openTool: OpenTool;
  /**
   * The dialog is open for as long as it is mounted, so the caller has to stop rendering it here.
   */
  onClose: () => void;
  onConfirm: () => void;
}

/** Asks before a bucket gets Object Lock, which it keeps for good. */
export function EnableObjectLockDialog({ bucketName, retention, openTool, onClose, onConfirm }: Props) {
  const versioning = useBucketVersioning(bucketName);
  // Where that cannot be read, the server decides.
  const isMissing = versioning.isSuccess && versioning.data.status !== 'Enabled';
  // A retention of 30 days gives "30 days", which both the Compliance and the Governance text put
  // into their sentence.
  const period = describePeriod(retention);
  return (
    <ConfirmDialog
      open
      onOpenChange={onClose}
      title="Switch on Object Lock for good?"
      description={
        <div className="wrap-anywhere grid gap-2">
          <p>
            Object Lock can never be switched off again for <strong className="text-ink">{bucketName}</strong>
            . It needs versioning, which can then no longer be suspended.
          </p>
          <p>
            {retention.mode === 'COMPLIANCE'
              ? `Compliance means that nobody can delete a new file for ${period}, not even the root user, and nobody can shorten that time.`
              : `New files are locked for ${period} in Governance mode: only users with special permissions can delete them before. In Compliance mode nobody could, not even the root user.`}
          </p>
        </div>
      }
      confirmLabel="Switch on Object Lock"
      confirmDisabled={isMissing || versioning.isFetching}
      onConfirm={onConfirm}
    >
      {isMissing && (
        <InlineNotice variant="warning" title="This bucket keeps no versions at present">
          Switch on versioning first, then come back.
          <NoticeButton onClick={() => openTool('bucket-settings', { bucketName, tab: 'versioning' })}>
            Open versioning
          </NoticeButton>
        </InlineNotice>
      )}
    </ConfirmDialog>
  );
}
