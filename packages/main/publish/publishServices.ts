/*
 * Declares what the parts of publishing work with, in two layers: what the program hands in, and
 * that plus what `registerPublish` builds from it once and shares, so that a plan locked by a
 * preview can be found by the deploy.
 */
import type { EventEmitter } from 'node:events';
import type { Shell, ShellWindow } from '@corvane/shell';
import type { BackgroundWork, QueryServices } from '../connections/index.ts';
import type { AskCloudFront } from '../delivery/index.ts';
import type { SyncedChange } from '../folder-sync/index.ts';
import type { Transfers } from '../transfers/index.ts';
import type { ChosenFolders, LockedPlans } from '../two-panes/index.ts';
import type { Workbench } from '../workbench/index.ts';
import type { Environments } from './environments.ts';
import type { LockedDeploy } from './lockedDeploy.ts';
import type { PublishRecords } from './publishRecords.ts';

/** What publishing takes of the program. */
export interface PublishOptions extends QueryServices {
  /**
   * Narrowed to what publishing uses, so a test can stand in for the shell with little.
   */
  shell: Pick<Shell, 'settings' | 'userDataFolder'> & {
    dialogs: Pick<Shell['dialogs'], 'showOpenDialog'>;
  };
  identity: QueryServices['identity'] & { accountIdentifiers(): string[] };
  work: Pick<BackgroundWork, 'register' | 'listJobPlaces'>;
  transfers: Transfers;
  folders: ChosenFolders;
  workbench: Workbench;
  records: PublishRecords;
  /** Tells what folder syncs change. */
  syncedChanges: EventEmitter<{ changed: [SyncedChange] }>;
  /**
   * Null while there is no window; the dialog handlers check for that on each call.
   */
  getMainWindow(): ShellWindow | null;
}

/** What its parts share besides. */
export interface PublishServices extends PublishOptions {
  ask: AskCloudFront;
  environments: Environments;
  plans: LockedPlans<LockedDeploy>;
}
