import { stat } from 'node:fs/promises';
import { hasCode } from '../../errors/awsErrors.ts';
import { syncRootIdentityError } from './syncRoot.ts';

/** In milliseconds. */
const moment = 100;

/** The folder of a profile as a run has found it. A drive that is pulled out, or another in its place, is not the same. */
export class SyncedFolder {
  readonly #path: string;
  readonly #place: string;
  #lastLook: Promise<void> | undefined;
  /** By `performance.now()`. */
  #lookAgain = 0;

  private constructor(path: string, place: string) {
    this.#path = path;
    this.#place = place;
  }

  /** Fails with the reason when nothing may be planned for it. */
  static async find(path: string, hasHistory: boolean): Promise<SyncedFolder> {
    const folder = new SyncedFolder(path, await findPlace(path));
    const refusal = await syncRootIdentityError(path, hasHistory);
    if (refusal) throw new Error(refusal);
    return folder;
  }

  /** Does as `assertSame` for those who ask thousands of times: an answer counts for a moment. */
  async assertSameOfLate(): Promise<void> {
    const now = performance.now();
    if (now >= this.#lookAgain) {
      this.#lookAgain = now + moment;
      this.#lastLook = this.assertSame();
    }
    await this.#lastLook;
  }

  /** Fails when the folder is not the one that was found: what is missing there was not deleted. */
  async assertSame(): Promise<void> {
    if ((await findPlace(this.#path)) === this.#place) return;
    throw new Error(
      `The sync folder "${this.#path}" was replaced or its drive was removed while it was synced, so nothing more was changed. Mount the drive and sync again.`,
    );
  }
}

async function findPlace(path: string): Promise<string> {
  try {
    const stats = await stat(path, { bigint: true });
    if (!stats.isDirectory()) throw new Error(`Path is not a directory: ${path}`);
    return `${stats.dev}:${stats.ino}`;
  } catch (error) {
    if (!hasCode(error, 'ENOENT', 'ENOTDIR')) throw error;
    throw new Error(
      `Folder not found: ${path}. Connect its drive or move it back, then sync again; or edit the profile to choose another folder.`,
    );
  }
}
