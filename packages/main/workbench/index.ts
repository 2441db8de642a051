import type { Shell } from '@corvane/shell';
import { type AuditEntry, AuditLog } from './auditLog.ts';
import { type ProfileGuard, ReadOnlyProfiles } from './readOnlyProfiles.ts';

export { installGlobalMutationGuard } from './mutationGuard.ts';

/** What guards and records the changes made at AWS. */
export interface Workbench {
  readonly audit: AuditLog;
  readonly profiles: ReadOnlyProfiles;
}

/** Opens the workbench's store. */
export function createWorkbench(shell: Pick<Shell, 'app' | 'settings'>): Workbench {
  const store = shell.settings<{ auditEntries: AuditEntry[]; profileGuards: Record<string, ProfileGuard> }>(
    'zavu-2026-workbench',
  );
  const audit = new AuditLog({
    read: () => store.get('auditEntries') ?? [],
    write: (entries) => store.set('auditEntries', entries),
  });
  const profiles = new ReadOnlyProfiles(
    {
      read: () => store.get('profileGuards') ?? {},
      write: (guards) => store.set('profileGuards', guards),
    },
    audit,
  );
  shell.app.on('last-moment', () => audit.flush());
  return { audit, profiles };
}
