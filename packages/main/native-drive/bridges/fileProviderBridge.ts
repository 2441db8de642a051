/*
 * Registers drives as File Provider domains through a native module, and serves the extension over
 * a Unix socket in the shared group container. The module and the container path are looked up on
 * first use and then kept; most methods go through them. start() puts the launch token and the
 * socket into the container, while adding or resuming a drive prepares its staging folder and
 * registers its domain. Whether a drive counts as connected rests only on the time of its last
 * hello, not on the socket.
 */
import { lstat, mkdir, rm } from 'node:fs/promises';
import type { Server } from 'node:net';
import { release } from 'node:os';
import { join } from 'node:path';
import type { DriveConfig } from '@corvane/bridge/native-drive/drive.ts';
import type { Shell } from '@corvane/shell';
import { messageOf } from '../../errors/messageOf.ts';
import { type DriveRpcServer, listenUnixSocket } from '../rpc/driveRpcServer.ts';
import { writeTokenFile } from '../rpc/tokens.ts';
import type { DriveBridge, Removal } from './driveBridge.ts';
import { explainFileProviderError, type FileProviderModule, translocated } from './fileProviderModule.ts';

export interface FileProviderOptions {
  loadModule(): FileProviderModule | undefined;
  server: DriveRpcServer;
  launchToken: string;
  system: Pick<Shell['system'], 'openPath' | 'openExternal'>;
  platform?: string;
  /** Of the system's kernel. */
  release?: string;
  execPath?: string;
}

const noModule = "This build of Corvane doesn't include the Finder drive extension.";
/** macOS 13. */
const oldestKernel = 22;
/** In milliseconds. */
const lately = 10 * 60 * 1000;
const approvalSettings = 'x-apple.systempreferences:com.apple.LoginItems-Settings.extension?ExtensionItems';

/** Finder's drives. Its extension reaches the program through a socket in a folder that only the two can read. */
export class FileProviderBridge implements DriveBridge {
  readonly label = 'Finder';
  readonly #options: FileProviderOptions;
  /**
   * The wrapper object tells "not tried yet" from "tried and failed": a module that didn't load is
   * remembered as undefined and not loaded again.
   */
  #loaded: { module: FileProviderModule | undefined } | undefined;
  #container = '';
  #listener: Server | undefined;
  /** In milliseconds, by the drives' ids. */
  readonly #hellos = new Map<string, number>();

  constructor(options: FileProviderOptions) {
    this.#options = options;
  }

  findObstacle(): string | undefined {
    const { platform = process.platform, execPath = process.execPath } = this.#options;
    if (platform !== 'darwin') return 'Finder drives need macOS.';
    // Written as a negation so that a release that can't be parsed, which gives NaN, is refused
    // too. "22.6.0" gives 22 and passes; "21.6.0" does not.
    if (!(Number.parseInt(this.#options.release ?? release(), 10) >= oldestKernel))
      return 'Finder drives need macOS 13 Ventura or later. Use Virtual drive instead.';
    if (!this.#module) return noModule;
    if (!this.#module.appGroup()) return "This build of Corvane isn't signed for Finder drives.";
    // The order of the checks matters: the container can be asked for only with an app group, and
    // the group only with a module, so the first message names the real obstacle.
    if (!this.#findContainer())
      return "macOS didn't give Corvane its shared container. Reinstall Corvane from the official download.";
    return execPath.includes('/AppTranslocation/') ? translocated : undefined;
  }

  async start(): Promise<void> {
    if (this.#listener) return;
    const container = this.#requireContainer();
    // The token is in place before the socket listens, so an extension that manages to connect can
    // already read it.
    writeTokenFile(join(container, 't'), this.#options.launchToken);
    this.#listener = await listenUnixSocket(join(container, 's'), this.#options.server);
  }

  async addDrive({ id, displayName }: DriveConfig): Promise<string | undefined> {
    const module = this.#requireModule();
    // Staging comes first: if it can't be prepared, no domain has been registered yet that would
    // need removing.
    await this.#prepareStaging(id);
    await addDomain(module, id, displayName);
    return await folderOf(module, id);
  }

  async resumeDrive({ id, displayName }: DriveConfig): Promise<string | undefined> {
    const module = this.#requireModule();
    // A list that can't be read counts as empty, so the domain is then added again instead of
    // being taken for present.
    const domains = await module.listDomains().catch(() => []);
    if (!domains.some((domain) => domain.id === id)) await addDomain(module, id, displayName);
    await this.#prepareStaging(id);
    this.signal(id);
    return await folderOf(module, id);
  }

  async removeDrive({ id }: DriveConfig, { force }: { force: boolean }): Promise<Removal> {
    // The module's flag means "preserve", the opposite of `force`. If this call fails, the staging
    // folder and the last hello stay as they were.
    const preservedAt = await this.#requireModule().removeDomain(id, !force);
    await rm(this.stagingDir(id), { recursive: true, force: true }).catch(() => {});
    this.#hellos.delete(id);
    return preservedAt ? { preservedAt } : {};
  }

  signal(driveId: string): void {
    // Nobody waits for the signal, so its failure is caught here and logged; otherwise it would be
    // an unhandled rejection.
    this.#module
      ?.signal(driveId)
      .catch((error) => console.warn('[nativeDrive] signal failed', messageOf(error)));
  }

  async reveal({ id }: DriveConfig): Promise<void> {
    const folder = await this.#requireModule().userVisibleURL(id);
    if (!folder) throw new Error("Finder hasn't set up this drive yet. Try again in a moment.");
    await this.#options.system.openPath(folder);
  }

  isConnected(driveId: string): boolean {
    // A drive never heard from yields an infinite age and so is not connected. A hello nine
    // minutes old still counts; one of exactly ten minutes does not.
    return Date.now() - (this.#hellos.get(driveId) ?? Number.NEGATIVE_INFINITY) < lately;
  }

  /** Finder asks for the capabilities of an item only once: all are read again. */
  async applyConfig({ id }: DriveConfig): Promise<void> {
    try {
      await this.#module?.reimport?.(id);
    } catch (error) {
      console.warn('[nativeDrive] reimport failed; signalling instead', messageOf(error));
      // The caller learns of the failure, yet the signal in `finally` is sent either way. A module
      // without `reimport` just gets the signal.
      throw error;
    } finally {
      this.signal(id);
    }
  }

  refreshItemCapabilities(config: DriveConfig): Promise<void> {
    return this.applyConfig(config);
  }

  noteHello(driveId: string): void {
    this.#hellos.set(driveId, Date.now());
  }

  async stop(): Promise<void> {
    const listener = this.#listener;
    // Cleared before the first wait, so a second stop() returns early and a later start() can
    // listen again.
    this.#listener = undefined;
    if (!listener) return;
    listener.close();
    await rm(join(this.#container, 's'), { force: true }).catch(() => {});
  }

  async findWaiting(): Promise<ReadonlySet<string>> {
    const domains = (await this.#module?.listDomains().catch(() => [])) ?? [];
    // flatMap drops the empty arrays of enabled domains and keeps the ids as whole strings.
    // Without a module, or when listing fails, no drive is reported as waiting.
    return new Set(domains.flatMap(({ id, userEnabled }) => (userEnabled ? [] : id)));
  }

  async openApprovalSettings(): Promise<void> {
    await this.#options.system.openExternal(approvalSettings);
  }

  /** Where the extension finds downloads, and leaves what is to be uploaded. */
  stagingDir(driveId: string): string {
    return join(this.#requireContainer(), 'Staging', driveId);
  }

  get #module(): FileProviderModule | undefined {
    this.#loaded ??= { module: this.#options.loadModule() };
    return this.#loaded.module;
  }

  #requireModule(): FileProviderModule {
    if (!this.#module) throw new Error(noModule);
    return this.#module;
  }

  #findContainer(): string {
    const group = this.#module?.appGroup();
    // Only a path that was found is kept. While it is empty, each call asks the module again.
    if (!this.#container && group) this.#container = this.#module?.groupContainerPath(group) ?? '';
    return this.#container;
  }

  #requireContainer(): string {
    const container = this.#findContainer();
    if (!container) throw new Error('The File Provider group container is unavailable.');
    return container;
  }

  /** What stands in the folders' places goes: the extension could have put a link there. */
  async #prepareStaging(driveId: string): Promise<void> {
    const folder = this.stagingDir(driveId);
    // The parent is checked first, since a link there would redirect the check of the folder
    // inside it. lstat looks at the link itself, and rm without `recursive` removes the link, not
    // its target.
    for (const path of [join(folder, '..'), folder]) {
      const found = await lstat(path).catch(() => undefined);
      if (found && !found.isDirectory()) await rm(path);
    }
    await mkdir(folder, { recursive: true, mode: 0o700 });
  }
}

async function addDomain(module: FileProviderModule, id: string, displayName: string): Promise<void> {
  await module.addDomain(id, displayName).catch((error) => {
    throw explainFileProviderError(error);
  });
}

async function folderOf(module: FileProviderModule, id: string): Promise<string | undefined> {
  // An empty path and a failed query both become undefined, so a drive whose folder isn't known
  // yet can still be added or resumed.
  return (await module.userVisibleURL(id).catch(() => '')) || undefined;
}
