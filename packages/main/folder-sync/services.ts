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
  /** Tells this computer from others; 64 hexadecimal digits. */
  getMachineId(): Promise<string>;
}
