/*
 * Draws the form for one lifecycle rule and keeps no state. Each field hands `onChange` only the
 * members it changes, and the same props go on to the groups for filter, transitions and
 * expiration.
 */
import { ChoiceField, TextField } from '../../../ui/index.ts';
import { ExpirationFields } from './ExpirationFields.tsx';
import { FilterFields } from './FilterFields.tsx';
import type { RuleFieldsProps } from './ruleFieldsProps.ts';
import { TransitionFields } from './TransitionFields.tsx';

/** All that the user can say about a rule. */
export function RuleFields(fields: RuleFieldsProps) {
  // `fields` stays whole beside its parts, since the three groups below take all the props as they
  // came.
  const { form, faults, onChange } = fields;
  return (
    <>
      <div className="grid grid-cols-[minmax(0,1fr)_11rem] items-start gap-3">
        <TextField
          label="Rule ID *"
          fault={faults.id}
          aria-required
          placeholder="my-lifecycle-rule"
          value={form.id}
          onChange={(id) => onChange({ id })}
        />
        <ChoiceField
          label="Status"
          choices={{ Enabled: 'Enabled', Disabled: 'Disabled' }}
          value={form.status}
          onChange={(status) => onChange({ status })}
        />
      </div>
      <FilterFields {...fields} />
      <TransitionFields {...fields} />
      <ExpirationFields {...fields} />
    </>
  );
}
