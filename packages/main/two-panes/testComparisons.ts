/*
 * Sets up a signed-in test session with the handlers for comparing places and choosing folders, a
 * client that calls them, and a temporary folder to compare. The fields are set in order once the
 * base constructor returns; the constructor then creates the folder and registers the handlers
 * before it builds the client. Tests steer the dialog through `chosen`, read `opened`, and dispose
 * the instance to delete the folder.
 */
import { mkdirSync, mkdtempSync, realpathSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import type { Client } from '@corvane/bridge/declare.ts';
import { comparePrefixesRequests } from '@corvane/bridge/two-panes/comparePrefixes.ts';
import { localFolderRequests } from '@corvane/bridge/two-panes/localFolders.ts';
import { localSyncRequests } from '@corvane/bridge/two-panes/localSync.ts';
import type { ShellWindow } from '@corvane/shell';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import { storesIn } from '../testing/testStores.ts';
import { registerComparisons } from './comparison/registerComparisons.ts';
import { ChosenFolders } from './local-folders/chosenFolders.ts';
import { registerLocalFolders } from './local-folders/registerLocalFolders.ts';
import { LockedPlans, type LockedSyncPlan } from './lockedSyncPlans.ts';

const requests = { ...comparePrefixesRequests, ...localFolderRequests, ...localSyncRequests };

/** For tests: what the window has to compare places and to look into folders. */
export class TestComparisons extends TestSession {
  readonly api: Client<typeof requests>;
  readonly plans = new LockedPlans<LockedSyncPlan>();
  /**
   * Resolved because the system's temporary folder may be a symbolic link, as on macOS, and a path
   * through the link would not equal the resolved one.
   */
  readonly #home = realpathSync(mkdtempSync(join(tmpdir(), 'corvane-compare-')));
  /** The local folder that is compared. */
  readonly folder = join(this.#home, 'photos');
  /** What the user chooses in the folder dialog; nothing cancels it. */
  chosen: string | undefined;
  /** What the system's file manager has opened. */
  readonly opened: string[] = [];
  readonly shell = {
    system: { openPath: async (path: string) => void this.opened.push(path) },
    ...storesIn(this.#home),
    userDataFolder: this.#home,
    dialogs: {
      // Reads `chosen` when called, so a test may set it after construction; without one the
      // dialog counts as cancelled.
      showOpenDialog: async () =>
        this.chosen ? { canceled: false as const, paths: [this.chosen] } : { canceled: true as const },
    },
  };

  constructor(...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    mkdirSync(this.folder);
    const folders = new ChosenFolders(this.shell);
    const getMainWindow = () => this.window as unknown as ShellWindow;
    registerLocalFolders(this.registry, { shell: this.shell, folders, getMainWindow });
    // The spread copies own fields such as `shell` and `plans`, which are set by now, but nothing
    // from the prototype.
    registerComparisons(this.registry, { ...this, folders });
    this.api = clientOf(this.registry, requests);
  }

  /** Writes a file of the folder, last changed at that time. */
  write(name: string, content: string | Buffer, modifiedAt = new Date()): string {
    const path = join(this.folder, name);
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, content);
    // Has to follow the write, which sets the modification time to now.
    utimesSync(path, modifiedAt, modifiedAt);
    return path;
  }

  override [Symbol.dispose](): void {
    // The session ends before its folder goes. Without `force`, `rmSync` throws when the folder is
    // already gone, so dispose once.
    super[Symbol.dispose]();
    rmSync(this.#home, { recursive: true });
  }
}
