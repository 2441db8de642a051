/*
 * Edits the options of the next scan: key prefix, object limit and two switches for extra checks.
 * The form keeps nothing itself: values come in through options, and each edit goes out through
 * onChange, so the caller must store the result for the fields to change.
 */
import { NumberField, OptionCard, TextField } from '../../ui/index.ts';
import { type EditedOptions, mostObjects } from './scanOptions.ts';

interface Props {
  options: EditedOptions;
  onChange: (options: EditedOptions) => void;
}

/** What the next scan is to look at. */
export function ScanOptionsForm({ options, onChange }: Props) {
  // Merges the one edited field into the current options, so the caller gets a complete object
  // each time and can replace its own without losing the other fields.
  const change = (changed: Partial<EditedOptions>) => onChange({ ...options, ...changed });
  return (
    <div className="grid grid-cols-2 gap-3">
      <TextField
        label="Only keys that begin with"
        placeholder="The whole bucket"
        value={options.prefix}
        onChange={(prefix) => change({ prefix })}
      />
      <NumberField
        label="Most objects to look at"
        min={1}
        max={mostObjects}
        value={options.maxObjects}
        onChange={(maxObjects) => change({ maxObjects })}
      />
      <OptionCard
        label="Public files"
        detail="Asks of each object whether strangers may read it: one more request for each."
        checked={options.checkObjectAcls}
        onChange={(checkObjectAcls) => change({ checkObjectAcls })}
      />
      <OptionCard
        label="Contact data"
        detail="Finds e-mail addresses, phone numbers and public IP addresses, too."
        checked={options.includeLowSeverity}
        onChange={(includeLowSeverity) => change({ includeLowSeverity })}
      />
    </div>
  );
}
