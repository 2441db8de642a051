/*
 * Decides from the key, the storage classes and the sizes alone whether two versions are worth
 * reading as texts. The checks run from the final to the mendable: a binary extension ends it,
 * then an archived version, then a size over the limit. What passes is a text as far as the
 * listing tells, and the reads themselves can still find otherwise.
 */
import { VERSION_DIFF_MAX_BYTES } from '@corvane/bridge/history/pastVersions.ts';
import type { VersionRow } from '../../bucket-settings/index.ts';
import { storageClassCostKind } from '../../cost/index.ts';
import { isBinaryKey } from './isBinaryKey.ts';

/** Whether two versions can be compared as texts, or why they cannot. */
export type CompareDecision = { mode: 'text' } | MetadataOnly;

export interface MetadataOnly {
  mode: 'metadata';
  reason: string;
  /** A version is archived: its text can be read once it was restored. */
  restoreRequired?: boolean;
}

type Version = Pick<VersionRow, 'storageClass' | 'size'>;

/** Decides how two versions are compared, before anything is read. */
export function chooseVersionCompareMode(
  key: string,
  older: Version,
  newer: Version,
  maxBytes = VERSION_DIFF_MAX_BYTES,
): CompareDecision {
  // `as const` keeps the literal type, without which the spread objects would not fit
  // `MetadataOnly`.
  const metadata = { mode: 'metadata' } as const;
  if (isBinaryKey(key))
    return { ...metadata, reason: 'This object type is binary, so only its metadata is compared.' };

  const versions = [older, newer];
  const archived = versions.filter(({ storageClass }) => storageClassCostKind(storageClass) === 'archived');
  if (archived.length > 0) return { ...metadata, restoreRequired: true, reason: describeArchived(archived) };

  // An unknown size counts as 0 and passes. The limit itself is allowed: with 2 MiB, 2,097,152
  // bytes pass and 2,097,153 do not.
  const tooLarge = versions.filter(({ size = 0 }) => size > maxBytes);
  if (tooLarge.length > 0) {
    // The list was filtered from two versions and is not empty, so its length is 1 or 2.
    const which = tooLarge.length === 2 ? 'both versions are' : 'one version is';
    const reason = `Text compare reads at most ${formatCompareMegabytes(maxBytes)} per version; ${which} larger, so only metadata is compared.`;
    return { ...metadata, reason };
  }
  return { mode: 'text' };
}

function describeArchived(archived: readonly Version[]): string {
  // Capitals come before the set, so `glacier` and `GLACIER` are named once; different classes are
  // joined with "and".
  const classes = new Set(archived.map(({ storageClass = '' }) => storageClass.toUpperCase()));
  const [which, whose, they] =
    archived.length === 2 ? ['Both versions are', 'their', 'they are'] : ['One version is', 'its', 'it is'];
  return `${which} archived in ${[...classes].join(' and ')}, so S3 can't return ${whose} contents until ${they} restored. Restore this version first, then compare. Until then only metadata is compared.`;
}

const megabytes = new Intl.NumberFormat(undefined, { maximumFractionDigits: 1 });

/** A limit in megabytes, as in "2 MB". */
export function formatCompareMegabytes(bytes: number): string {
  // Counts 1024² bytes to the megabyte, so 1,572,864 bytes give 1.5 in the notation of the user's
  // locale.
  return `${megabytes.format(bytes / 1024 ** 2)} MB`;
}
