import type { CrossProfileLocation } from '@corvane/bridge/cross-profile/transferJob.ts';
import { isText, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { requireBucket } from '../request/requireBucket.ts';

/** One side as it is stored: its prefix is a whole folder, or empty for the whole bucket. */
export function normalizeLocation(side: CrossProfileLocation): CrossProfileLocation & { prefix: string } {
  const { accountId = '', bucket, prefix = '' } = isRecord(side) ? side : ({} as CrossProfileLocation);
  requireInput(
    isText(prefix) && Buffer.byteLength(prefix) <= 1024,
    'S3 prefixes cannot exceed 1,024 UTF-8 bytes.',
  );
  return {
    ...side,
    accountId: String(accountId).trim(),
    bucket: requireBucket(bucket),
    prefix: prefix === '' || prefix.endsWith('/') ? prefix : `${prefix}/`,
  };
}

/** Whether two places overlap if they are in the same storage. */
export function doOverlap(one: CrossProfileLocation, other: CrossProfileLocation): boolean {
  const [first, second] = [one.prefix ?? '', other.prefix ?? ''];
  return one.bucket === other.bucket && (first.startsWith(second) || second.startsWith(first));
}
