import { copyFileSync, mkdirSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isThere, run } from './exfatDrive.ts';

/** Whether this computer lets the tests make such drives: that takes an administrator. */
export const canMakeExt4Drives = process.getuid?.() === 0 && isThere('mkfs.ext4') && isThere('losetup');

/** A drive of a few megabytes whose power can be cut. */
export class Ext4Drive implements Disposable {
  readonly path: string;
  #image: string;

  constructor(temporary: string, megabytes = 64) {
    this.path = join(temporary, 'drive');
    this.#image = join(temporary, 'drive.img');
    writeFileSync(this.#image, '');
    truncateSync(this.#image, megabytes * 1024 ** 2);
    run('mkfs.ext4', '-q', '-m', '0', this.#image);
    mkdirSync(this.path);
    this.#mount();
  }

  /** Leaves on the drive only what has reached it. Whatever has files open there goes on with the former one. */
  cutPower(): void {
    const former = this.#image;
    this.#image = `${former}.cut`;
    copyFileSync(former, this.#image);
    this.#unmount();
    this.#mount();
  }

  [Symbol.dispose](): void {
    this.#unmount();
  }

  #mount(): void {
    // Otherwise the system brings everything to the drive every five seconds.
    run('mount', '-o', 'loop,commit=600', this.#image, this.path);
  }

  #unmount(): void {
    run('umount', '--lazy', this.path);
  }
}
