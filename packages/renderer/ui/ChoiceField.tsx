import type { ComponentProps } from 'react';
import { Field } from './Field.tsx';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from './Select.tsx';

interface Props<Value extends string> extends Omit<ComponentProps<typeof Field>, 'children'> {
  /** The accessible name, where it says more than the label. */
  name?: string;
  /** What each value is called. */
  choices: Readonly<Record<Value, string>>;
  /** A choice that cannot be made now. */
  unavailable?: Value | undefined;
  /** Empty while none is chosen. */
  value: Value | '';
  /** Stands there meanwhile. */
  placeholder?: string | undefined;
  disabled?: boolean;
  onChange: (value: Value) => void;
}

/** One of a few values, chosen from a list under its label. */
export function ChoiceField<Value extends string>({
  name,
  choices,
  unavailable,
  value,
  placeholder,
  disabled,
  onChange,
  ...texts
}: Props<Value>) {
  return (
    <Field {...texts}>
      {(attributes) => (
        <Select value={value} disabled={disabled} onValueChange={(next) => onChange(next as Value)}>
          <SelectTrigger {...attributes} aria-label={name}>
            <SelectValue placeholder={placeholder} />
          </SelectTrigger>
          <SelectContent>
            {Object.entries<string>(choices).map(([each, text]) => (
              <SelectItem key={each} value={each} disabled={each === unavailable}>
                {text}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      )}
    </Field>
  );
}
