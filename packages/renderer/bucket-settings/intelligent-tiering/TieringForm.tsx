/*
 * Fills the shared configuration form with a prefix and one field of days for each archive tier.
 * Each edit is passed up as a change to a single field of the draft, which the caller holds. The
 * faults come from `findTieringFaults` and are handed back by field, so each message lands beside
 * its own input.
 */
import { fewestArchiveDays, mostArchiveDays } from '@corvane/bridge/bucket-settings/intelligentTiering.ts';
import type { ComponentProps } from 'react';
import { TextField } from '../../ui/index.ts';
import { ConfigurationForm } from '../configurations/ConfigurationForm.tsx';
import { findTieringFaults, type TieringDraft, tierFields } from './tieringDraft.ts';

/**
 * Taken from the shared form's own props, so the two cannot drift apart. The title, the labels and
 * the check are not among them because they are fixed here.
 */
type Props = Pick<
  ComponentProps<typeof ConfigurationForm<TieringDraft>>,
  'draft' | 'onChange' | 'saving' | 'isHeld' | 'onSubmit' | 'onCancel'
>;

/** What the user fills in to have objects archived. */
export function TieringForm(props: Props) {
  const { draft, onChange } = props;
  return (
    <ConfigurationForm
      {...props}
      title="New Configuration"
      submitLabel="Add"
      idPlaceholder="my-it-config"
      findFaults={findTieringFaults}
    >
      {(faults) => (
        <>
          <TextField
            label="Prefix Filter"
            placeholder="data/"
            value={draft.prefix}
            onChange={(prefix) => onChange({ prefix })}
          />
          <div className="grid grid-cols-2 items-start gap-4">
            {tierFields.map(({ field, accessTier, name }) => {
              // Differs by tier while the upper limit is shared: the hints read 90–730 days and
              // 180–730 days.
              const fewest = fewestArchiveDays.get(accessTier);
              return (
                <TextField
                  key={field}
                  label={`${name} (days)`}
                  fault={faults[field]}
                  hint={`${fewest}–${mostArchiveDays} days`}
                  inputMode="numeric"
                  placeholder="Off"
                  value={draft[field]}
                  onChange={(text) => onChange({ [field]: text })}
                />
              );
            })}
          </div>
        </>
      )}
    </ConfigurationForm>
  );
}
