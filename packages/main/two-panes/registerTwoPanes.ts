import type { RequestRegistry, Shell, ShellWindow } from '@corvane/shell';
import type { BackgroundWork, S3ClientManager, SignedIn } from '../connections/index.ts';
import type { Transfers } from '../transfers/index.ts';
import { registerComparisons } from './comparison/registerComparisons.ts';
import { registerCopies } from './copy/registerCopies.ts';
import { ChosenFolders } from './local-folders/chosenFolders.ts';
import { registerLocalFolders } from './local-folders/registerLocalFolders.ts';
import { LockedSyncPlans } from './lockedSyncPlans.ts';
import { registerLocalSync } from './sync/registerLocalSync.ts';

/** What comparing two places, and bringing one to the other, takes of the program. */
export interface TwoPaneOptions extends SignedIn {
  shell: Pick<Shell, 'settings' | 'userDataFolder'> & { dialogs: Pick<Shell['dialogs'], 'showOpenDialog'> };
  clients: S3ClientManager;
  work: Pick<BackgroundWork, 'register'>;
  transfers: Transfers;
  getMainWindow(): ShellWindow | null;
}

export interface TwoPaneServices extends TwoPaneOptions {
  plans: LockedSyncPlans;
  folders: ChosenFolders;
}

/** Answers all that the window asks about two places side by side. */
export function registerTwoPanes(requests: RequestRegistry, options: TwoPaneOptions): void {
  const services = {
    ...options,
    plans: new LockedSyncPlans(),
    folders: new ChosenFolders(options.shell),
  };
  registerLocalFolders(requests, services);
  registerComparisons(requests, services);
  registerLocalSync(requests, services);
  registerCopies(requests, services);
}
