/*
 * Sets up the two services that work across saved accounts. They share the account clients, the
 * register of work and the guard on changes to saved profiles, and both report progress by pushing
 * events to the main window's page. The transfers are created first because the syncs are given
 * them.
 */
import { crossProfileSyncEvents } from '@corvane/bridge/cross-profile/syncs.ts';
import { crossProfileTransferEvents } from '@corvane/bridge/cross-profile/transfers.ts';
import { CrossProfileSyncService, CrossProfileTransferService } from '../cross-profile/index.ts';
import { push } from '../requests/bridge.ts';
import { createSavedProfileGuard } from '../workbench/index.ts';
import type { Program } from './program.ts';

type Parts = Pick<Program, 'shell' | 'mainWindow' | 'connections' | 'workbench' | 'barrier'>;

/** What transfers objects between saved accounts, and keeps places of theirs alike. */
export function createCrossProfile({
  shell,
  mainWindow,
  connections: { accountClients, saved, session, work },
  workbench,
  barrier,
}: Parts): Pick<Program, 'crossProfileTransfers' | 'crossProfileSyncs'> {
  const assertSavedProfileMutationsAllowed = createSavedProfileGuard(workbench, saved);
  const services = { shell, accountClients, jobsAtWork: work, assertSavedProfileMutationsAllowed };
  const crossProfileTransfers = new CrossProfileTransferService({
    ...services,
    mirrors: work,
    // The window is looked up for each event, so progress goes to the page that is there at that
    // moment.
    emit: (job) =>
      push(mainWindow.get()?.page, crossProfileTransferEvents.onCrossProfileTransferProgress, job),
  });
  const crossProfileSyncs = new CrossProfileSyncService({
    ...services,
    transfers: crossProfileTransfers,
    // Asked as a function, so the answer follows the current state: it is false while nobody is
    // signed in, and also once the barrier is closing.
    mayRunScheduled: () => session.activeAuthMode !== null && !barrier.closing,
    emit: (run) => push(mainWindow.get()?.page, crossProfileSyncEvents.onCrossProfileSyncProgress, run),
  });
  return { crossProfileTransfers, crossProfileSyncs };
}
