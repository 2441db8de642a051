import type { CatalogTarget } from '../catalog/catalogEntry.ts';

/** What works already of each kind of target; features add theirs, and this file goes with the last one. */
const built: Partial<Record<CatalogTarget['kind'], readonly string[]>> = {
  workspace: ['home', 'browse'],
  sidebar: ['refresh-buckets'],
  topbar: ['language', 'support', 'log-out'],
  shell: [
    'toggle-sidebar',
    'copy-diagnostics',
    'add-access-key-profile',
    'set-theme',
    'set-locale',
    'open-use-case-picker',
    'show-everything',
    'use-essentials',
    'clear-recents',
  ],
};

/** Whether this version has what the target leads to. */
export function isBuilt(target: CatalogTarget): boolean {
  const list = built[target.kind] ?? [];
  if (target.kind === 'workspace') return list.includes(target.mode);
  return 'action' in target && list.includes(target.action);
}
