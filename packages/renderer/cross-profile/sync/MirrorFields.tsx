/*
 * Shows the consent to deletions and the two limits on them, by number and by share of the
 * destination. It holds no state: each control reports a change with just its own field, and the
 * owner merges that into the form.
 */
import { NumberField, OptionCard } from '../../ui/index.ts';
import type { SyncForm } from './syncForm.ts';

interface Props {
  form: SyncForm;
  onChange: (changes: Partial<SyncForm>) => void;
}

/** What a mirror may delete. */
export function MirrorFields({ form, onChange }: Props) {
  // Neither limit goes down to zero: the lowest are 1 object and 0.1 percent. Consent is a field
  // of its own, apart from the limits.
  return (
    <div className="grid gap-x-4 gap-y-3 sm:grid-cols-2">
      <div className="sm:col-span-2">
        <OptionCard
          label="Approve guarded destination deletions"
          name="Approve guarded mirror deletions"
          detail="Only destination-only objects from the reviewed plan are considered. Each is rechecked immediately before conditional deletion."
          checked={form.approvesDeletions}
          onChange={(approvesDeletions) => onChange({ approvesDeletions })}
        />
      </div>
      <NumberField
        label="Maximum deletes per run"
        min={1}
        max={100_000}
        value={form.maxDeletesPerRun}
        onChange={(maxDeletesPerRun) => onChange({ maxDeletesPerRun })}
      />
      <NumberField
        label="Maximum destination percentage"
        min={0.1}
        max={100}
        step={0.1}
        value={form.maxDeletePercentage}
        onChange={(maxDeletePercentage) => onChange({ maxDeletePercentage })}
      />
    </div>
  );
}
