import { readIsoDate, requireInput } from '../../requests/inputs.ts';

/**
 * When a retention is to end, or nothing when that cannot be told. Only ISO texts and milliseconds are read, as nobody could
 * take back what a misread date has locked.
 */
export function readRetainUntil(given: unknown): Date | undefined {
  const date = typeof given === 'number' ? new Date(given) : readIsoDate(given);
  return date && Number.isNaN(date.getTime()) ? undefined : date;
}

/** When a retention is to end; fails unless that can be told and lies in the future. */
export function parseRetainUntil(given: unknown): Date {
  const date = readRetainUntil(given);
  requireInput(
    date && date.getTime() > Date.now(),
    'Retention date must be in the future',
    'ValidationError',
  );
  return date;
}
