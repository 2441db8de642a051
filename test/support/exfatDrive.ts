import { execFileSync } from 'node:child_process';
import { mkdirSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Whether this computer lets the tests make drives: that takes an administrator and the tools for exFAT. */
export const canMakeDrives = process.getuid?.() === 0 && isThere('mkfs.exfat') && isThere('mount.exfat-fuse');

/** A drive that can be pulled out, and takes names that differ in case only for the same. */
export class ExfatDrive implements Disposable {
  /** Where it is to be seen. Without the drive this is an empty folder. */
  readonly path: string;
  readonly #device: string;

  constructor(temporary: string, path = join(temporary, 'drive')) {
    const image = join(temporary, 'drive.img');
    writeFileSync(image, '');
    truncateSync(image, 32 * 1024 ** 2);
    run('mkfs.exfat', image);
    this.#device = run('losetup', '--find', '--show', image);
    this.path = path;
    mkdirSync(path);
    this.plugIn();
  }

  plugIn(): void {
    run('mount.exfat-fuse', this.#device, this.path);
  }

  pullOut(): void {
    run('umount', '--lazy', this.path);
  }

  [Symbol.dispose](): void {
    try {
      this.pullOut();
    } catch {
      // The drive was pulled out before.
    }
    run('losetup', '--detach', this.#device);
  }
}

export function run(program: string, ...args: string[]): string {
  return execFileSync(program, args, { encoding: 'utf8', stdio: ['ignore', 'pipe', 'pipe'] }).trim();
}

export function isThere(program: string): boolean {
  try {
    run('which', program);
    return true;
  } catch {
    return false;
  }
}
