import {
  type MoneyLeaksProgress,
  moneyLeakEvents,
  moneyLeakRequests,
} from '@corvane/bridge/money-leaks/requests.ts';
import type { ShellWindow } from '@corvane/shell';
import { findLifecycleIndex, InventoryDb } from '../local-index/index.ts';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import { registerMoneyLeaksIPCHandlers } from './index.ts';

/** For tests: what the window has for the money-leaks report, over a session and a folder. */
export class TestMoneyLeaks extends TestSession implements AsyncDisposable {
  readonly api = clientOf(this.registry, moneyLeakRequests);
  readonly db: InventoryDb;
  /** Where the user saves the next report; nowhere when they close the dialog. */
  savePath: string | undefined;

  constructor(folder: string, ...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    this.db = new InventoryDb(folder);
    registerMoneyLeaksIPCHandlers(this.registry, {
      ...this,
      findLifecycleIndex: (bucketName) => findLifecycleIndex(this.db, bucketName),
      getMainWindow: () => this.window as ShellWindow,
      dialogs: {
        showSaveDialog: async () =>
          this.savePath ? { canceled: false, path: this.savePath } : { canceled: true },
      },
    });
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.db.close();
    this[Symbol.dispose]();
  }

  /** Everything that was told of scans so far. */
  get progress(): MoneyLeaksProgress[] {
    const told = this.events.filter(([channel]) => channel === moneyLeakEvents.onMoneyLeaksProgress.channel);
    return told.map(([, progress]) => progress as MoneyLeaksProgress);
  }
}
