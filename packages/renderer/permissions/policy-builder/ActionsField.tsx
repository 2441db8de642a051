/*
 * Edits the two form fields that hold a statement's actions: `actions`, a list driven by
 * checkboxes, and `customAction`, one comma-separated text. It keeps no state; each change goes up
 * as a partial form, and the ticks follow from the form that comes back down.
 */
import { Checkbox, Label, TextField } from '../../ui/index.ts';
import { iamActionOptions } from './iamActionOptions.ts';
import type { PolicyStatementForm } from './statementForm.ts';

interface Props {
  form: PolicyStatementForm;
  fault: string | undefined;
  onChange: (changed: Partial<PolicyStatementForm>) => void;
}

/** What a statement allows or denies: the usual actions to tick, and a field for all others. */
export function ActionsField({ form: { actions, customAction }, fault, onChange }: Props) {
  // Ticking appends and unticking filters: with `s3:GetObject` ticked, ticking `s3:PutObject`
  // gives both in that order. An action that has no box here stays in the list untouched.
  return (
    <fieldset className="grid gap-3">
      <legend className="mb-1.5 font-medium">Actions</legend>
      <div className="grid grid-cols-[repeat(auto-fill,minmax(12rem,1fr))] gap-x-4 gap-y-2">
        {Object.entries(iamActionOptions).map(([action, label]) => (
          <Label key={action} className="font-normal">
            <Checkbox
              id={`action-${action}`}
              checked={actions.includes(action)}
              onCheckedChange={(isTicked) =>
                onChange({
                  actions: isTicked ? [...actions, action] : actions.filter((each) => each !== action),
                })
              }
            />
            {label}
          </Label>
        ))}
      </div>
      <TextField
        label="Custom action (e.g., s3:ReplicateObject) — comma-separated"
        fault={fault}
        value={customAction}
        onChange={(text) => onChange({ customAction: text })}
      />
    </fieldset>
  );
}
