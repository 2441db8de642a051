import type { LifecycleRule, S3Client } from '@aws-sdk/client-s3';
import { hasCode, isDefiniteRefusal, isNotImplemented } from '../../awsErrors.ts';
import { readLifecycle } from '../../bucket-settings/index.ts';
import { messageOf } from '../../messageOf.ts';

const day = 86_400_000;

/** A rule by which S3 removes the old versions of some keys. */
export interface VersionRemoval {
  prefix: string;
  /** So long after newer ones have taken their place. */
  afterDays: number;
}

/** The rules that remove old versions from a bucket, or why they cannot be known. */
export async function readVersionRemovals(
  client: () => S3Client,
  bucketName: string,
): Promise<{ removals: VersionRemoval[]; rulesUnknown?: string }> {
  try {
    const found = await readLifecycle({ client, bucketName });
    return { removals: (found?.rules ?? []).flatMap(removalOf) };
  } catch (error) {
    if (isNotImplemented(error)) return { removals: [] };
    if (!isDefiniteRefusal(error) && !hasCode(error, 'InvalidResponse')) throw error;
    return { removals: [], rulesUnknown: messageOf(error) };
  }
}

/** Tags and sizes are left out: the versions that are gone may have had any. */
export function removalOf(rule: LifecycleRule): VersionRemoval[] {
  const { Status, Filter, NoncurrentVersionExpiration: removal } = rule;
  if (Status !== 'Enabled' || !removal) return [];
  const prefix = Filter?.And?.Prefix ?? Filter?.Prefix ?? rule.Prefix ?? '';
  return [{ prefix, afterDays: removal.NoncurrentDays ?? 0 }];
}

/**
 * Whether a version from before the oldest entry of a key may have been removed, when that entry is so old, in milliseconds:
 * then after how many days.
 */
export function daysUntilRemoval(
  removals: readonly VersionRemoval[],
  key: string,
  age: number,
): number | undefined {
  return shortest(removals, age, (prefix) => key.startsWith(prefix));
}

/**
 * Whether keys of a scope that existed so long ago, in milliseconds, may have left no trace, as delete markers without versions
 * are removed, too: then after how many days.
 */
export function daysUntilOblivion(
  removals: readonly VersionRemoval[],
  scope: string,
  age: number,
): number | undefined {
  return shortest(removals, age, (prefix) => scope.startsWith(prefix) || prefix.startsWith(scope));
}

function shortest(
  removals: readonly VersionRemoval[],
  age: number,
  mayConcern: (prefix: string) => boolean,
): number | undefined {
  const days = removals.flatMap(({ prefix, afterDays }) =>
    age > afterDays * day && mayConcern(prefix) ? afterDays : [],
  );
  return days.length ? Math.min(...days) : undefined;
}
