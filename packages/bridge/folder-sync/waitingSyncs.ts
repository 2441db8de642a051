import type { ConflictCount } from './conflicts.ts';
import type { PendingSync } from './events.ts';
import type { FolderSyncProfile } from './profile.ts';
import type { SyncState } from './runs.ts';

/** What is known of an account's folder sync. */
interface Known extends Pick<SyncState, 'progress' | 'pullProblems'> {
  profiles: readonly FolderSyncProfile[];
  conflictCounts: readonly ConflictCount[];
  plans: readonly PendingSync[];
}

/**
 * Says what of folder sync waits for the user, or is held up by something such as a lost network: "2 conflicts to decide · 1 folder
 * held up". Nothing of profiles that are paused. Empty when there is nothing.
 */
export function describeWaitingSyncs({
  profiles,
  conflictCounts,
  plans,
  progress,
  pullProblems,
}: Known): string {
  const active = profiles.filter(({ enabled }) => enabled);
  const ofActive = <Item extends { profileId: string }>(items: readonly Item[]) =>
    items.filter(({ profileId }) => active.some(({ id }) => id === profileId));
  const conflicts = ofActive(conflictCounts).reduce((sum, { total }) => sum + total, 0);
  const planned = new Set(ofActive(plans).map(({ profileId }) => profileId));
  const resting = new Set([
    ...progress.filter(({ waiting }) => waiting).map(({ profileId }) => profileId),
    ...pullProblems.filter(({ problems }) => problems.length > 0).map(({ profileId }) => profileId),
  ]);
  const heldUp = active.filter(
    ({ id, lastSyncStatus }) => !planned.has(id) && (lastSyncStatus === 'error' || resting.has(id)),
  ).length;
  const parts: [number, string, string][] = [
    [conflicts, 'conflict', 'to decide'],
    [planned.size, 'sync', 'to approve'],
    [heldUp, 'folder', 'held up'],
  ];
  return parts
    .filter(([count]) => count > 0)
    .map(
      ([count, noun, state]) => `${count.toLocaleString('en-US')} ${noun}${count === 1 ? '' : 's'} ${state}`,
    )
    .join(' · ');
}
