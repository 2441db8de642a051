/*
 * Fills the shared configuration form with what a new inventory needs: where its lists go, how
 * often, in which format and whether it is enabled. The draft belongs to the caller, and each
 * input passes up only the field it changes. The one check made here is for the destination
 * bucket, and its message is shown at that field.
 */
import type { ComponentProps } from 'react';
import { ChoiceField, Label, Switch, TextField } from '../../ui/index.ts';
import { ConfigurationForm } from '../configurations/ConfigurationForm.tsx';
import type { InventoryDraft } from './inventoryDraft.ts';

/**
 * Leaves out the title, the labels and the check, which are fixed below, so a caller cannot pass
 * them.
 */
type Props = Pick<
  ComponentProps<typeof ConfigurationForm<InventoryDraft>>,
  'draft' | 'onChange' | 'saving' | 'isHeld' | 'onSubmit' | 'onCancel'
>;

/** What the user fills in for a new inventory. */
export function InventoryForm(props: Props) {
  // The draft is shown exactly as typed. The check looks at a trimmed copy of the bucket, so
  // blanks alone count as missing, but the blanks themselves stay in the draft.
  const { draft, onChange } = props;
  return (
    <ConfigurationForm
      {...props}
      title="New Inventory Configuration"
      submitLabel="Add Configuration"
      idPlaceholder="my-inventory"
      findFaults={({ bucket }) => (bucket.trim() ? {} : { bucket: 'Destination bucket is required' })}
    >
      {(faults) => (
        <>
          <div className="grid grid-cols-2 items-start gap-4">
            <TextField
              label="Destination Bucket *"
              fault={faults.bucket}
              placeholder="inventory-bucket"
              value={draft.bucket}
              onChange={(bucket) => onChange({ bucket })}
            />
            <TextField
              label="Destination Prefix"
              placeholder="inventory/"
              value={draft.prefix}
              onChange={(prefix) => onChange({ prefix })}
            />
            <ChoiceField
              label="Frequency"
              choices={{ Daily: 'Daily', Weekly: 'Weekly' }}
              value={draft.frequency}
              onChange={(frequency) => onChange({ frequency })}
            />
            <ChoiceField
              label="Format"
              choices={{ CSV: 'CSV', ORC: 'ORC', Parquet: 'Parquet' }}
              value={draft.format}
              onChange={(format) => onChange({ format })}
            />
          </div>
          <Label className="w-fit">
            <Switch checked={draft.isEnabled} onCheckedChange={(isEnabled) => onChange({ isEnabled })} />
            Enabled
          </Label>
        </>
      )}
    </ConfigurationForm>
  );
}
