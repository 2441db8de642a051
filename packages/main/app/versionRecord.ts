import type { Shell } from '@corvane/shell';

/** Notes the running version, and tells when it is another than at the last start. */
export function recordVersion({ settings, version }: Pick<Shell, 'settings' | 'version'>): void {
  try {
    const meta = settings<{ lastRunVersion: string }>('appMeta');
    const last = meta.get('lastRunVersion');
    if (last && last !== version) console.log(`[App] Updated from version ${last} to ${version}`);
    if (last !== version) meta.set('lastRunVersion', version);
  } catch (error) {
    console.error('[App] Failed version change check:', error);
  }
}
