/*
 * Turns a request from the window into a `RequiredTransfer`, or throws the message of the first
 * rule it breaks. The two places are checked first, then the selected keys, then the options are
 * merged in. The later rules work on the assembled transfer because they need keys, options and
 * places together. The order decides which message the user sees, and lets later steps rely on
 * what earlier ones have established.
 */
import type {
  CrossProfileLocation,
  CrossProfileTransferRequest,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import { isKeyTooLong } from '../../objects/index.ts';
import { isFilled, isKey, isText, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { destinationKey } from '../destinationKey.ts';
import { removesOriginals } from '../transferRun.ts';
import { findOverlap } from './overlap.ts';
import { requireBucket } from './requireBucket.ts';
import type { RequiredTransfer } from './requiredTransfer.ts';
import { MAX_KEYS, mergeOptions } from './transferOptions.ts';

/**
 * Looks over what the window has sent. Fails with what is wrong; otherwise answers it with all options, buckets without blanks
 * around them, and each key once. Whether two accounts reach the same storage, only the preflight can tell.
 */
export function requireTransfer(request: CrossProfileTransferRequest): RequiredTransfer {
  const { operation, strategy } = request;
  // The types promise nothing about what arrives at run time, so both words are compared with the
  // known ones.
  requireInput(
    ['copy', 'move', 'migrate-bucket'].includes(operation) &&
      ['auto', 'direct', 'relay', 'managed'].includes(strategy),
    'The transfer is of a kind that is not known.',
  );
  const source = withBucket(request.source);
  const destination = withBucket(request.destination);
  requirePlaces(source, destination);
  const keys = requireKeys(request.keys);
  // `keys` is undefined for an empty selection, so a copy or move then needs a source prefix. Only
  // a bucket migration may go without both.
  requireInput(
    operation === 'migrate-bucket' || keys || source.prefix,
    'Select at least one object or a source prefix.',
  );
  const transfer = { operation, strategy, source, destination, keys, options: mergeOptions(request.options) };
  requireExactKey(transfer);
  requireOwnPlaces(transfer);
  // False for two different account ids; otherwise the message from `findOverlap`, if it has one.
  const overlap = source.accountId === destination.accountId && findOverlap(transfer);
  requireInput(!overlap, overlap || '');
  if (strategy === 'managed') requireManaged(transfer);
  return transfer;
}

function withBucket(side: CrossProfileLocation): CrossProfileLocation {
  // A missing side spreads to nothing and passes false as its bucket, so it fails with the message
  // about bucket names instead of a TypeError.
  return { ...side, bucket: requireBucket(isRecord(side) && side.bucket) };
}

function requirePlaces(...places: CrossProfileLocation[]): void {
  requireInput(
    places.every(({ accountId }) => isFilled(accountId)),
    'Select both a source and destination profile.',
  );
  // The defaults stand in for undefined fields only, so that optional ones can be left out.
  for (const { prefix = '', region = '', expectedBucketOwner = '' } of places) {
    requireInput([prefix, region, expectedBucketOwner].every(isText), 'The transfer has no valid places.');
    requireInput(prefix.length <= 1024, 'S3 prefixes cannot exceed 1,024 characters.');
  }
}

/** Each key once; nothing when none was chosen, which stands for the whole source prefix. */
function requireKeys(keys: unknown = []): string[] | undefined {
  // The array check comes first, since a string has a length too but no `every`. Repeated keys
  // count towards the limit, because they are removed only afterwards.
  requireInput(
    Array.isArray(keys) && keys.length <= MAX_KEYS && keys.every((key) => isKey(key) && !isKeyTooLong(key)),
    'Select between 1 and 10,000 valid S3 object keys per explicit-selection job.',
  );
  // A Set keeps the order of first appearance: a, b, a becomes a, b.
  return keys.length > 0 ? [...new Set<string>(keys)] : undefined;
}

function requireExactKey({ operation, strategy, destination, keys, options }: RequiredTransfer): void {
  const { objectKey } = destination;
  // Only undefined means that no exact key is wanted. An empty string goes on to the check below
  // and is refused.
  if (objectKey === undefined) return;
  requireInput(
    // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is looked for.
    isKey(objectKey) && !isKeyTooLong(objectKey) && !/[\u0000-\u001f\u007f]/.test(objectKey),
    'Destination object key must contain 1–1,024 UTF-8 bytes without control characters.',
  );
  // Repeated keys are gone by now, so one object selected twice still counts as one. Without a
  // selection the length is undefined, which is refused as well.
  requireInput(
    keys?.length === 1 &&
      operation !== 'migrate-bucket' &&
      strategy !== 'managed' &&
      options.versionMode === 'current',
    'An exact destination key requires one selected current object and a direct or relay copy/move.',
  );
}

/** One of two objects that get the same key would be lost. That happens to those outside the source prefix. */
function requireOwnPlaces({ keys = [], ...transfer }: RequiredTransfer): void {
  const places = new Set<string>();
  for (const key of keys) {
    // With the source prefix 'a/' and no destination prefix, 'a/x' becomes 'x', which a selected
    // 'x' outside the prefix would also get. Without a selection the loop has nothing to check.
    const place = destinationKey({ ...transfer, id: '' }, key);
    requireInput(!places.has(place), `Two of the selected objects would get the key ${place}.`);
    places.add(place);
  }
}

function requireManaged(transfer: RequiredTransfer): void {
  // Besides moves, this refuses a managed migration that is to delete the emptied source bucket.
  requireInput(
    !removesOriginals(transfer),
    'Managed jobs copy data only. Source cleanup requires a separate reviewed job.',
  );
  requireInput(
    transfer.options.versionMode === 'current',
    'S3 Batch Operations does not recreate version history or delete markers. Select current versions for a managed job.',
  );
}
