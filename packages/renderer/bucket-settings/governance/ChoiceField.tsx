import { useId } from 'react';
import { Label, Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../../ui/index.ts';

interface Props<Value extends string> {
  label: string;
  /** The accessible name, which says more than the label. */
  name: string;
  /** What each value is called. */
  choices: Record<Value, string>;
  value: Value;
  onChange: (value: Value) => void;
}

/** One of a few values, chosen from a list under its label. */
export function ChoiceField<Value extends string>({ label, name, choices, value, onChange }: Props<Value>) {
  const id = useId();
  return (
    <div className="grid gap-1.5">
      <Label htmlFor={id}>{label}</Label>
      <Select value={value} onValueChange={(next) => onChange(next as Value)}>
        <SelectTrigger id={id} aria-label={name}>
          <SelectValue />
        </SelectTrigger>
        <SelectContent>
          {Object.entries<string>(choices).map(([each, text]) => (
            <SelectItem key={each} value={each}>
              {text}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </div>
  );
}
