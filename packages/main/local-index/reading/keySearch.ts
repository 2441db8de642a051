/*
 * Answers searches for object keys from the local index instead of from S3. A raw request is first
 * validated into a search or an error text; then the bucket's status and its indexed run decide
 * whether the index may answer, and only then is the database searched. Bad input and errors while
 * searching come back as failed results, not as exceptions. An index that cannot answer is a
 * success with "indexed" false, so callers must look at both fields.
 */
import type { KeySearchResult } from '@corvane/bridge/local-index/inventory.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { isText, numberWithin } from '../../requests/inputs.ts';
import { fieldsOf } from '../../requests/isRecord.ts';
import type { InventoryDb } from '../database/inventoryDb.ts';
import { covers, getLocalIndexStatus, tells } from './freshness.ts';

const KEY_SEARCH_DEFAULT_LIMIT = 50;
const KEY_SEARCH_MAX_LIMIT = 1000;
const MAX_PATTERN_LENGTH = 1024;

interface ValidKeySearch {
  bucket: string;
  pattern: string;
  prefix: string | undefined;
  limit: number;
  allowStale: boolean;
}

/** What a request for a search says, or what is wrong with it. */
export function validateKeySearchInput(raw: unknown): ValidKeySearch | string {
  const { bucket, pattern, prefix, limit, allowStale } = fieldsOf(raw);
  const name = isText(bucket) ? bucket.trim() : '';
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for.
  if (!name || name.length > 255 || /[\s/\\\u0000-\u001f]/.test(name)) return 'bucket is invalid';
  const text = isText(pattern) ? pattern.trim() : '';
  if (!text) return 'pattern is required';
  if (text.length > MAX_PATTERN_LENGTH) return 'pattern is too long';
  const hasPrefix = prefix !== undefined && prefix !== null && prefix !== '';
  // The prefix is not trimmed, unlike bucket and pattern, for a key may begin with a space.
  if (hasPrefix && (!isText(prefix) || prefix.length > MAX_PATTERN_LENGTH)) return 'prefix is invalid';
  // A missing limit gives NaN, null gives 0, and 0.5 stays below 1. All three go on as NaN, so
  // that none counts as a limit that was asked for.
  const wanted = Number(limit);
  return {
    bucket: name,
    pattern: text,
    prefix: hasPrefix ? prefix : undefined,
    limit: limitWithin(wanted >= 1 ? wanted : Number.NaN, KEY_SEARCH_DEFAULT_LIMIT),
    allowStale: allowStale === true,
  };
}

const limitWithin = numberWithin(1, KEY_SEARCH_MAX_LIMIT, Math.floor);

export const failedSearch = (error: string): KeySearchResult => ({
  success: false,
  indexed: false,
  results: [],
  listRequests: 0,
  error,
});

/** Finds keys without a request to S3, where the index knows all that begin with the prefix. */
export async function searchLocalIndexKeys(raw: unknown, db: InventoryDb): Promise<KeySearchResult> {
  const search = validateKeySearchInput(raw);
  // A text here is the reason for refusal; a valid search is an object.
  if (isText(search)) return failedSearch(search);
  const { bucket, prefix, allowStale, ...question } = search;
  try {
    const status = getLocalIndexStatus(bucket, db);
    const run = db.getIndexedRun(bucket);
    // A report of "logs/" alone cannot answer a search without a prefix, since keys elsewhere
    // would be missing from the results. Changes made since the report do not prevent an answer;
    // the caller learns of them from the status.
    const isAnswered = run && covers(run, prefix) && tells(run, 'Size') && (status.fresh || allowStale);
    if (!isAnswered) return { success: true, indexed: false, status, results: [], listRequests: 0 };
    const start = performance.now();
    const { rows, totalMatched, countCapped } = await db.searchKeys({ bucket, prefix, ...question });
    return {
      success: true,
      indexed: true,
      status,
      totalMatched,
      countCapped,
      latencyMs: millisecondsSince(start),
      listRequests: 0,
      results: rows.map(({ key, size, lastModified, storageClass }) => ({
        key,
        size: size ?? 0,
        lastModified: lastModified === null ? '' : new Date(lastModified).toISOString(),
        isFolder: key.endsWith('/'),
        ...(storageClass && { storageClass }),
      })),
    };
  } catch (error) {
    return failedSearch(messageOf(error) || 'Local Index search failed');
  }
}

/** To the nearest tenth. */
export const millisecondsSince = (start: number) => Math.round((performance.now() - start) * 10) / 10;

/** For searches in many buckets: nothing unless the bucket has a fresh index. */
export async function searchFreshLocalIndex(
  db: InventoryDb,
  bucket: string,
  pattern: string,
  limit: number,
): Promise<{
  results: { key: string; size: number; lastModified: string }[];
  updatedAt: number | null;
} | null> {
  const found = await searchLocalIndexKeys({ bucket, pattern, limit }, db);
  // A failed search gives null too, so its error text is lost here.
  if (!found.success || !found.indexed) return null;
  return { results: found.results, updatedAt: found.status.updatedAt ?? null };
}
