/*
 * Checks the options that the window sends and completes them with the usual ones. mergeOptions
 * first refuses names or values that the members table does not allow, then lays the filled ones
 * over the defaults. Concurrency and the reviewed destination are treated apart: the table lets
 * them through, and they are brought into shape during the merge instead of failing there. The two
 * limits on numbers of objects are kept here as well.
 */
import type {
  CrossProfileTransferOptions,
  CrossProfileTransferRequest,
  ReviewedDestination,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import { hasOnly, isText, numberWithin, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { requireBucket } from './requireBucket.ts';

/** A job takes no more chosen objects. */
export const MAX_KEYS = 10_000;

/** A review looks at no more objects. */
export const REVIEW_DESTINATION_ETAG_LIMIT = 1000;

/**
 * The names under migrateConfiguration also decide which settings are accepted, so one that is
 * added here is allowed from the window too. Merging spreads both levels into new objects, which
 * leaves these defaults unchanged.
 */
export const DEFAULT_CROSS_PROFILE_TRANSFER_OPTIONS: CrossProfileTransferOptions = {
  conflictPolicy: 'skip',
  versionMode: 'current',
  preserveMetadata: true,
  preserveTags: true,
  preserveStorageClass: true,
  concurrency: 4,
  migrateConfiguration: {
    versioning: true,
    encryption: true,
    lifecycle: true,
    cors: true,
    tags: true,
    website: true,
    ownershipControls: true,
    publicAccessBlock: true,
    objectLock: true,
  },
};

const laneCount = numberWithin(1, 16, Math.floor);
const isSwitch = (value: unknown) => typeof value === 'boolean';
const isOneOf =
  (...choices: unknown[]) =>
  (value: unknown) =>
    choices.includes(value);

const settings = Object.keys(DEFAULT_CROSS_PROFILE_TRANSFER_OPTIONS.migrateConfiguration);

/** What each option must be, of those that the window sends. */
const members: Record<
  keyof NonNullable<CrossProfileTransferRequest['options']>,
  (value: unknown) => boolean
> = {
  conflictPolicy: isOneOf('skip', 'overwrite', 'newer', 'keep-both'),
  versionMode: isOneOf('current', 'all'),
  preserveMetadata: isSwitch,
  preserveTags: isSwitch,
  preserveStorageClass: isSwitch,
  // Accepted as it comes, because mergeOptions passes it through laneCount, with the usual 4 as
  // the second argument.
  concurrency: () => true,
  destinationStorageClass: isText,
  destinationEncryption: isOneOf('', 'AES256', 'aws:kms'),
  destinationKmsKeyId: isText,
  deleteSourceBucketWhenEmpty: isSwitch,
  // The allowed names come from the defaults, and each value must be a real boolean: the text
  // "true" is refused.
  migrateConfiguration: (value) =>
    hasOnly(value, Object.fromEntries(settings.map((setting) => [setting, isSwitch]))),
  managed: (value) =>
    hasOnly(value, { roleArn: isText, manifestBucket: isText, manifestKey: isText, reportBucket: isText }),
  // Left to sanitizeReviewedDestination, so that a malformed review is dropped and does not count
  // as an unknown option.
  reviewedDestination: () => true,
};

/** All options of a transfer: those that the window has sent, the others as usual. */
export function mergeOptions(
  options: CrossProfileTransferRequest['options'] = {},
): CrossProfileTransferOptions & { reviewedDestination?: ReviewedDestination | undefined } {
  requireInput(hasOnly(options, members), 'The transfer has options that are not known.');
  const usual = DEFAULT_CROSS_PROFILE_TRANSFER_OPTIONS;
  // Later entries win: defaults, then what was sent, then the three that need more than a plain
  // overlay. migrateConfiguration is merged on its own level, so { cors: false } switches off one
  // setting and keeps the other eight; the spread alone would lose them.
  return {
    ...usual,
    ...given(options),
    concurrency: laneCount(options.concurrency, usual.concurrency),
    migrateConfiguration: { ...usual.migrateConfiguration, ...given(options.migrateConfiguration ?? {}) },
    reviewedDestination: sanitizeReviewedDestination(options.reviewedDestination),
  };
}

/** Without what was left empty. */
function given<Options extends object>(options: Options): { [Name in keyof Options]: Options[Name] & {} } {
  // Only undefined and empty text give way to the default. A false stays, or a switch could not be
  // turned off.
  const filled = Object.entries(options).filter(([, value]) => value !== undefined && value !== '');
  return Object.fromEntries(filled) as { [Name in keyof Options]: Options[Name] & {} };
}

/** Nothing for what cannot be a review: then each object is looked at when its turn comes. */
function sanitizeReviewedDestination(value: unknown): ReviewedDestination | undefined {
  if (!isRecord(value) || !isText(value.bucket) || !isRecord(value.etags)) return undefined;
  const etags = Object.entries(value.etags);
  // A null is valid and means that no object was there. One entry of another kind discards the
  // whole review, since its key could no longer be judged.
  const isWhole = etags.every(([, eTag]) => eTag === null || isText(eTag));
  if (!isWhole || etags.length > MAX_KEYS) return undefined;
  return { bucket: requireBucket(value.bucket), etags: value.etags as ReviewedDestination['etags'] };
}
