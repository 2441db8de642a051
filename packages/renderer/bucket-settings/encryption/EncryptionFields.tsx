/*
 * Keeps a draft of the encryption, shows only the fields that the chosen algorithm uses, and saves
 * the draft through a reviewed change. Submitting runs `saving`, which turns the draft into a
 * request, closes the form once S3 has accepted it and returns the message to show. If the save
 * fails or the review is declined, the form stays open with the draft as it was.
 */
import { useId } from 'react';
import { ReviewDeclined } from '../../requests/index.ts';
import { Button, ChoiceField, FieldHint, Label, Switch, TextField } from '../../ui/index.ts';
import { useDraft } from '../setting/useDraft.ts';
import { useFocusAfterWork } from '../setting/useFocusAfterWork.ts';
import { useOpenedForm } from '../setting/useOpenedForm.ts';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { describeDefaultEncryption, encryptionAlgorithmLabels } from './describeEncryption.ts';
import { chosenEncryption, type EncryptionForm } from './encryptionForm.ts';
import { usePutBucketEncryption } from './useBucketEncryption.ts';

interface Props {
  bucketName: string;
  /** What it begins with. */
  begun: EncryptionForm;
  /**
   * Called by Cancel and after an accepted change, not after a failed one.
   */
  onClose: () => void;
}

/** Lets the user choose how a bucket encrypts, in as few lines as that takes. */
export function EncryptionFields({ bucketName, begun, onClose }: Props) {
  const [form, change] = useDraft(begun);
  const put = usePutBucketEncryption();
  const saving = useSettingChange(
    async () => {
      // There are three ways out: a message after success, nothing after a declined review, and an
      // error that is passed on for `useSettingChange` to report.
      try {
        const answer = await put({ bucketName, encryption: chosenEncryption(form) });
        // Reached only when the change was accepted, as `put` throws otherwise. The form closes
        // even if there is a warning, because there is nothing left to save.
        onClose();
        const title = 'Default encryption updated';
        // An answer with a warning has no encryption to describe: S3 took the change, but it could
        // not be read back.
        if ('warning' in answer) return { variant: 'warning', title, message: answer.warning };
        return { title, message: `S3 now reports: ${describeDefaultEncryption(answer.encryption)}.` };
      } catch (error) {
        // Returning nothing ends the run without a message and without an error in the form.
        if (error instanceof ReviewDeclined) return;
        throw error;
      }
    },
    { title: 'Default encryption not changed' },
  );
  const formBox = useOpenedForm(true);
  const saveButton = useFocusAfterWork(saving.isPending);
  // Decides which fields are shown: 'AES256' has neither key nor switch, 'aws:kms' has both, and
  // 'aws:kms:dsse' has the key alone.
  const { algorithm } = form;
  return (
    <form
      ref={formBox}
      aria-label="Change default encryption"
      data-unsaved
      className="grid gap-3"
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load the page anew. Enter in the
        // key field comes through here as well as the button.
        event.preventDefault();
        void saving.run();
      }}
    >
      <div className="grid grid-cols-2 gap-4">
        <ChoiceField
          label="Encryption type"
          choices={encryptionAlgorithmLabels}
          value={algorithm}
          onChange={(next) => change({ algorithm: next })}
        />
        {algorithm !== 'AES256' && (
          <TextField
            label="KMS key (optional)"
            className="font-mono text-code"
            placeholder="Key ARN, key ID or alias — empty uses aws/s3"
            value={form.key}
            onChange={(key) => change({ key })}
          />
        )}
      </div>
      {algorithm === 'aws:kms' && (
        <BucketKeySwitch isOn={form.bucketKey} onChange={(bucketKey) => change({ bucketKey })} />
      )}
      <div className="flex items-center gap-2">
        <div className="wrap-anywhere mr-auto min-w-0">
          {saving.problem && <FieldHint variant="error">{saving.problem}</FieldHint>}
          {algorithm === 'aws:kms:dsse' && (
            <FieldHint>DSSE-KMS adds a per-GB charge and does not support S3 Bucket Keys.</FieldHint>
          )}
          <FieldHint>
            Applies to objects written after the change. Existing objects keep their current encryption.
          </FieldHint>
        </div>
        <Button variant="outline" disabled={saving.isPending} onClick={onClose}>
          Cancel
        </Button>
        <Button ref={saveButton} type="submit" loading={saving.isPending} loadingText="Saving…">
          Save encryption
        </Button>
      </div>
    </form>
  );
}

/**
 * The switch for the Bucket Key, which holds no state of its own: the draft above has the value.
 */
function BucketKeySwitch({ isOn, onChange }: { isOn: boolean; onChange: (isOn: boolean) => void }) {
  // An id of its own for each instance ties the label and, with 'hint' added, the explanation to
  // the switch for screen readers.
  const id = useId();
  return (
    <div className="flex items-center gap-2">
      <Switch id={id} aria-describedby={`${id}hint`} checked={isOn} onCheckedChange={onChange} />
      <Label htmlFor={id}>S3 Bucket Key</Label>
      <FieldHint id={`${id}hint`}>
        Reduces KMS requests (and their cost) for objects in this bucket.
      </FieldHint>
    </div>
  );
}
