import { EventEmitter } from 'node:events';
import { mkdirSync, mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { distributionRequests } from '@corvane/bridge/delivery/distributions.ts';
import { edgeRequests } from '@corvane/bridge/publish/edge.ts';
import { siteRequests } from '@corvane/bridge/publish/sites.ts';
import type { ShellWindow } from '@corvane/shell';
import { registerCloudFront } from '../delivery/index.ts';
import type { SyncedChange } from '../folder-sync/index.ts';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import { storesIn } from '../testing/testStores.ts';
import { testTransfers } from '../testing/testTransfers.ts';
import { TransferJournal } from '../transfers/index.ts';
import { ChosenFolders } from '../two-panes/index.ts';
import { PublishRecords } from './publishRecords.ts';
import { registerPublish } from './registerPublish.ts';

/** For tests: a folder that a build has made, and what the window has to put it on the web. */
export class TestPublish extends TestSession {
  readonly api = clientOf(this.registry, {
    ...siteRequests,
    ...edgeRequests,
    ...distributionRequests,
  });
  /**
   * Resolved to its real path, as the temporary folder is a link on some systems and paths would
   * then differ. It must stay above `folder` and `records`, which are made from it in this order.
   */
  readonly #home = realpathSync(mkdtempSync(join(tmpdir(), 'corvane-publish-')));
  readonly folder = join(this.#home, 'dist');
  readonly records = new PublishRecords(this.#home);
  /** What the user chooses in dialogs. */
  chosen = '';
  /**
   * Lets a test act as a folder sync that has changed objects.
   */
  readonly syncedChanges = new EventEmitter<{ changed: [SyncedChange] }>();

  constructor(...[keys, endpoint]: ConstructorParameters<typeof TestSession>) {
    super(keys, endpoint);
    const shell = {
      ...storesIn(this.#home),
      userDataFolder: this.#home,
      dialogs: {
        // Reads `chosen` when the dialog opens, so a test can change it between requests. The user
        // never cancels here.
        showOpenDialog: async () => ({ canceled: false as const, paths: [this.chosen] as [string] }),
      },
      secureStorage: {} as never,
    };
    // Looks the window up at each call rather than keeping the one of construction time.
    const getMainWindow = () => this.window as unknown as ShellWindow;
    const workbench = {
      getProfileName: () => 'work',
      profiles: { check: () => ({ allowed: true }) },
      audit: { append() {} },
    } as never;
    const transferJournal = new TransferJournal(shell);
    // Spreading copies the fields that the session has now, `records` and `syncedChanges` among
    // them; a field set anew later would not be seen here.
    const services = { ...this, shell, getMainWindow, workbench };
    const transfers = testTransfers({ ...services, transferJournal } as never, keys);
    registerCloudFront(this.registry, this);
    const folders = new ChosenFolders(shell);
    registerPublish(this.registry, { ...services, transfers, folders }, { syncPause: 1 });
  }

  /** Puts these files in the place of all that is in the folder. */
  build(files: Record<string, string>): void {
    // `force` allows for the first build, when there is no folder yet. With no files given, none
    // is left afterwards, since folders are made only along with files.
    rmSync(this.folder, { recursive: true, force: true });
    for (const [name, content] of Object.entries(files)) {
      const path = join(this.folder, name);
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(path, content);
    }
  }

  /**
   * The records are kept in the temporary folder, so they are closed before it is removed.
   */
  override [Symbol.dispose](): void {
    super[Symbol.dispose]();
    this.records.close();
    rmSync(this.#home, { recursive: true });
  }
}
