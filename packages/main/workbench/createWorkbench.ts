import type { ScheduledScan } from '@corvane/bridge/security-scan/schedules.ts';
import type { AuditEntry } from '@corvane/bridge/workbench/audit.ts';
import type { ProfileGuard } from '@corvane/bridge/workbench/profileGuard.ts';
import type { Shell } from '@corvane/shell';
import { openMovedRecords } from '../disk/movedRecords.ts';
import { StoreFile } from '../disk/storeFile.ts';
import { AuditLog } from './auditLog.ts';
import type { Workbench } from './mutationGuard.ts';
import { ReadOnlyProfiles } from './readOnlyProfiles.ts';
import { RecentWrites } from './undo/recentWrites.ts';

interface Values extends Record<string, unknown> {
  /** Where earlier versions kept the audit log. */
  auditEntries: AuditEntry[];
  profileGuards: Record<string, ProfileGuard>;
  scheduledScans: Record<string, ScheduledScan>;
}

/** The workbench with what others keep in its store. */
export interface KeptWorkbench extends Workbench {
  readonly writes: RecentWrites;
  /** The schedules of security scans, by their ids. */
  readonly scheduledScans: {
    read(): Record<string, ScheduledScan>;
    write(schedules: Record<string, ScheduledScan>): void;
  };
  /** Puts a store aside that cannot be read, with what stood in it, and begins a new one. */
  beginAnew(): void;
}

/**
 * Makes the workbench over its store. A damaged store keeps nobody from starting the program, but as nothing tells
 * then which profiles are read-only, every change fails with the reason.
 */
export function createWorkbench(
  shell: Pick<Shell, 'settings' | 'records'>,
  getProfileName: Workbench['getProfileName'],
  writes = new RecentWrites(shell, () => undefined),
): KeptWorkbench {
  const file = new StoreFile<Values>(shell, 'zavu-2026-workbench', {});
  const audit = new AuditLog(
    openMovedRecords(shell, 'audit-log', { getStore: () => file.store, key: 'auditEntries' }),
  );
  const profiles = new ReadOnlyProfiles(
    {
      read: () => file.store.get('profileGuards') ?? {},
      write: (guards) => file.store.set('profileGuards', guards),
    },
    audit,
  );
  const scheduledScans: KeptWorkbench['scheduledScans'] = {
    read: () => file.store.get('scheduledScans') ?? {},
    write: (schedules) => file.store.set('scheduledScans', schedules),
  };
  return { audit, profiles, getProfileName, writes, scheduledScans, beginAnew: () => void file.replaceable };
}
