import { isFilled, isKey, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';

/** What the window asks a proxy for, or a failure that says what is wrong with it. */
export function validateLocalProxyInput(input: unknown) {
  const { bucket, key, ttlMinutes, allowCors } = isRecord(input) ? input : {};
  const isNamed = isFilled(bucket) && isKey(key) && !/\p{Cc}/u.test(bucket) && !key.includes('\0');
  requireInput(isNamed, 'Bucket, object key, and Region are required');
  const minutes = ttlMinutes ?? 15;
  requireInput(isLifetime(minutes), 'Local proxy lifetime must be between 1 and 60 minutes');
  return { bucket: bucket.trim(), key, ttlMinutes: minutes, allowCors: allowCors === true };
}

function isLifetime(minutes: unknown): minutes is number {
  return Number.isInteger(minutes) && Number(minutes) >= 1 && Number(minutes) <= 60;
}
