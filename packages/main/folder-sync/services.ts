import type { GlobalSyncProgress } from '@corvane/bridge/folder-sync/events.ts';
import type { Shell, ShellWindow } from '@corvane/shell';
import type {
  AwsServices,
  BackgroundWork,
  LastingSignIn,
  NetworkSettings,
  S3ClientManager,
  SignIn,
} from '../connections/index.ts';
import type { AccountService } from '../sign-in/index.ts';
import type { TransferJournal, Transfers } from '../transfers/index.ts';
import type { Workbench } from '../workbench/index.ts';

/** Hears how folder sync is doing, also while there is no window. */
export interface SyncStatusListener {
  /** Whether any folder syncs by itself now. It may be told twice. */
  setHasAutoSyncProfiles(has: boolean): void;
  /** How far all runs together are; null when none has anything to do. */
  showSyncProgress(progress: GlobalSyncProgress | null): void;
  /** What waits for the user or is held up, in a few words; empty when nothing is. It may be told twice. */
  showWaiting(waiting: string): void;
}

/** Objects that a sync has written or deleted. */
export interface SyncedChange {
  profileId: string;
  bucketName: string;
  changedKeys: readonly string[];
}

/** What folder sync takes of the program. */
export interface FolderSyncServices extends LastingSignIn, AwsServices {
  shell: Pick<Shell, 'userDataFolder' | 'settings' | 'system' | 'notify'> & {
    dialogs: Pick<Shell['dialogs'], 'showOpenDialog' | 'showSaveDialog'>;
  };
  clients: S3ClientManager;
  network: AwsServices['network'] & Pick<NetworkSettings, 'networkOptionsSnapshot'>;
  identity: Pick<SignIn['identity'], 'currentOwner' | 'accountIdentifiers'>;
  transfers: Pick<Transfers, 'uploads'>;
  transferJournal: Pick<TransferJournal, 'effectiveBandwidthLimit'>;
  workbench: Workbench;
  work: Pick<BackgroundWork, 'register'>;
  account: Pick<AccountService, 'accountApiRequest' | 'getAccountAuthStatus'>;
  getMainWindow(): ShellWindow | null;
  status?: SyncStatusListener;
  /** Hears of what a run changes, while it goes on. */
  onObjectsChanged?(change: SyncedChange): void;
  /** Tells this computer from others; 64 hexadecimal digits. */
  getMachineId(): Promise<string>;
}
