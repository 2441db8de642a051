import { TextField } from '../../ui/index.ts';

interface Props {
  label: string;
  min: number;
  max: number;
  step?: number;
  /** As it was typed. */
  value: string;
  onChange: (value: string) => void;
}

/** A number within bounds. One beyond them becomes the nearest that holds once the field is left. */
export function NumberField({ min, max, value, onChange, ...rest }: Props) {
  return (
    <TextField
      {...rest}
      type="number"
      min={min}
      max={max}
      value={value}
      onChange={onChange}
      onBlur={() => onChange(String(Math.min(max, Math.max(min, Number(value)))))}
    />
  );
}
