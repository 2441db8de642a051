import {
  type InventoryProgress,
  inventoryEvents,
  inventoryRequests,
} from '@corvane/bridge/local-index/inventory.ts';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import { ObjectFetcher } from '../transfers/index.ts';
import { InventoryDb, registerLocalIndex } from './index.ts';

/** For tests: what the window has for the local index, over a session and a folder. */
export class TestLocalIndex extends TestSession implements AsyncDisposable {
  readonly api = clientOf(this.registry, inventoryRequests);
  readonly db: InventoryDb;

  constructor(folder: string, ...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    this.db = new InventoryDb(folder);
    const openFetcher = (signal: AbortSignal) =>
      new ObjectFetcher({
        send: (command, options) => this.clients.getClient().send(command, options),
        networkOptions: undefined,
        signal,
      });
    registerLocalIndex(this.registry, {
      ...this,
      db: this.db,
      transfers: { openFetcher },
      getMainWindow: () => this.window,
    });
  }

  /** Ends as the program does. */
  async [Symbol.asyncDispose](): Promise<void> {
    await this.work.suspend();
    await this.db.close();
    this[Symbol.dispose]();
  }

  /** Everything that was told of the runs so far. */
  get progress(): InventoryProgress[] {
    const told = this.events.filter(([channel]) => channel === inventoryEvents.onInventoryProgress.channel);
    return told.map(([, progress]) => progress as InventoryProgress);
  }
}
