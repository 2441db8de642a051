import { useState } from 'react';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import { dateTimeLocalToIso, toDateTimeLocalValue } from './localTime.ts';

export type PickedMoment = ReturnType<typeof usePickedMoment>;

const day = 24 * 3_600_000;

/** The moment that is shown, and the field in which it can be changed. What stands there is there again the next time. */
export function usePickedMoment() {
  /** An ISO text; empty before there is one. */
  const [moment, setMoment] = useState('');
  const [yesterday] = useState(() => toDateTimeLocalValue(Date.now() - day));
  const [field = yesterday, setField] = useKeptEdits<string>('time-travel');
  const [fault, setFault] = useState<string>();

  const pick = (next: string) => {
    setMoment(next);
    setField(toDateTimeLocalValue(next));
    setFault(undefined);
  };
  return {
    moment,
    field,
    fault,
    /** Goes to a moment, which shows in the field. */
    pick,
    type(value: string) {
      setField(value);
      setFault(undefined);
    },
    /** Goes to the moment in the field. One that was picked keeps what the field has no digits for. */
    travel() {
      const next = field === toDateTimeLocalValue(moment) ? moment : dateTimeLocalToIso(field);
      if (!next) setFault('Pick a valid date and time.');
      else if (Date.parse(next) > Date.now()) setFault('This moment is still to come.');
      else pick(next);
    },
  };
}
