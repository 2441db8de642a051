import type { ComponentProps } from 'react';
import { dayOf } from '../dayOf.ts';
import { SentenceField } from './SentenceField.tsx';

/** A day within a `Sentence`, kept as S3 has it: as the ISO text of its midnight in UTC. */
export function DateField({ value, onChange, ...rest }: ComponentProps<typeof SentenceField>) {
  return (
    <SentenceField
      type="date"
      // Otherwise a year can have six digits.
      max="9999-12-31"
      className="w-36"
      value={dayOf(value)}
      onChange={(day) => onChange(day && `${day}T00:00:00.000Z`)}
      {...rest}
    />
  );
}
