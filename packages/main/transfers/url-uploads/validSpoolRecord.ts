/*
 * Decides whether a stored value can serve as an upload record, by running one check from a table
 * on each known field. One failed check rejects the whole value, while fields without a check are
 * ignored.
 */
import { isWebAddress } from '@corvane/bridge/transfers/shownAddress.ts';
import { isRecord } from '../../requests/isRecord.ts';
import type { UrlSpoolRecord, UrlSpoolStatus } from './spoolRecord.ts';

type Check = (value: unknown) => boolean;

const isText: Check = (value) => typeof value === 'string';
const isLength: Check = (value) => Number.isSafeInteger(value) && Number(value) >= 0;
/**
 * Lets a field be absent, but null still fails unless the inner check takes it.
 */
const orNothing =
  (check: Check): Check =>
  (value) =>
    value === undefined || check(value);

const statuses: Record<UrlSpoolStatus, true> = {
  downloading: true,
  paused: true,
  staged: true,
  'source-error': true,
  completed: true,
  canceled: true,
};

/**
 * Keyed by the record's own fields, so a new field without a check does not compile.
 */
const checks: Record<keyof UrlSpoolRecord, Check> = {
  id: isText,
  identity: isText,
  endpoint: isText,
  profileName: (value) => value === null || isText(value),
  bucketName: isText,
  s3Key: isText,
  region: isText,
  // It has to parse, because `withoutQuery` in urlUploads.ts passes a kept address to `new URL`,
  // which throws otherwise.
  url: (value) => isText(value) && isWebAddress(String(value)) && URL.canParse(String(value)),
  headers: orNothing((value) => isRecord(value) && Object.values(value).every(isText)),
  // `hasOwn` keeps inherited names such as "toString" from passing as a status.
  status: (value) => isText(value) && Object.hasOwn(statuses, String(value)),
  sourceError: orNothing(isText),
  needsLink: orNothing((value) => value === true),
  onlyIfFree: (value) => typeof value === 'boolean',
  expectedBytes: orNothing(isLength),
  flushedBytes: isLength,
  bootedAt: orNothing(Number.isFinite),
  etag: orNothing(isText),
  lastModified: orNothing(isText),
  contentType: orNothing(isText),
  contentEncoding: orNothing(isText),
  createdAt: isText,
  updatedAt: isText,
};

/** Whether a stored value is a record that can be gone on with. */
export function isSpoolRecord(value: unknown): value is UrlSpoolRecord {
  return isRecord(value) && Object.entries(checks).every(([field, check]) => check(value[field]));
}
