/*
 * Asks for confirmation of an upload action, and shows progress while many uploads are aborted.
 * The action itself opens the dialog: as long as there is one it is open, and it closes when the
 * caller takes the action away. There are three shapes to tell apart: a single upload, a rule, and
 * a list of targets. Title, buttons, description and progress all follow from that shape.
 */
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { ConfirmDialog, ExactName, Progress } from '../../ui/index.ts';
import type { UploadAction } from './useUploadActions.ts';

interface Props {
  /**
   * Undefined means that nothing is being asked.
   */
  action: UploadAction | undefined;
  /** How many uploads of the bucket Corvane needs itself. */
  ownedCount: number;
  /**
   * Comes from the caller, who runs the action; the dialog does not close itself on confirming.
   */
  isPending: boolean;
  /** How many uploads a long run has dealt with. */
  done: number | undefined;
  /**
   * Called for any request to open or close, as the dialog is held open while it is rendered. The
   * caller has to clear the action here.
   */
  onCancel: () => void;
  /**
   * Gets back the very action that was described, so what is carried out is what was confirmed.
   */
  onConfirm: (action: UploadAction) => void;
}

/** Asks before parts are thrown away, or a rule is to do that. */
export function ConfirmUploadAction({ action, ownedCount, isPending, done, onCancel, onConfirm }: Props) {
  if (!action) return null;
  // The wording has two forms, rule or abort. The plural in the title needs more than one target,
  // so a single upload and a list of one both read "Abort multipart upload?".
  const isRule = action.kind === 'rule';
  return (
    <ConfirmDialog
      open
      onOpenChange={onCancel}
      title={
        isRule
          ? 'Apply lifecycle rule?'
          : `Abort multipart upload${'targets' in action && action.targets.length > 1 ? 's' : ''}?`
      }
      description={<Consequences action={action} ownedCount={ownedCount} />}
      confirmLabel={isRule ? 'Apply rule' : 'Abort'}
      pendingLabel={isRule ? 'Applying…' : 'Aborting…'}
      isPending={isPending}
      onConfirm={() => onConfirm(action)}
    >
      {done !== undefined && 'targets' in action && (
        <div role="status" className="grid gap-2">
          <Progress aria-label="Aborted" value={(100 * done) / action.targets.length} />
          <p className="tabular-nums">
            {formatCount(done)} of {formatCount(action.targets.length)}
          </p>
        </div>
      )}
    </ConfirmDialog>
  );
}

/**
 * Says what will be lost. The two early returns leave only the actions with a list of targets for
 * the last text.
 */
function Consequences({ action, ownedCount }: { action: UploadAction; ownedCount: number }) {
  // Shows the upload ID too, because one key can have several unfinished uploads.
  if (action.kind === 'one')
    return (
      <div className="wrap-anywhere grid gap-2">
        <p>
          Aborting will discard all uploaded parts for <ExactName name={action.target.key} />.
        </p>
        <p className="text-xs">Upload ID: {action.target.uploadId}</p>
        <p>This cannot be undone.</p>
      </div>
    );
  // A rule concerns uploads in general and has no targets, so it names a number of days instead of
  // a number of uploads.
  if (action.kind === 'rule')
    return (
      <p>
        Install / update an <code>AbortIncompleteMultipartUpload</code> lifecycle rule on this bucket. Future
        incomplete uploads will be cleaned up after {pluralizeCount(action.days, 'day')}.
      </p>
    );
  // For 3 uploads and 7 days the sentence says that 3 uploads older than 7 days are aborted;
  // without an age limit that part falls away.
  const age = action.kind === 'olderThan' ? ` older than ${pluralizeCount(action.days, 'day')}` : '';
  return (
    <p>
      Aborting {pluralizeCount(action.targets.length, 'multipart upload')}
      {age}. All uploaded parts will be discarded.
      {ownedCount > 0 && ' In-progress Corvane uploads are excluded automatically.'}
    </p>
  );
}
