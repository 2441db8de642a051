import type { Ref } from 'react';
import { FieldHint, TextField } from '../../ui/index.ts';
import type { ChosenProvider } from './useServerForm.ts';

interface ProviderFieldsProps {
  provider: ChosenProvider;
  error: string;
  onChange: (changes: { value?: string; region?: string }) => void;
  /** The first field, if the provider has one. */
  ref: Ref<HTMLInputElement>;
}

/** What the chosen provider needs to know to make its endpoint. */
export function ProviderFields({ provider, error, onChange, ref }: ProviderFieldsProps) {
  const { preset, value, region } = provider;
  const { valueField, regionField } = preset;
  const lacksRegion = !!regionField && !region;
  return (
    <div className="flex flex-col gap-2 rounded-md bg-canvas p-3">
      {valueField ? (
        <div className={regionField && 'grid gap-3 sm:grid-cols-2'}>
          <TextField
            ref={ref}
            label={valueField.label}
            placeholder={valueField.placeholder}
            value={value}
            aria-invalid={!!error && !lacksRegion}
            onChange={(text) => onChange({ value: text })}
          />
          {regionField && (
            <TextField
              label={regionField.label}
              placeholder={regionField.placeholder}
              value={region}
              aria-invalid={!!error && lacksRegion}
              onChange={(text) => onChange({ region: text })}
            />
          )}
        </div>
      ) : (
        <p>{preset.label} uses a fixed endpoint; Corvane fills it in for you.</p>
      )}
      {/* One takes the other's place, so that the fields below stay where they are while the user types. */}
      {error ? (
        <FieldHint variant="error">{error}</FieldHint>
      ) : (
        <FieldHint>
          Corvane constructs and validates the provider endpoint; no placeholder editing is required.
        </FieldHint>
      )}
    </div>
  );
}
