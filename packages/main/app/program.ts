import type { EventEmitter } from 'node:events';
import type { Shell } from '@corvane/shell';
import type { AwsCli } from '../code-runner/index.ts';
import type {
  AccountClients,
  BackgroundWork,
  NetworkSettings,
  S3ClientManager,
  SavedConnections,
  Session,
  SessionOperationBarrier,
  SignIn,
} from '../connections/index.ts';
import type { CrossProfileSyncService, CrossProfileTransferService } from '../cross-profile/index.ts';
import type { ShareRegistry } from '../delivery/index.ts';
import type { SyncedChange } from '../folder-sync/index.ts';
import type { InventoryDb } from '../local-index/index.ts';
import type { PublishRecords } from '../publish/index.ts';
import type { AccountService, AwsCliLogins, IdentityCenter, MachineId } from '../sign-in/index.ts';
import type { CancelledUploads, TransferJournal, Transfers } from '../transfers/index.ts';
import type { ChosenFolders } from '../two-panes/index.ts';
import type { KeptWorkbench } from '../workbench/index.ts';
import type { CrashGuard } from './diagnostics/crashGuard.ts';
import type { MainWindow } from './mainWindow.ts';
import type { TrayService } from './tray/trayService.ts';

/** What signs in and speaks to storage. There is one of each for the whole run. */
export interface Connections {
  session: Session;
  network: NetworkSettings;
  awsCli: AwsCli;
  cliLogins: AwsCliLogins;
  identityCenter: IdentityCenter;
  saved: SavedConnections;
  /** The clients of the session. */
  clients: S3ClientManager;
  /** Clients of saved accounts, which leave the session alone. */
  accountClients: AccountClients;
  signIn: SignIn;
  /** The user's account with the makers of the program. */
  account: AccountService;
  /** Tells this computer from others. */
  getMachineId: MachineId['getMachineId'];
  /** Where everything that works in the background registers. */
  work: BackgroundWork;
  /** What the user has cancelled since the sign-in. */
  cancelledUploads: CancelledUploads;
}

/** What the features are made of: each takes from it what it needs. */
export interface Program {
  readonly shell: Shell;
  readonly mainWindow: MainWindow;
  readonly crashGuard: CrashGuard;
  readonly tray: TrayService;
  readonly connections: Connections;
  readonly barrier: SessionOperationBarrier;
  readonly workbench: KeptWorkbench;
  readonly shares: ShareRegistry;
  readonly transferJournal: TransferJournal;
  readonly transfers: Transfers;
  readonly inventoryDb: InventoryDb;
  readonly chosenFolders: ChosenFolders;
  readonly publishRecords: PublishRecords;
  /** Tells what folder syncs change. */
  readonly syncedChanges: EventEmitter<{ changed: [SyncedChange] }>;
  readonly crossProfileTransfers: CrossProfileTransferService;
  readonly crossProfileSyncs: CrossProfileSyncService;
}

/** A family of requests, made ready on its own, so that one that fails leaves the others. */
export interface Feature {
  name: string;
  register(program: Program): void;
}
