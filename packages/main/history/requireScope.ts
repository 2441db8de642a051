import type { HistoryScope, Moment } from '@corvane/bridge/history/timeTravel.ts';
import { isFilled, readIsoDate, requireInput } from '../requests/inputs.ts';

/** Fails unless a request names a bucket. */
export function requireScope({ bucketName }: HistoryScope): void {
  requireInput(isFilled(bucketName), 'bucketName is required');
}

/** The time that a request names, in milliseconds since 1970. Fails unless it names a bucket, too. */
export function requireMoment(
  { timestamp, ...scope }: Moment,
  otherwise = 'Invalid timestamp format.',
): number {
  requireScope(scope);
  requireInput(isFilled(timestamp), 'timestamp is required');
  const time = readIsoDate(timestamp);
  requireInput(time, otherwise);
  return time.getTime();
}
