import { appendFileSync, copyFileSync, mkdirSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isThere, run } from './exfatDrive.ts';

/** Whether this computer lets the tests make such drives: that takes an administrator. */
export const canMakeExt4Drives = process.getuid?.() === 0 && isThere('mkfs.ext4') && isThere('losetup');

/** A drive of a few megabytes whose power can be cut. */
export class Ext4Drive implements Disposable {
  readonly path: string;
  #image: string;
  #snapshots = 0;

  constructor(temporary: string, megabytes = 64) {
    this.path = join(temporary, 'drive');
    this.#image = join(temporary, 'drive.img');
    writeFileSync(this.#image, '');
    truncateSync(this.#image, megabytes * 1024 ** 2);
    run('mkfs.ext4', '-q', '-m', '0', this.#image);
    mkdirSync(this.path);
    this.#mount();
  }

  /** Leaves no room for another byte. Answers how to make room again. */
  fill(): () => void {
    const film = join(this.path, 'film');
    // The system keeps some room back until it has written what it was given.
    for (const size of [2 ** 20, 4096, 1, 4096, 1]) {
      try {
        for (;;) appendFileSync(film, Buffer.alloc(size));
      } catch (error) {
        if ((error as NodeJS.ErrnoException).code !== 'ENOSPC') throw error;
      }
      run('sync', '--file-system', this.path);
    }
    return () => rmSync(film);
  }

  /** Leaves on the drive only what has reached it. Whatever has files open there goes on with the former one. */
  cutPower(): void {
    const former = this.#image;
    this.#image = `${former}.cut`;
    copyFileSync(former, this.#image);
    this.#unmount();
    this.#mount();
  }

  /** Keeps what is on the drive now. Answers how to set it back to that. */
  takeSnapshot(): () => void {
    const snapshot = `${this.#image}.${++this.#snapshots}`;
    run('sync', '--file-system', this.path);
    copyFileSync(this.#image, snapshot);
    return () => {
      this.#unmount();
      this.#image = `${snapshot}.back`;
      copyFileSync(snapshot, this.#image);
      this.#mount();
    };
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
