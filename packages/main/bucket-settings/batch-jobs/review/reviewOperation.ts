/*
 * Reviews the part of a batch job that says what is done to each object. The type decides which
 * fields are looked at, and an unknown type is itself a fault. Faults go to the caller's callback
 * and nothing is thrown, so one pass gathers them all. An operation comes back in either case, so
 * the caller has to look at its faults before using it.
 */
import {
  MAX_TAG_KEY_LEN,
  MAX_TAG_VALUE_LEN,
  MAX_TAGS_PER_OBJECT,
} from '@corvane/bridge/bucket-settings/tags.ts';
import { isKey, isText } from '../../../requests/inputs.ts';
import { isRecord } from '../../../requests/isRecord.ts';
import { isArnOf } from './jobArns.ts';

type Operation = Record<string, unknown>;
type Check = (holds: boolean, fault: string) => void;

/** Checks what a job is to do to each object, and fills in what was left out. */
export function reviewOperation(operation: Operation, check: Check): Operation {
  switch (operation.type) {
    case 'S3PutObjectTagging':
      reviewTags(operation.tagSet, check);
      return operation;
    case 'S3DeleteObjectTagging':
      return operation;
    case 'S3PutObjectCopy':
      check(isArnOf('bucket', operation.targetResource), 'Copy target must be an S3 bucket ARN');
      return operation;
    case 'LambdaInvoke':
      check(isArnOf('function', operation.functionArn), 'A valid Lambda function ARN is required');
      return operation;
    case 'S3InitiateRestoreObject': {
      // Only a missing or null period becomes 7; a 0 stays and is refused below. Text such as "3"
      // passes as the number 3, which is why the converted value is returned.
      const expirationInDays = Number(operation.expirationInDays ?? 7);
      const isPeriod = Number.isInteger(expirationInDays) && expirationInDays >= 1;
      check(isPeriod, 'Restore expiration must be at least one day');
      const tier = operation.glacierJobTier || 'STANDARD';
      check(tier === 'BULK' || tier === 'STANDARD', 'Batch restores support only Bulk or Standard tier');
      return { ...operation, expirationInDays };
    }
    default:
      check(false, 'Choose a supported batch operation');
      return operation;
  }
}

function reviewTags(tagSet: unknown, check: Check): void {
  // Anything but an array counts as no tags, so it is reported by the check of the count and the
  // loop has nothing to trip over.
  const tags: unknown[] = Array.isArray(tagSet) ? tagSet : [];
  check(tags.length >= 1 && tags.length <= MAX_TAGS_PER_OBJECT, 'Tagging requires 1 to 10 tags');
  const keys = new Set<unknown>();
  for (const tag of tags) {
    // An entry that is no record yields no key and so fails as a tag. A missing value counts as
    // empty, which is allowed.
    const { key, value = '' } = isRecord(tag) ? tag : {};
    const isTag =
      isKey(key) && key.length <= MAX_TAG_KEY_LEN && isText(value) && value.length <= MAX_TAG_VALUE_LEN;
    check(isTag, 'Each tag needs a key (≤128 chars) and value (≤256 chars)');
    // A tag without a key was reported just above and is not called a duplicate too. Three equal
    // keys give two faults, as the first one is new.
    check(!key || !keys.has(key), `Duplicate tag key: ${key}`);
    keys.add(key);
  }
}
