/*
 * Puts folder sync together for tests: a home with the synced folder and the user data in it, a
 * shell whose dialogs answer at once, and the store, engine and automatic syncs that
 * `registerFolderSync` returns. A test writes files, syncs, and compares what the folder, the
 * profile or the window then has. Given the `home` of an earlier instance, it goes on with that
 * one's data, as after a restart; the earlier one should be disposed of first, which closes its
 * store.
 */
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import type { PullProblems } from '@corvane/bridge/folder-sync/events.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { folderSyncRequests } from '@corvane/bridge/folder-sync/requests.ts';
import type { Shell, ShellWindow } from '@corvane/shell';
import { AccountService } from '../sign-in/index.ts';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import { storesIn, TestKeyring } from '../testing/testStores.ts';
import { endThreads } from '../testing/testThreads.ts';
import { testTransfers } from '../testing/testTransfers.ts';
import { TransferJournal } from '../transfers/index.ts';
import { createWorkbench } from '../workbench/index.ts';
import type { FolderSync } from './folderSync.ts';
import { registerFolderSync } from './requests/registerFolderSync.ts';
import type { FolderSyncServices } from './services.ts';
import { testProfile } from './testProfile.ts';

interface TestFolderSyncOptions {
  /** Of an earlier program, which goes on here. It stays afterwards. */
  home?: string | undefined;
  machineId?: string;
}

/** For tests: a folder that is synced to "copy" in the bucket "photos". */
export class TestFolderSync extends TestSession {
  readonly home: string;
  readonly #isHomeKept: boolean;
  /** The folder that is synced. */
  readonly folder: string;
  /** What was shown on the desktop. */
  readonly notices: string[] = [];
  /** What the user chooses in the next dialog; nothing cancels it. */
  chosen: string | undefined;
  readonly services: FolderSyncServices;
  readonly store: FolderSync['store'];
  readonly engine: FolderSync['engine'];
  readonly automatic: FolderSync['automatic'];
  /** What the window has for it. */
  readonly api = clientOf(this.registry, folderSyncRequests);

  /**
   * Takes what `TestSession` takes, with the options after it, so the types follow the base class
   * by themselves.
   */
  constructor(
    ...[keys, endpoint, { home, machineId = 'this-computer' } = {}]: [
      ...ConstructorParameters<typeof TestSession>,
      options?: TestFolderSyncOptions,
    ]
  ) {
    super(keys, endpoint);
    this.#isHomeKept = home !== undefined;
    // The temporary folder can lie behind a symbolic link, as on macOS. With the real path, names
    // compare equal to those that the system resolves.
    this.home = home ?? realpathSync(mkdtempSync(join(tmpdir(), 'corvane-sync-')));
    this.folder = join(this.home, 'folder');
    const userDataFolder = join(this.home, 'data');
    // `recursive` also lets this pass when a kept home already has both folders.
    for (const folder of [this.folder, userDataFolder]) mkdirSync(folder, { recursive: true });
    const shell = {
      ...storesIn(userDataFolder),
      userDataFolder,
      secureStorage: new TestKeyring(),
      dialogs: {
        // Reads `chosen` when the dialog opens, so a test can set it at any time before.
        showOpenDialog: async () =>
          this.chosen ? { canceled: false, paths: [this.chosen] } : { canceled: true },
        showSaveDialog: async () =>
          this.chosen ? { canceled: false, path: this.chosen } : { canceled: true },
      } as unknown as Shell['dialogs'],
      system: {} as never,
      notify: async ({ title, body }: { title: string; body: string }) =>
        void this.notices.push(`${title}. ${body}`),
    };
    // Copies the fields as they stand now, among them those of the session. The services, store
    // and engine are not set yet, and later assignments do not reach the copy.
    const base = {
      ...this,
      shell,
      getMainWindow: () => this.window as unknown as ShellWindow,
      transferJournal: new TransferJournal(shell),
      workbench: createWorkbench(shell, () => 'work'),
    };
    const transfers = testTransfers(base, keys);
    const getMachineId = async () => machineId;
    const account = new AccountService({ ...base, getMachineId });
    this.services = { ...base, transfers, account, getMachineId };
    const sync = registerFolderSync(this.registry, this.services);
    this.store = sync.store;
    this.engine = sync.engine;
    this.automatic = sync.automatic;
    // A kept home already has the profile, whose settings and last result must not be overwritten.
    if (!this.store.profiles.getProfile('photos')) this.store.profiles.saveProfile(testProfile(this.folder));
  }

  get profile(): FolderSyncProfile {
    return this.store.profiles.getProfile('photos')!;
  }

  /** What the window was told of the problems of pulls, each time that they changed. */
  get toldPullProblems(): string[][] {
    // `flatMap` takes away only the outer brackets, so each telling stays a list of its own: "x"
    // and then nothing gives [["x"], []].
    return this.events.flatMap(([channel, event]) =>
      channel === 'folderSync:pullProblems' ? [(event as PullProblems).problems] : [],
    );
  }

  /** Syncs once, and answers what the profile's card says then. */
  async sync(): Promise<Pick<FolderSyncProfile, 'lastSyncStatus' | 'lastSyncError'>> {
    await this.engine.syncProfile('photos', 'asked');
    const { lastSyncStatus, lastSyncError } = this.profile;
    // The profile is read from the store again after the run; one taken before it could still show
    // the earlier result.
    return { lastSyncStatus, lastSyncError };
  }

  write(files: Record<string, string | Buffer>): void {
    // Names may contain folders, as in "x/y", which are made as needed. Files that are not named
    // stay as they are.
    for (const [name, content] of Object.entries(files)) {
      const path = join(this.folder, name);
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(path, content);
    }
  }

  /** What is in the folder that the user may see. */
  read(): Record<string, string> {
    const paths = readdirSync(this.folder, { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile() && entry.name !== '.mirelo-sync')
      .map((entry) => join(entry.parentPath, entry.name));
    // Sorted by path, with the folder and the separator after it cut off: "/home/folder/x/y"
    // becomes "x/y" when "/home/folder" is synced.
    return Object.fromEntries(
      paths.sort().map((path) => [path.slice(this.folder.length + 1), readFileSync(path, 'utf8')]),
    );
  }

  /**
   * Automatic syncs are stopped before the store closes, and the store closes before its files are
   * removed. Disposing is synchronous, so the promises are not awaited; the retries help where a
   * file is still held for a moment.
   */
  override [Symbol.dispose](): void {
    void this.automatic.disarmAll('pause');
    super[Symbol.dispose]();
    this.store.close();
    void endThreads();
    if (!this.#isHomeKept) rmSync(this.home, { recursive: true, maxRetries: 3 });
  }
}
