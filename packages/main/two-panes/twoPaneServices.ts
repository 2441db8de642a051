import type { Shell, ShellWindow } from '@corvane/shell';
import type { BackgroundWork, S3ClientManager, SignedIn } from '../connections/index.ts';
import type { Transfers } from '../transfers/index.ts';
import type { ChosenFolders } from './local-folders/chosenFolders.ts';
import type { LockedPlans, LockedSyncPlan } from './lockedSyncPlans.ts';

/** What comparing two places, and bringing one to the other, takes of the program. */
export interface TwoPaneOptions extends SignedIn {
  shell: Pick<Shell, 'settings' | 'userDataFolder'> & {
    dialogs: Pick<Shell['dialogs'], 'showOpenDialog'>;
    system: Pick<Shell['system'], 'openPath'>;
  };
  clients: S3ClientManager;
  work: Pick<BackgroundWork, 'register' | 'listJobPlaces'>;
  transfers: Transfers;
  folders: ChosenFolders;
  getMainWindow(): ShellWindow | null;
}

/** What its parts share besides. */
export interface TwoPaneServices extends TwoPaneOptions {
  plans: LockedPlans<LockedSyncPlan>;
}
