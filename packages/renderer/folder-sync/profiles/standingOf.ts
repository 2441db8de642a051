import type { ConflictCount, SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncProgress, PendingSync, PullProblems } from '@corvane/bridge/folder-sync/events.ts';
import { type FolderSyncProfile, isFirstRunConfirmed } from '@corvane/bridge/folder-sync/profile.ts';
import { isWithinTransferWindow } from '@corvane/bridge/folder-sync/transferWindow.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import type { InlineNotice } from '../../ui/index.ts';
import type { FolderSync } from '../useFolderSync.ts';

/** What there is to know of a profile beside its record. */
export interface SyncNews {
  run: FolderSyncProgress | undefined;
  plan: PendingSync | undefined;
  /** The newest. */
  conflicts: readonly SyncConflict[];
  conflictCount: Pick<ConflictCount, 'total' | 'remotelyDeleted'>;
  /** What pulls could not do. */
  pullProblems: readonly string[];
  /** The profile's folder is looked through now and then, as it cannot be watched. */
  isPolled: boolean;
  /** The profile's folder may hold changes that no run has looked for yet. */
  isUnchecked: boolean;
  /** Nothing can be changed with the connection. */
  isReadOnly: boolean;
}

interface Standing {
  label: string;
  variant: NonNullable<Parameters<typeof InlineNotice>[0]['variant']>;
}

const noConflicts = { total: 0, remotelyDeleted: 0 };

/** What is known of a profile by its id. */
export function newsOf(
  known: FolderSync,
  pullProblems: readonly PullProblems[],
  id: string,
): Omit<SyncNews, 'run' | 'isReadOnly'> {
  return {
    plan: known.plans.find(({ profileId }) => profileId === id),
    conflicts: known.conflicts.filter(({ profileId }) => profileId === id),
    conflictCount: known.conflictCounts.find(({ profileId }) => profileId === id) ?? noConflicts,
    pullProblems: pullProblems.find(({ profileId }) => profileId === id)?.problems ?? [],
    isPolled: known.polledIds.includes(id),
    isUnchecked: known.uncheckedIds.includes(id),
  };
}

export const isSyncing = ({ lastSyncStatus }: FolderSyncProfile) => lastSyncStatus === 'syncing';

export const isPulling = (run: FolderSyncProgress | undefined) => run?.phase === 'downloading';

/** How a profile stands, in a word or two. It is "Synced" only while every change is sent by itself and none waits. */
export function standingOf(profile: FolderSyncProfile, news: SyncNews, now = new Date()): Standing {
  const { lastSyncStatus, lastSyncError, enabled, autoSync } = profile;
  const { run, plan, conflictCount, isReadOnly } = news;
  if (isSyncing(profile) || isPulling(run)) {
    if (run?.waiting) return { label: 'Waiting', variant: 'warning' };
    return { label: isPulling(run) ? 'Pulling' : 'Syncing', variant: 'info' };
  }
  if (plan) return { label: 'Awaiting approval', variant: 'warning' };
  if (lastSyncStatus === 'error') return { label: 'Error', variant: 'danger' };
  if (!enabled) return { label: 'Paused', variant: 'neutral' };
  if (!isFirstRunConfirmed(profile)) return { label: 'Not started', variant: 'neutral' };
  if (conflictCount.total > 0)
    return { label: pluralizeCount(conflictCount.total, 'conflict'), variant: 'warning' };
  if ((lastSyncError && lastSyncStatus === 'success') || news.pullProblems.length > 0)
    return { label: 'Incomplete', variant: 'warning' };
  if (lastSyncStatus !== 'success') return { label: 'Idle', variant: 'neutral' };
  if (isReadOnly) return { label: 'Read-only', variant: 'neutral' };
  if (!autoSync) return { label: 'Auto-sync off', variant: 'neutral' };
  if (!isWithinTransferWindow(profile, now)) return { label: 'Outside its hours', variant: 'neutral' };
  if (news.isUnchecked) return { label: 'Checking…', variant: 'neutral' };
  if (news.isPolled) return { label: 'Checked every 5 minutes', variant: 'neutral' };
  return { label: 'Synced', variant: 'success' };
}

/** Whether something of a profile waits for the user. */
export function needsAttention(
  profile: FolderSyncProfile,
  known: FolderSync,
  pullProblems: readonly PullProblems[],
): boolean {
  const news = { run: undefined, isReadOnly: false, ...newsOf(known, pullProblems, profile.id) };
  return ['warning', 'danger'].includes(standingOf(profile, news).variant);
}
