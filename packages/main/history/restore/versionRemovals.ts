import type { LifecycleRule, S3Client } from '@aws-sdk/client-s3';
import { readLifecycle } from '../../bucket-settings/index.ts';
import { hasCode, isDefiniteRefusal, isNotImplemented } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';

const day = 86_400_000;

/** A rule by which S3 removes the old versions of some keys. */
export interface VersionRemoval {
  prefix: string;
  /** How long after a newer version has taken its place an old one is removed. */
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

/** Whether a key may have had a version from before its oldest entry, which is so old, in milliseconds. */
export function mayLackVersions(removals: readonly VersionRemoval[], key: string, age: number): boolean {
  return removals.some(({ prefix, afterDays }) => age > afterDays * day && key.startsWith(prefix));
}

/**
 * After how many days rules remove old versions from a scope, and in the end all trace of a deleted object. Nothing for a
 * moment that is not as long ago, in milliseconds.
 */
export function daysUntilOblivion(
  removals: readonly VersionRemoval[],
  scope: string,
  age: number,
): number | undefined {
  const days = removals
    .filter(({ prefix }) => scope.startsWith(prefix) || prefix.startsWith(scope))
    .map(({ afterDays }) => afterDays)
    .filter((afterDays) => age > afterDays * day);
  return days.length ? Math.min(...days) : undefined;
}
