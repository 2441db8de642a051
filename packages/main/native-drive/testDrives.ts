/*
 * Sets up a drive engine with its services, workbench and transfers in a temporary home folder,
 * for tests to work with. The constructor builds these parts in the order in which they need each
 * other and then opens one drive with the id "drive", which the helper methods use. Content to be
 * written goes through a staged file, and disposing of the object closes the engine and deletes
 * the home folder.
 */
import { mkdirSync, mkdtempSync, readFileSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { DriveConfig } from '@corvane/bridge/native-drive/drive.ts';
import type { ShellWindow } from '@corvane/shell';
import { TestSession } from '../testing/testSession.ts';
import { storesIn, TestKeyring } from '../testing/testStores.ts';
import { endThreads } from '../testing/testThreads.ts';
import { giveKeys, testTransfers } from '../testing/testTransfers.ts';
import { TransferJournal } from '../transfers/index.ts';
import { createWorkbench } from '../workbench/index.ts';
import { NativeDriveEngine } from './engine/driveEngine.ts';
import type { DriveServices } from './engine/driveServices.ts';

type Keys = ConstructorParameters<typeof TestSession>[0];

/** For tests: a program that serves a drive with the bucket "photos", whose changes are allowed. */
export class TestDrives extends TestSession {
  /**
   * The system's temporary folder can lie behind a symbolic link, as on macOS. The real path keeps
   * home equal to paths that are resolved elsewhere.
   */
  readonly home = realpathSync(mkdtempSync(join(tmpdir(), 'corvane-native-drives-')));
  readonly workbench;
  readonly engine;
  readonly services: DriveServices;
  readonly config: DriveConfig;
  #count = 0;

  constructor(keys: Keys, endpoint?: string, services: Partial<DriveServices> = {}) {
    super(keys, endpoint);
    const shell = {
      ...storesIn(this.home),
      userDataFolder: this.home,
      secureStorage: new TestKeyring(),
      dialogs: {} as never,
      system: {} as never,
    };
    this.workbench = createWorkbench(shell, () => 'work');
    const transferJournal = new TransferJournal(shell);
    // The spread copies the fields that are set by now, such as home and workbench, but neither
    // methods nor the private count. The engine does not exist yet at this point.
    const parts = {
      ...this,
      shell,
      transferJournal,
      getMainWindow: () => this.window as unknown as ShellWindow,
    };
    const folder = (name: string) => (driveId: string) =>
      join(this.home, 'Corvane', 'native-drive', driveId, name);
    // What a test passes in comes last and replaces a whole service: its own folders must bring
    // staging, uploadRoots and state together.
    this.services = {
      ...{ clients: this.clients, identity: this.identity, work: this.work, workbench: this.workbench },
      transfers: testTransfers(parts, keys),
      platform: 'linux',
      folders: {
        staging: folder('staging'),
        // The one upload root is the staging folder, so stage has to write its files there.
        uploadRoots: (driveId) => [folder('staging')(driveId)],
        state: folder('state'),
      },
      ...services,
    };
    this.engine = new NativeDriveEngine(this.services);
    this.config = {
      ...{ id: 'drive', displayName: 'Photos', bucket: 'photos', prefix: '', region: 'us-east-1' },
      ...{ readOnly: false, identity: keys.accessKeyId, profile: 'work', endpoint: endpoint ?? null },
      ...{ createdAt: new Date().toISOString(), itemCapabilities: 2, location: null },
    };
    this.engine.openDrive(this.config);
  }

  /** Puts a file where the drive may upload it from. */
  stage(content: string | Buffer, name = `upload-${++this.#count}`): string {
    // Without a name each call gets a new one, upload-1, then upload-2. A name used twice
    // overwrites the earlier file.
    const folder = this.services.folders.staging('drive');
    mkdirSync(folder, { recursive: true });
    const path = join(folder, name);
    writeFileSync(path, content);
    return path;
  }

  /** Opens a file, and answers what is in it. */
  async read(id: string): Promise<string> {
    const { path } = await this.engine.fetch('drive', { id });
    const content = readFileSync(path, 'utf8');
    // The fetched file is discarded after its content was read, so that reads leave no copies
    // behind.
    await this.engine.discardStaged('drive', path);
    return content;
  }

  async save(id: string, content: string | Buffer, baseEtag?: string | null) {
    return await this.engine.write('drive', { id, sourcePath: this.stage(content), baseEtag });
  }

  async create(name: string, content: string | Buffer, parentId = 'root') {
    return await this.engine.create('drive', {
      parentId,
      name,
      kind: 'file',
      sourcePath: this.stage(content),
    });
  }

  /** The names of all items of a folder, page by page. */
  async names(containerId = 'root'): Promise<string[]> {
    const names: string[] = [];
    let cursor: string | undefined;
    // The first page is asked for without a cursor. A page that brings none is the last, and an
    // empty folder gives an empty list.
    do {
      const page = await this.engine.list('drive', containerId, cursor);
      names.push(...page.items.map(({ name }) => name));
      cursor = page.cursor;
    } while (cursor);
    return names;
  }

  override signIn(keys: Keys, endpoint?: string): void {
    super.signIn(keys, endpoint);
    giveKeys(this, keys);
  }

  /**
   * The engine closes before the session it works with. This method cannot wait for the threads to
   * end, so deleting the folder is tried again up to three times if it is still in use.
   */
  override [Symbol.dispose](): void {
    this.engine.closeNow();
    super[Symbol.dispose]();
    void endThreads();
    rmSync(this.home, { recursive: true, maxRetries: 3 });
  }
}
