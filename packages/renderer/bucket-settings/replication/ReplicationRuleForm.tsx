/*
 * Shows the fields for a new replication rule, checks the two that are required and hands the
 * finished rule to its owner. The form keeps none of the typed values itself: each field reports
 * its change through a callback and is drawn from the draft that comes back. A submit passes the
 * check first, and only then turns the draft into a rule and saves it.
 */
import type { NewReplicationRule } from '@corvane/bridge/bucket-settings/replication.ts';
import { ChoiceField, TextField } from '../../ui/index.ts';
import { SettingForm } from '../setting/SettingForm.tsx';
import { useCheckedForm } from '../setting/useCheckedForm.ts';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { type ReplicationDraft, replicationDestinationClasses, roleOf, ruleOf } from './replicationDraft.ts';

interface Props {
  /** The one that the bucket has. */
  role: string | null;
  draft: ReplicationDraft;
  /** Takes what the user has changed in it. */
  onChange: (changed: Partial<ReplicationDraft>) => void;
  /**
   * True while a change or a new reading of the rules is under way, or when that reading has
   * failed.
   */
  isHeld: boolean;
  /**
   * The role is undefined when the bucket is to keep the one it has.
   */
  onAdd: (rule: NewReplicationRule, role: string | undefined) => Promise<void>;
  onCancel: () => void;
}

/** Asks what of a bucket is to be copied where. */
export function ReplicationRuleForm({ role, draft, onChange, isHeld, onAdd, onCancel }: Props) {
  // Trimmed for the check and for saving only. The field itself shows the text as typed, so spaces
  // do not vanish under the cursor.
  const typedRole = roleOf(draft, role).trim();
  // A field of nothing but spaces counts as empty. Undefined means that there is no fault.
  const found = {
    role: typedRole ? undefined : 'IAM Role ARN is required',
    destination: draft.destination.trim() ? undefined : 'Destination bucket is required',
  };
  const saving = useSettingChange(async () => {
    // A role equal to the bucket's is left out, so an untouched field never sends a change of
    // role. For a bucket without a role, what was typed is sent.
    await onAdd(ruleOf(draft), typedRole === role ? undefined : typedRole);
    return { title: 'Added', message: 'Replication rule added' };
  });
  const { faults, submit } = useCheckedForm(found, saving.run);
  return (
    <SettingForm
      title="New Replication Rule"
      submitLabel="Add Rule"
      saving={saving}
      isHeld={isHeld}
      onSubmit={submit}
      onCancel={onCancel}
    >
      <TextField
        label="IAM Role ARN *"
        fault={faults.role}
        hint={role ? 'All rules of this bucket share it.' : 'S3 uses it to copy the objects.'}
        className="font-mono text-code"
        placeholder="arn:aws:iam::123456789012:role/replication-role"
        autoFocus={!role}
        value={roleOf(draft, role)}
        onChange={(typed) => onChange({ role: { typed, before: role } })}
      />
      <div className="grid items-start gap-4 sm:grid-cols-2">
        <TextField
          label="Destination Bucket *"
          fault={faults.destination}
          placeholder="my-destination-bucket"
          autoFocus={!!role}
          value={draft.destination}
          onChange={(destination) => onChange({ destination })}
        />
        <ChoiceField
          label="Destination Storage Class"
          choices={replicationDestinationClasses}
          value={draft.storageClass}
          onChange={(storageClass) => onChange({ storageClass })}
        />
        <TextField
          label="Prefix Filter"
          hint="Without one, all objects are copied."
          placeholder="documents/"
          value={draft.prefix}
          onChange={(prefix) => onChange({ prefix })}
        />
        <ChoiceField
          label="Status"
          choices={{ Enabled: 'Enabled', Disabled: 'Disabled' }}
          value={draft.status}
          onChange={(status) => onChange({ status })}
        />
      </div>
    </SettingForm>
  );
}
