import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '@corvane/shell/storage/replaceFile.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { isRecord } from '../../requests/isRecord.ts';

/** A drive that runs, for the next start of the program should this one be killed. */
export interface MountEntry {
  mountPath: string;
  pid: number;
  cacheDir?: string | undefined;
  persistCache: boolean;
  /** The folder was removed for the drive, and is to be there again after it. */
  recreateMountDir: boolean;
  bucket: string;
  prefix: string;
  startedAt: string;
}

export class MountsFile {
  readonly #path: string;

  constructor(userDataFolder: string) {
    this.#path = join(userDataFolder, 'virtual-drive-mounts.json');
  }

  async read(): Promise<MountEntry[]> {
    try {
      const entries: unknown = JSON.parse(await readFile(this.#path, 'utf8'));
      if (!Array.isArray(entries)) return [];
      return entries.filter((entry) => isRecord(entry) && typeof entry.mountPath === 'string');
    } catch {
      return [];
    }
  }

  /** A drive works without it. */
  write(entries: readonly MountEntry[]): void {
    try {
      replaceFile(this.#path, JSON.stringify(entries));
    } catch (error) {
      console.warn('[virtualDrive] The list of drives could not be written:', messageOf(error));
    }
  }
}
