/*
 * Connects the window's two update requests with the installed copy, if there is one. Without a
 * copy, keepCurrent is never called, and the requests are still answered, with a reason in place
 * of a result. With one, a check only gets under way here and its outcome reaches the window as
 * events, while an install is tried at once and its failure is returned.
 */
import { dirname } from 'node:path';
import { updateRequests } from '@corvane/bridge/app/updates.ts';
import type { Shell } from '@corvane/shell';
import type { BackgroundWork } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { resourcesFolder } from '../../resourcesFolder.ts';
import { InstalledCopy } from './installedCopy.ts';
import { type KeepCurrentOptions, keepCurrent } from './keepCurrent.ts';

interface UpdatesOptions extends KeepCurrentOptions {
  shell: KeepCurrentOptions['shell'] & Pick<Shell, 'requests'>;
  work: Pick<BackgroundWork, 'describeWork'>;
}

/** Keeps the program current if it is an installed copy, and answers the window's requests about that in any case. */
export function registerUpdates({ work, ...options }: UpdatesOptions): void {
  const { log, requests } = options.shell;
  const copy = InstalledCopy.around(dirname(resourcesFolder));
  // Stays undefined without a copy; both handlers below take that as 'dev-mode'.
  const updates = copy && keepCurrent(copy, options);
  if (!updates) log.info('[AutoUpdater] Skipping update checks in unpackaged/dev mode.');

  registerHandlers(
    requests,
    updateRequests,
  )({
    autoUpdateCheck() {
      if (!updates) return { initiated: false, reason: 'dev-mode' };
      // Not awaited: a check that is already running is joined, so the answer does not mean that
      // an update exists.
      updates.check();
      return { initiated: true };
    },
    autoUpdateQuitAndInstall() {
      // Asked before anything else, since installing ends the program and would cut this work off.
      // Several jobs with the same phrase are named once.
      const running = new Set(work.describeWork().map(({ phrase }) => phrase));
      if (running.size > 0) {
        const error = `Pause or finish active ${[...running].join(', ')} before installing the update. Your work has not been stopped.`;
        return { initiated: false, reason: 'active-operations', error };
      }
      if (!updates) return { initiated: false, reason: 'dev-mode' };
      try {
        // Throws when no update is ready or the switch to it fails. On success the program quits
        // only in a later turn of the event loop, so this answer can still go out.
        updates.install();
        return undefined;
      } catch (error) {
        log.error('[AutoUpdater] quitAndInstall threw:', error);
        return {
          initiated: false,
          reason: 'failed',
          error: `The update could not be installed: ${messageOf(error)}`,
        };
      }
    },
  });
}
