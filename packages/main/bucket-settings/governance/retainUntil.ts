import { requireInput } from '../../inputs.ts';

const isoDate = /^\d{4}-\d\d-\d\d(T\d\d:\d\d(:\d\d(\.\d+)?)?(Z|[+-]\d\d:\d\d)?)?$/;

/**
 * When a retention is to end. A time without a zone is that of this computer. Nothing but ISO texts and milliseconds is
 * read, as nobody could take back what a misread date has locked.
 */
export function parseRetainUntil(given: unknown): Date {
  const isReadable = typeof given === 'number' || (typeof given === 'string' && isoDate.test(given));
  const date = new Date(isReadable ? given : Number.NaN);
  requireInput(date.getTime() > Date.now(), 'Retention date must be in the future', 'ValidationError');
  return date;
}
