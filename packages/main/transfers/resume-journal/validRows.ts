import { isRecord } from '../../requests/isRecord.ts';
import type { UploadStateEntry, UploadStates } from './uploadStateEntry.ts';

type Check = (value: unknown) => boolean;

const isText: Check = (value) => typeof value === 'string';
const smallestPart = 5 * 1024 * 1024;

const required = ['filePath', 's3Key', 'uploadId', 'bucketName'] as const;

/** What a field must be where it stands. Nothing depends on the form of the others. */
const checks: { [Field in keyof UploadStateEntry]?: Check } = {
  filePath: isText,
  s3Key: isText,
  uploadId: isText,
  // Without a bucket there is nothing to go on with, nor to throw away.
  bucketName: (value) => isText(value) && value !== '',
  identity: isText,
  endpoint: isText,
  sourceSize: (value) => Number.isSafeInteger(value) && Number(value) >= 0,
  sourceMtimeMs: (value) => typeof value === 'number',
  sourceSha256: (value) => isText(value) && /^[\da-f]{64}$/i.test(String(value)),
  partSize: (value) => Number.isSafeInteger(value) && Number(value) >= smallestPart,
  completionToken: isText,
  origin: (value) => value === 'edit-in-place',
  editSessionId: isText,
  ifMatch: isText,
  ifNoneMatch: (value) => value === '*',
};

/** The rows that a stored text holds, without those that are damaged. Fails when nothing of it is left. */
export function validRows(text: string): UploadStates {
  const root: unknown = JSON.parse(text);
  if (!isRecord(root)) throw new Error('State root is not an object');
  const all = Object.entries(root);
  const valid = all.filter(([key, row]) => {
    if (isRow(row)) return true;
    console.warn(`[uploadState] Skipping invalid state entry: ${key}`);
    return false;
  });
  if (all.length > 0 && valid.length === 0) throw new Error('State snapshot contains no valid entries');
  return Object.fromEntries(valid) as UploadStates;
}

function isRow(row: unknown): boolean {
  return (
    isRecord(row) &&
    required.every((field) => field in row) &&
    Object.entries(checks).every(([field, check]) => !(field in row) || check(row[field]))
  );
}
