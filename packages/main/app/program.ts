import type { Shell } from '@corvane/shell';
import type { SessionOperationBarrier } from '../connections/index.ts';
import type { CrossProfileSyncService, CrossProfileTransferService } from '../cross-profile/index.ts';
import type { ShareRegistry } from '../delivery/index.ts';
import type { TransferJournal, Transfers } from '../transfers/index.ts';
import type { Workbench } from '../workbench/index.ts';
import type { Connections } from './connections.ts';
import type { CrashGuard } from './diagnostics/crashGuard.ts';
import type { MainWindow } from './mainWindow.ts';
import type { TrayService } from './tray/trayService.ts';

/** What the features are made of: each takes from it what it needs. */
export interface Program {
  readonly shell: Shell;
  readonly mainWindow: MainWindow;
  readonly crashGuard: CrashGuard;
  readonly tray: TrayService;
  readonly connections: Connections;
  readonly barrier: SessionOperationBarrier;
  readonly workbench: Workbench;
  readonly shares: ShareRegistry;
  readonly transferJournal: TransferJournal;
  readonly transfers: Transfers;
  readonly crossProfileTransfers: CrossProfileTransferService;
  readonly crossProfileSyncs: CrossProfileSyncService;
}

/** A family of requests, made ready on its own, so that one that fails leaves the others. */
export interface Feature {
  name: string;
  register(program: Program): void;
}
