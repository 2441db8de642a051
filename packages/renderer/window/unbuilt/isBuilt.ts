import type { CatalogTarget } from '../catalog/catalogEntry.ts';
import { awaitedBucketTools } from './awaitedBucketTools.ts';

/** What works already of each kind of target; features add theirs, and this file goes with the last one. */
const built: Partial<Record<CatalogTarget['kind'], readonly string[]>> = {
  workspace: ['home', 'browse'],
  sidebar: ['refresh-buckets'],
  inspector: ['toggle', 'show', 'copy-uri', 'copy-arn'],
  topbar: ['language', 'support', 'log-out'],
  shell: [
    'toggle-sidebar',
    'toggle-request-timing',
    'compatible-connection',
    'network-settings',
    'copy-diagnostics',
    'add-access-key-profile',
    'add-sso-profile',
    'add-cli-login',
    'set-theme',
    'set-locale',
    'open-use-case-picker',
    'show-everything',
    'transfers-panel',
    'use-essentials',
    'clear-recents',
  ],
};

/** Whether this version has what the target leads to. */
export function isBuilt(target: CatalogTarget): boolean {
  const list = built[target.kind] ?? [];
  if (target.kind === 'workspace') return list.includes(target.mode);
  if (target.kind === 'inspector' && target.section) return false;
  if (target.kind === 'bucket') return !Object.hasOwn(awaitedBucketTools, target.tool);
  return 'action' in target && list.includes(target.action);
}
