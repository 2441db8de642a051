/*
 * Draws the form for the log destination over a draft that the parent owns. Each keystroke or tick
 * sends a whole new draft up through `onDraft`, and the trimmed target derived from it feeds the
 * check, the delivery plan and the save.
 */
import { useProviderCapabilities } from '../../connections/index.ts';
import { TextField } from '../../ui/index.ts';
import { SettingForm } from '../setting/SettingForm.tsx';
import { useCheckedForm } from '../setting/useCheckedForm.ts';
import { DeliveryGrant } from './DeliveryGrant.tsx';
import type { LogDestination } from './useBucketLogging.ts';

/** What the user has typed and ticked. */
export interface LoggingDraft extends LogDestination {
  /** S3 is to get the right to write into the target. */
  isGranting: boolean;
}

interface Props {
  bucketName: string;
  draft: LoggingDraft;
  isUnsaved: boolean;
  onDraft: (draft: LoggingDraft) => void;
  saving: { isPending: boolean; problem: string };
  /**
   * Gets the target without `isGranting`; the parent reads that from the draft it holds.
   */
  onSave: (target: LogDestination) => void;
  onDiscard: () => void;
}

/** Asks where the log goes, and whether S3 is to be let in there. */
export function LoggingForm({ bucketName, draft, isUnsaved, onDraft, saving, onSave, onDiscard }: Props) {
  const { isCompatible } = useProviderCapabilities();
  // The fields show the draft as typed, because trimming it there would swallow a space while the
  // user is still typing. A draft of “ logs ” is checked, planned for and saved as “logs”.
  const target = { targetBucket: draft.targetBucket.trim(), targetPrefix: draft.targetPrefix.trim() };
  // Runs on the trimmed name, so a bucket of blanks only counts as missing. The prefix may be
  // empty and has no check.
  const found = { targetBucket: target.targetBucket ? undefined : 'Target bucket is required' };
  const { faults, submit } = useCheckedForm(found, () => onSave(target));
  return (
    <SettingForm
      title="Log Destination"
      submitLabel="Save"
      saving={saving}
      isUnsaved={isUnsaved}
      onSubmit={submit}
      cancelLabel="Discard changes"
      onCancel={onDiscard}
    >
      <div className="grid grid-cols-2 items-start gap-3">
        <TextField
          label="Target Bucket *"
          hint="Another bucket in the same Region"
          fault={faults.targetBucket}
          aria-label="Logging target bucket"
          placeholder="my-log-bucket"
          value={draft.targetBucket}
          onChange={(targetBucket) => onDraft({ ...draft, targetBucket })}
        />
        <TextField
          label="Target Prefix"
          aria-label="Logging target prefix"
          placeholder="logs/"
          value={draft.targetPrefix}
          onChange={(targetPrefix) => onDraft({ ...draft, targetPrefix })}
        />
      </div>
      {isCompatible ? (
        <p className="text-muted text-xs">
          The server must be allowed to write to the target bucket. Set that up on the target yourself.
        </p>
      ) : (
        <DeliveryGrant
          bucketName={bucketName}
          target={target}
          isGranting={draft.isGranting}
          onChange={(isGranting) => onDraft({ ...draft, isGranting })}
        />
      )}
    </SettingForm>
  );
}
