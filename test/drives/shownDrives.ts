import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { CloudFilesBridge } from '../../packages/main/native-drive/bridges/cloudFilesBridge.ts';
import type { DriveBridge } from '../../packages/main/native-drive/bridges/driveBridge.ts';
import { FileProviderBridge } from '../../packages/main/native-drive/bridges/fileProviderBridge.ts';
import { NativeDriveManager } from '../../packages/main/native-drive/manager/driveManager.ts';
import { SavedDrives } from '../../packages/main/native-drive/manager/savedDrives.ts';
import { DriveRpcServer } from '../../packages/main/native-drive/rpc/driveRpcServer.ts';
import { newDriveToken } from '../../packages/main/native-drive/rpc/tokens.ts';
import { TestDrives } from '../../packages/main/native-drive/testDrives.ts';
import { storesIn } from '../../packages/main/testing/testStores.ts';
import { finderModule } from './finderModule.ts';

export const helperPath = join(import.meta.dirname, 'explorerHelper.sh');
const run = promisify(execFile);

type Keys = ConstructorParameters<typeof TestDrives>[0];
type MakeBridge = (
  options: { server: DriveRpcServer; launchToken: string; system: { openPath(): Promise<void> } },
  home: string,
) => DriveBridge & Partial<Pick<FileProviderBridge, 'stagingDir'>>;

const explorer: MakeBridge = (options, home) =>
  new CloudFilesBridge({
    ...{ ...options, helperPath, findSystemFault: () => undefined },
    ...{ drivesRoot: join(home, 'drives'), restartDelays: [100] },
  });

/** A program whose drives are shown as folders, by the stand-in for Explorer's helper. */
export class ShownDrives extends TestDrives {
  readonly manager: NativeDriveManager;
  readonly #bridge: ReturnType<MakeBridge>;

  constructor(keys: Keys, endpoint?: string, makeBridge = explorer) {
    super(keys, endpoint);
    // There the helper exchanges files with the program.
    process.env.LOCALAPPDATA = this.home;
    const launchToken = newDriveToken();
    const server = new DriveRpcServer({
      engine: this.engine,
      getLaunchToken: () => launchToken,
      onHello: (driveId) => this.#bridge.noteHello(driveId),
    });
    const system = { openPath: async () => {} };
    this.#bridge = makeBridge({ server, launchToken, system }, this.home);
    const { stagingDir } = this.#bridge;
    if (stagingDir) {
      this.services.folders.staging = (driveId) => stagingDir.call(this.#bridge, driveId);
      this.services.folders.uploadRoots = (driveId) => [stagingDir.call(this.#bridge, driveId)];
    }
    this.manager = new NativeDriveManager({
      ...this.services,
      clients: this.clients,
      engine: this.engine,
      bridge: this.#bridge,
      saved: new SavedDrives(storesIn(this.home)),
      refreshInterval: 500,
    });
  }

  /** Adds the bucket "photos" as a drive in which everything can be changed, and answers its folder. */
  async show(more: object = {}): Promise<{ id: string; folder: string }> {
    await this.manager.start();
    const { id, location } = await this.manager.add({ bucket: 'photos', readOnly: false, ...more });
    await this.untilShown(id);
    return { id, folder: location! };
  }

  async untilShown(driveId: string): Promise<void> {
    await untilMounted(this.manager.location(driveId)!);
  }

  /** Ends as the program does: all drives come back at the next start. */
  async [Symbol.asyncDispose](): Promise<void> {
    await this.manager.shutdown();
    this[Symbol.dispose]();
  }
}

/** The same with the stand-in for Finder's extension. */
export class FinderDrives extends ShownDrives {
  constructor(keys: Keys) {
    super(keys, undefined, (options, home) => {
      const system = { ...options.system, openExternal: async () => {} };
      const module = finderModule(home);
      return new FileProviderBridge({
        ...{ ...options, system, loadModule: () => module },
        ...{ platform: 'darwin', release: '22.1.0' },
      });
    });
  }
}

/** Ends when a helper shows something there. */
export async function untilMounted(folder: string): Promise<void> {
  for (;;) {
    const mount = run('findmnt', ['--noheadings', '--output', 'SOURCE', folder]);
    const { stdout } = await mount.catch(() => ({ stdout: '' }));
    if (stdout.trim() === 'corvane') return;
  }
}

/** Runs a shell script in a folder of a drive, as its user does. Fails with what it has said. */
export async function inFolder(folder: string, script: string): Promise<string> {
  const { stdout } = await run('sh', ['-ec', script], { cwd: folder, timeout: 100_000 }).catch((error) => {
    throw new Error(error.stderr || error.message);
  });
  return stdout;
}
