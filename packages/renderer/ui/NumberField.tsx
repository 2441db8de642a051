import { TextField } from './TextField.tsx';

interface Props {
  label: string;
  /** The accessible name, where it says more than the label. */
  name?: string;
  min: number;
  max: number;
  step?: number;
  /** As it was typed. */
  value: string;
  onChange: (value: string) => void;
}

/** A number within bounds. One beyond them becomes the nearest that holds once the field is left. */
export function NumberField({ label, name = label, min, max, value, onChange, ...rest }: Props) {
  return (
    <TextField
      {...rest}
      label={label}
      aria-label={name}
      type="number"
      min={min}
      max={max}
      value={value}
      onChange={onChange}
      onBlur={() => onChange(String(Math.min(max, Math.max(min, Number(value)))))}
    />
  );
}
