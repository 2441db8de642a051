/*
 * Checks a pasted S3 event and counts how many of its records a key filter would let through. Both
 * exported functions get their records from the same reader, which turns whatever it is given into
 * a list of objects, so neither throws on null, numbers or oddly shaped records. The first gathers
 * messages, the second gives counts.
 */
import type { KeyFilter } from '@corvane/bridge/lambda/notificationConflicts.ts';
import { decodeS3EventKey } from '@corvane/bridge/lambda/s3EventKeys.ts';

interface S3Record {
  eventSource?: unknown;
  eventName?: unknown;
  s3?: { bucket?: { name?: unknown } | null; object?: { key?: unknown } | null } | null;
}

interface PayloadValidation {
  valid: boolean;
  errors: string[];
  recordCount: number;
}

/** Says what a text that was read as JSON lacks of an event of S3. */
export function validateS3EventPayload(payload: unknown): PayloadValidation {
  if (typeof payload !== 'object' || payload === null) return refused('Payload must be a JSON object.');
  const records = recordsOf(payload);
  if (records.length === 0) return refused('Records must contain at least one event.');
  // Each check leaves either false or a message; the false ones are dropped and the rest get the
  // zero-based place of their record. A second record that lacks only its key gives
  // "Records[1].s3.object.key is required."
  const errors = records.flatMap(({ eventSource, eventName, s3 }, index) =>
    [
      eventSource !== 'aws:s3' && 'eventSource must be aws:s3.',
      !eventName && 'eventName is required.',
      !s3?.bucket?.name && 's3.bucket.name is required.',
      typeof s3?.object?.key !== 'string' && 's3.object.key is required.',
    ]
      .filter(Boolean)
      .map((error) => `Records[${index}].${error}`),
  );
  return { valid: errors.length === 0, errors, recordCount: records.length };
}

const refused = (error: string): PayloadValidation => ({ valid: false, errors: [error], recordCount: 0 });

/** How many of an event's objects a trigger with this filter would tell the function of. */
export function matchTriggerFilter(
  payload: unknown,
  { prefix = '', suffix = '' }: KeyFilter,
): { matches: boolean; matchedRecords: number; totalRecords: number } {
  const records = recordsOf(payload);
  const matched = records.filter(({ s3 }) => {
    const written = s3?.object?.key;
    if (typeof written !== 'string') return false;
    // Events carry keys in encoded form, so a prefix such as "my photos/" would miss
    // "my+photos/a.jpg" unless the key is decoded first.
    const key = decodeS3EventKey(written);
    return key.startsWith(prefix) && key.endsWith(suffix);
  });
  return { matches: matched.length > 0, matchedRecords: matched.length, totalRecords: records.length };
}

function recordsOf(payload: unknown): S3Record[] {
  const { Records } = Object(payload) as { Records?: unknown };
  return Array.isArray(Records) ? Records.map((record) => Object(record) as S3Record) : [];
}
