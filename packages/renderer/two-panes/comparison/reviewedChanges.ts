import type { ReviewedDestination } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { PrefixComparison, PrefixStatus } from '@corvane/bridge/two-panes/comparePrefixes.ts';
import { otherSide, type PaneState, type Side } from '../paneState.ts';

/** What differs in a way that a copy from this side puts right. */
const changes: Record<Side, readonly PrefixStatus[]> = {
  left: ['left-only', 'left-newer', 'different'],
  right: ['right-only', 'right-newer', 'different'],
};

/**
 * The objects of one side that are new or newer there, or just other ones. Folder markers are not among them: chosen, they
 * would stand for their whole folders.
 */
export function changedKeys({ rows }: PrefixComparison, from: Side): string[] {
  return rows.flatMap((row) => {
    const key = row[from]?.key;
    return key && !key.endsWith('/') && changes[from].includes(row.status) ? [key] : [];
  });
}

/** What the user has seen where these objects go: what has come there since is not to be overwritten. */
export function reviewedDestination(
  { rows, safeToApply }: PrefixComparison,
  from: Side,
  keys: ReadonlySet<string>,
  { bucket, prefix }: PaneState,
): ReviewedDestination | undefined {
  // What a cut listing lacks may be there.
  if (!safeToApply) return undefined;
  const etags = rows.flatMap(({ relativeKey, ...row }): [string, string | null][] => {
    const there = row[otherSide[from]];
    const isKnown = !there || there.eTag;
    return isKnown && keys.has(row[from]?.key ?? '') ? [[prefix + relativeKey, there?.eTag ?? null]] : [];
  });
  return etags.length > 0 ? { bucket, etags: Object.fromEntries(etags) } : undefined;
}
