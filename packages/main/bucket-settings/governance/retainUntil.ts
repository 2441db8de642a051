import { requireInput } from '../../inputs.ts';

const isoDate = /^\d{4}-\d\d-(\d\d)(T\d\d:\d\d(:\d\d(\.\d+)?)?(Z|[+-]\d\d:\d\d)?)?$/;

/**
 * When a retention is to end; an invalid date when that cannot be told. A time without a zone is that of this computer.
 * Nothing but ISO texts and milliseconds is read, as nobody could take back what a misread date has locked.
 */
export function readRetainUntil(given: unknown): Date {
  return new Date(typeof given === 'number' || isIsoDate(given) ? given : Number.NaN);
}

/** The same, for what has to lie in the future. */
export function parseRetainUntil(given: unknown): Date {
  const date = readRetainUntil(given);
  requireInput(date.getTime() > Date.now(), 'Retention date must be in the future', 'ValidationError');
  return date;
}

function isIsoDate(given: unknown): given is string {
  const [text, day] = isoDate.exec(typeof given === 'string' ? given : '') ?? [];
  // June 31 would be read as July 1.
  return !!text && new Date(text.slice(0, 10)).getUTCDate() === Number(day);
}
