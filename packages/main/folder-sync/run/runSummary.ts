import { inConflictText } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { PendingSync } from '@corvane/bridge/folder-sync/events.ts';
import { hasCode, isAccessDenied } from '../../errors/awsErrors.ts';
import { isDiskFull } from '../../errors/diskErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { FolderScan } from '../scan/scanFolder.ts';

/** What a run has come to so far. */
export interface RunCounts {
  uploads: number;
  downloads: number;
  deletes: number;
  renames: number;
  bytesTransferred: number;
  failedUploads: number;
  failedDownloads: number;
  failedDeletes: number;
  /** Renames that became uploads. */
  failedRenames: number;
  conflicts: number;
  /** Files that could not be read. */
  locked: number;
  /** Files that were written to while or soon after they were sent. */
  changed: number;
  /** Files that the user has cancelled. */
  cancelled: number;
  /** Files that another one's name hides. */
  hidden: number;
  /** Links in the place of synced files and folders. */
  links: number;
  /** Drives below the folder that are not mounted. */
  unmounted: number;
}

export const noCounts: RunCounts = {
  uploads: 0,
  downloads: 0,
  deletes: 0,
  renames: 0,
  bytesTransferred: 0,
  failedUploads: 0,
  failedDownloads: 0,
  failedDeletes: 0,
  failedRenames: 0,
  conflicts: 0,
  locked: 0,
  changed: 0,
  cancelled: 0,
  hidden: 0,
  links: 0,
  unmounted: 0,
};

const unlockAdvice = 'close the programs that use the locked files, or allow them to be read';
const historyAdvice = '“History” tells which files, and why';

/** What is still to be done after a run that came to its end; null when nothing is. `advice` says what helps. */
export function summarizeRun(counts: RunCounts, advice: string | undefined): string | null {
  const segments: [number, string][] = [
    [counts.failedUploads, 'upload(s) failed'],
    [counts.failedDownloads, 'download(s) failed'],
    [counts.failedDeletes, 'delete(s) failed'],
    [counts.locked, 'file(s) locked (will retry)'],
    [counts.changed, 'file(s) still being written to (will retry)'],
    [counts.cancelled, 'file(s) left out (you cancelled them; the next sync sends them)'],
    [counts.hidden, 'file(s) skipped (rename them: others have the same names)'],
    [counts.links, 'link(s) not followed (the copies of what was there stay)'],
    [counts.unmounted, 'drive(s) not mounted (their copies stay)'],
    [counts.conflicts, inConflictText],
  ];
  const found = segments.flatMap(([count, text]) => (count > 0 ? `${count} ${text}` : []));
  if (found.length === 0) return null;
  if (counts.failedRenames > 0) found.push(`${counts.failedRenames} rename(s) fell back to full upload`);
  if (advice) found.push(advice);
  else if (counts.locked > 0) found.push(unlockAdvice);
  else if (counts.failedUploads + counts.failedDeletes > 0) found.push(historyAdvice);
  return found.join(', ');
}

const unavailable = [
  ...['SlowDown', 'ServiceUnavailable', 'InternalError'],
  ...['HTTP_500', 'HTTP_502', 'HTTP_503', 'HTTP_504'],
];

/** Says what the user can do about a failure; nothing when its own words must do. */
export function adviseOn(error: unknown): string | undefined {
  if (isDiskFull(error)) return 'the disk of this computer is full: free some space, then choose “Sync Now”';
  if (isAccessDenied(error))
    return 'this sign-in lacks a right: it needs s3:GetObject, s3:PutObject and s3:DeleteObject for this bucket';
  if (hasCode(error, ...unavailable)) return 'the server was not available: the next sync tries again';
  return undefined;
}

/** Why a run could not go on, for the user. */
export function explainFailure(error: unknown): string {
  const advice = adviseOn(error);
  return advice ? `The sync stopped, as ${advice}.` : messageOf(error) || 'The sync failed';
}

/** Says what a plan would do that waits for the user's consent. */
export function describeParked({ reason, uploads, deletes, renames, cacheSize }: PendingSync): string {
  if (reason === 'preview-required') {
    return `Awaiting approval: ${uploads} upload(s), ${deletes} delete(s), ${renames} rename(s).`;
  }
  const percent = Math.round((deletes / cacheSize) * 100);
  return `Sync paused: would delete ${deletes} of ${cacheSize} cached files (${percent}%). Confirm in the UI to proceed, or investigate (folder may have been moved or unmounted). “Sync Now” shows which files these are.`;
}

/** Names the first of the files and folders that a run has left out, for the user. */
export function describeSkipped(
  { collisions, links, unmounted }: Pick<FolderScan, 'collisions' | 'links' | 'unmounted'>,
  locked: readonly { relPath: string; reason: string }[],
): string[] {
  const messages = locked
    .slice(0, 5)
    .map(({ relPath, reason }) => `Could not read file (${reason}), will retry on next sync: ${relPath}`);
  if (locked.length > 5) {
    messages.push(
      `${locked.length} files were locked during this sync (first 5 shown above). All will retry next sync.`,
    );
  }
  if (collisions.length > 0) {
    const more = collisions.length > 3 ? ` (+${collisions.length - 3} more)` : '';
    messages.push(
      `Skipped ${collisions.length} file(s) with duplicate normalized paths: ${collisions.slice(0, 3).join(', ')}${more}. Rename them locally — they'd collide on case-insensitive or Unicode-normalizing filesystems.`,
    );
  }
  for (const path of [...links].slice(0, 3)) {
    messages.push(
      `“${path}” is a link now, and is not synced any more: the copies of what was there stay in the bucket. Sync the folder that it leads to with a profile of its own, and exclude “${path}” here.`,
    );
  }
  for (const path of [...unmounted].slice(0, 3)) {
    messages.push(
      `Nothing in “${path}” is synced, as its drive is not mounted: its copies stay in the bucket. If it is an ordinary folder now, give it another name.`,
    );
  }
  return messages;
}
