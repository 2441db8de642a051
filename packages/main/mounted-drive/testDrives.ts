import { mkdirSync, mkdtempSync, readdirSync, readFileSync, realpathSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { DriveEvent, StartDriveRequest, StartedDrive } from '@corvane/bridge/mounted-drive/drives.ts';
import { mountedDriveRequests } from '@corvane/bridge/mounted-drive/requests.ts';
import type { ShellWindow } from '@corvane/shell';
import { expect } from 'vitest';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import { storesIn, TestKeyring } from '../testing/testStores.ts';
import { giveKeys, testTransfers } from '../testing/testTransfers.ts';
import { TransferJournal } from '../transfers/index.ts';
import { createWorkbench } from '../workbench/index.ts';
import { scanRcloneFolder } from './cache/scanCache.ts';
import { registerMountedDrive } from './registerMountedDrive.ts';

type Keys = ConstructorParameters<typeof TestSession>[0];

/** For tests: a program that mounts folders of the bucket "photos". */
export class TestDrives extends TestSession {
  /** The user-data folder, with a folder `drive` to mount at. */
  readonly home: string;
  readonly folder: string;
  /** The folders that were shown to the user. */
  readonly opened: string[] = [];
  readonly workbench;
  readonly api = clientOf(this.registry, mountedDriveRequests);

  /** `home` is that of an earlier program, which goes on here. */
  constructor(
    keys: Keys,
    endpoint: string,
    home = realpathSync(mkdtempSync(join(tmpdir(), 'corvane-drives-'))),
  ) {
    super(keys, endpoint);
    this.home = home;
    this.folder = this.makeFolder('drive');
    const shell = {
      ...storesIn(home),
      userDataFolder: home,
      secureStorage: new TestKeyring(),
      dialogs: {} as never,
      requests: this.registry,
      system: { openPath: async (path: string) => void this.opened.push(path) } as never,
    };
    this.workbench = createWorkbench(shell, () => 'work');
    const transferJournal = new TransferJournal(shell);
    const services = {
      ...this,
      shell,
      transferJournal,
      getMainWindow: () => this.window as unknown as ShellWindow,
    };
    const transfers = testTransfers(services, keys);
    registerMountedDrive({ ...services, transfers, rclone: { packaged: false, resourcesFolder: '' } });
  }

  makeFolder(name: string): string {
    const folder = join(this.home, name);
    mkdirSync(folder, { recursive: true });
    return folder;
  }

  /** Mounts a folder for changes, unless told otherwise. */
  async mount(request: Partial<StartDriveRequest> = {}): Promise<StartedDrive> {
    const reply = await this.api.virtualDriveStart({
      ...{ bucket: 'photos', prefix: 'a/', mountPath: this.folder, readOnly: false, confirm: true },
      ...request,
    });
    if (!reply.success) throw new Error(reply.error);
    return reply.mount;
  }

  unmount(options: { force?: boolean; waitForUploadsMs?: number } = {}) {
    return this.api.virtualDriveStop({ mountPath: this.folder, confirm: true, ...options });
  }

  /** What the window was told of drives. */
  get told(): string[] {
    return this.events
      .filter(([channel]) => channel === 'virtualDrive:event')
      .map(([, event]) => (event as DriveEvent).message);
  }

  override signIn(keys: Keys, endpoint?: string): void {
    super.signIn(keys, endpoint);
    giveKeys(this, keys);
  }

  /** The rclone of the first drive. */
  get pid(): number {
    const [entry] = JSON.parse(readFileSync(join(this.home, 'virtual-drive-mounts.json'), 'utf8'));
    return entry.pid;
  }

  /** Settles when rclone knows that so many files are whole: it notes that a moment after they were saved. */
  async untilNoted(count: number): Promise<void> {
    const root = join(this.home, 'virtual-drive-cache');
    const whole = () =>
      readdirSync(root)
        .flatMap((name) => scanRcloneFolder(join(root, name)).pending)
        .filter(({ problem }) => !problem);
    await expect.poll(whole).toHaveLength(count);
  }

  async end(): Promise<void> {
    await this.work.stop();
    this[Symbol.dispose]();
    rmSync(this.home, { recursive: true, force: true, maxRetries: 3 });
  }
}
