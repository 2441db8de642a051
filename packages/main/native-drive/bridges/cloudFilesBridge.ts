import { existsSync } from 'node:fs';
import { mkdir, readdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { DriveConfig } from '@corvane/bridge/native-drive/drive.ts';
import type { Shell } from '@corvane/shell';
import { isRecord } from '../../requests/isRecord.ts';
import type { DriveRpcServer } from '../rpc/driveRpcServer.ts';
import { driveScopedToken } from '../rpc/tokens.ts';
import type { DriveBridge, Removal } from './driveBridge.ts';
import { DriveHelper, type HelperCommand } from './driveHelper.ts';
import { runHelper } from './runHelper.ts';

export interface CloudFilesOptions {
  helperPath: string;
  /** Why this system cannot show such drives. */
  findSystemFault(): string | undefined;
  server: DriveRpcServer;
  launchToken: string;
  system: Pick<Shell['system'], 'openPath'>;
  /** Where the folders of the drives are. */
  drivesRoot?: string;
  restartDelays?: readonly number[];
}

/** All that a helper gets of this program's environment. */
const passedOn = ['SystemRoot', 'WINDIR', 'TEMP', 'TMP', 'USERPROFILE', 'LOCALAPPDATA', 'PATH'];
const mostUnsynced = 200;

/** Explorer's drives: a program for each shows it as a folder, and asks this one for all that is in it. */
export class CloudFilesBridge implements DriveBridge {
  readonly label = 'Explorer';
  readonly #options: CloudFilesOptions;
  readonly #root: string;
  readonly #helpers = new Map<string, DriveHelper>();

  constructor(options: CloudFilesOptions) {
    this.#options = options;
    this.#root = options.drivesRoot ?? join(homedir(), 'Corvane');
  }

  findObstacle(): string | undefined {
    const { findSystemFault, helperPath } = this.#options;
    return (
      findSystemFault() ??
      (existsSync(helperPath)
        ? undefined
        : "This build of Corvane doesn't include the Explorer drive helper.")
    );
  }

  async start(): Promise<void> {}

  async addDrive(config: DriveConfig): Promise<string> {
    await mkdir(this.#root, { recursive: true });
    const location = join(this.#root, driveFolderName(config.displayName, await readdir(this.#root)));
    await mkdir(location);
    this.#launch({ ...config, location });
    return location;
  }

  async resumeDrive(config: DriveConfig): Promise<string> {
    const { location } = config;
    if (!location) throw new Error('This drive has no folder; remove it and add it again.');
    // What was a drive's folder may still be connected to a helper that was killed.
    await mkdir(location, { recursive: true }).catch(() => {});
    this.#launch(config);
    return location;
  }

  async removeDrive(config: DriveConfig, { force }: { force: boolean }): Promise<Removal> {
    await this.#stop(config.id);
    const { id, location } = config;
    if (!location) return {};
    const args = ['unregister', '--drive-id', id, '--root', location, ...(force ? ['--force'] : [])];
    const { stdout, stderr, code } = await runHelper(this.#command(id, args));
    const { unsynced, unregistered, error } = lastRecord(stdout);
    if (code === 0 && unregistered === true) return {};
    // The drive goes on until the user decides, or tries again.
    this.#launch(config);
    if (Array.isArray(unsynced) && unsynced.length > 0 && !force)
      return { unsynced: unsynced.slice(0, mostUnsynced).map(String) };
    const reason = typeof error === 'string' && error ? error : stderr.trim().slice(0, 300);
    throw new Error(reason || `The Explorer drive helper exited with code ${code}.`);
  }

  /** The helpers hear of changes themselves. */
  signal(): void {}

  async reveal({ location }: DriveConfig): Promise<void> {
    if (!location) throw new Error('This drive has no folder.');
    await this.#options.system.openPath(location);
  }

  isConnected(driveId: string): boolean {
    return this.#helpers.get(driveId)?.isConnected ?? false;
  }

  /** A helper learns the drive's mode when it starts. */
  async applyConfig(config: DriveConfig): Promise<void> {
    await this.#stop(config.id);
    if (config.location) this.#launch(config);
  }

  noteHello(driveId: string): void {
    this.#helpers.get(driveId)?.noteHello();
  }

  async stop(): Promise<void> {
    await Promise.all([...this.#helpers.keys()].map((driveId) => this.#stop(driveId)));
  }

  #launch({ id, location, displayName, readOnly }: DriveConfig): void {
    if (this.#helpers.has(id)) return;
    const args = ['serve', '--drive-id', id, '--root', location!, '--name', displayName];
    args.push('--icon', `${process.execPath},0`, ...(readOnly ? ['--read-only'] : []));
    const { server, restartDelays } = this.#options;
    const helper = new DriveHelper(server, () => this.#command(id, args), restartDelays);
    this.#helpers.set(id, helper);
    helper.start();
  }

  async #stop(driveId: string): Promise<void> {
    const helper = this.#helpers.get(driveId);
    this.#helpers.delete(driveId);
    await helper?.stop();
  }

  /** The token goes where no list of processes shows it. */
  #command(driveId: string, args: string[]): HelperCommand {
    const { helperPath: program, launchToken } = this.#options;
    const env: NodeJS.ProcessEnv = { CORVANE_DRIVE_TOKEN: driveScopedToken(launchToken, driveId) };
    for (const name of passedOn) if (process.env[name]) env[name] = process.env[name];
    return { program, args, env };
  }
}

/** What the helper says of how it has ended, in its last line. */
function lastRecord(output: string): Record<string, unknown> {
  try {
    const record: unknown = JSON.parse(output.trim().split('\n').at(-1)!);
    return isRecord(record) ? record : {};
  } catch {
    return {};
  }
}

/** A name for a drive's folder that Windows allows and no other one has. */
export function driveFolderName(displayName: string, taken: readonly string[]): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: names may hold them.
  const allowed = displayName.replace(/[<>:"/\\|?*\0-\x1f]/g, '-').replace(/[. ]+$/, '');
  const name = allowed.trim() || 'Corvane drive';
  const isTaken = (other: string) => taken.some((each) => each.toLowerCase() === other.toLowerCase());
  let free = name;
  for (let count = 2; isTaken(free); count++) free = `${name} (${count})`;
  return free;
}
