/*
 * Edits the retention mode, the end date and, for Governance alone, the permission to bypass. The
 * panel checks nothing itself; readForm decides whether the date will do, and its fault appears at
 * the date field.
 */
import { Checkbox, ChoiceField, Label, TextField } from '../../ui/index.ts';
import type { PanelProps } from './governanceForm.ts';

/** Until when the objects cannot be deleted, and how strictly. */
export function RetentionPanel({ form, faults, onChange }: PanelProps) {
  // The date is passed on as local time without a zone. Switching to Compliance hides the checkbox
  // but does not untick it: the form keeps the value, and readForm lets it count for Governance
  // only. Whoever reads the form directly has to make the same distinction.
  return (
    <>
      <div className="grid grid-cols-2 items-start gap-3">
        <ChoiceField
          label="Retention mode"
          name="Bulk retention mode"
          choices={{ GOVERNANCE: 'Governance', COMPLIANCE: 'Compliance (cannot be shortened)' }}
          value={form.retentionMode}
          onChange={(retentionMode) => onChange({ retentionMode })}
        />
        <TextField
          label="Retain until"
          fault={faults.retainUntil}
          type="datetime-local"
          aria-label="Bulk retention date"
          // Otherwise a year can have six digits.
          max="9999-12-31T23:59"
          value={form.retainUntil}
          onChange={(retainUntil) => onChange({ retainUntil })}
        />
      </div>
      {form.retentionMode === 'GOVERNANCE' && (
        <Label className="font-normal">
          <Checkbox
            checked={form.bypassGovernance}
            onCheckedChange={(state) => onChange({ bypassGovernance: state === true })}
          />
          Use s3:BypassGovernanceRetention when permitted
        </Label>
      )}
      <p className="text-warning text-xs">
        Compliance retention cannot be removed or shortened, including by the root user.
      </p>
    </>
  );
}
