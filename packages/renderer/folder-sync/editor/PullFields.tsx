/*
 * Edits how deletions and other changes in S3 reach the local folder, reporting each change as a
 * partial form to its owner. The policy for deleted files is shown even without the schedule,
 * since it applies to pulls in general.
 */
import { ChoiceField, OptionCard, TextField } from '../../ui/index.ts';
import type { ProfileForm } from './profileForm.ts';

interface Props {
  form: ProfileForm;
  onChange: (changes: Partial<ProfileForm>) => void;
}

/**
 * The keys are what the profile stores; a new profile starts with "review".
 */
const remoteDeletePolicies = {
  preserve: 'Preserve local files',
  review: 'Review before deleting each local copy',
  mirror: 'Delete local copies after guarded approval',
};

/** How changes in S3 come to the folder. */
export function PullFields({ form, onChange }: Props) {
  // Switching the schedule off hides the interval but leaves its text in the form, so it is there
  // again when switched on. It is saved either way: "10" becomes 600,000 ms, and a blank falls
  // back to 5 minutes.
  return (
    <>
      <OptionCard
        label="Scheduled S3 → local pull"
        detail="Downloads remote changes and surfaces conflicts."
        checked={form.autoPullEnabled}
        onChange={(autoPullEnabled) => onChange({ autoPullEnabled })}
      />
      {form.autoPullEnabled && (
        <TextField
          label="Pull interval (minutes)"
          type="number"
          min={1}
          value={form.pullInterval}
          onChange={(pullInterval) => onChange({ pullInterval })}
        />
      )}
      <ChoiceField
        label="When a file is deleted from S3"
        hint="S3 → local. During a pull, choose how to handle the local copy of a file deleted from S3. This does not control local → S3 deletions."
        choices={remoteDeletePolicies}
        value={form.remoteDeletePolicy}
        onChange={(remoteDeletePolicy) => onChange({ remoteDeletePolicy })}
      />
      <TextField
        label="S3 event SQS queue URL (optional)"
        hint="Uses S3 event notifications for near-real-time selective pulls; scheduled polling remains the fallback."
        placeholder="https://sqs.us-east-1.amazonaws.com/123456789012/folder-events"
        value={form.remoteEventQueueUrl}
        onChange={(remoteEventQueueUrl) => onChange({ remoteEventQueueUrl })}
      />
    </>
  );
}
