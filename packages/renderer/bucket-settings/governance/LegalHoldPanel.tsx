/*
 * Lets the user choose between setting and removing a hold, and hands on just that part of the
 * form. It shows no faults, as either choice is complete: readForm turns it into a change without
 * a check.
 */
import { ChoiceField } from '../../ui/index.ts';
import type { PanelProps } from './governanceForm.ts';

/** Whether the objects are on hold. */
export function LegalHoldPanel({ form, onChange }: PanelProps) {
  return (
    <>
      <ChoiceField
        label="Legal hold status"
        name="Bulk legal hold status"
        choices={{ ON: 'ON — prevent deletion', OFF: 'OFF — remove legal hold' }}
        value={form.legalHold}
        onChange={(legalHold) => onChange({ legalHold })}
      />
      <p className="text-muted text-xs">
        Object Lock must be enabled. Legal holds have no expiry and apply to specific versions.
      </p>
    </>
  );
}
