import { Input } from '../../ui/index.ts';
import { readDays } from './parkedUploads.ts';

interface Props {
  /** Says what the days are for. */
  name: string;
  min: number;
  /** As it was typed. */
  days: string;
  onChange: (days: string) => void;
}

/** A number of days within a sentence. */
export function DaysField({ name, min, days, onChange }: Props) {
  return (
    <span className="inline-flex items-center gap-2">
      <Input
        type="number"
        aria-label={name}
        aria-invalid={!((readDays(days) ?? -1) >= min)}
        min={min}
        value={days}
        onChange={(event) => onChange(event.target.value)}
        className="w-20"
      />
      days
    </span>
  );
}
