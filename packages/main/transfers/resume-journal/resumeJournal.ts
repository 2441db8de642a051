import { join } from 'node:path';
import { readNewestRows, writeRows } from './journalFiles.ts';
import type { UploadStates } from './uploadStateEntry.ts';

/**
 * The durable record of every multipart upload that is not finished. Nothing else writes its file while the program
 * runs, so the rows are read once. One step runs at a time, in the order of the calls.
 */
export class ResumeJournal {
  readonly #path: string;
  #rows: UploadStates | undefined;
  #lastStep: Promise<unknown> = Promise.resolve();

  constructor(userDataFolder: string) {
    this.#path = join(userDataFolder, 'upload_state.json');
  }

  /** The rows by their keys. The record is the caller's own; changing it changes nothing here. */
  getUploadState(): Promise<UploadStates> {
    return this.#step(() => this.#load());
  }

  /** Replaces all rows; returns once that survives a power cut. */
  setUploadState(rows: UploadStates): Promise<void> {
    return this.#step(() => this.#save(rows));
  }

  /**
   * Changes rows. `change` gets all of them and answers whether it changed any. Everybody else waits for it, so it
   * should not wait for a server.
   */
  editUploadState(change: (rows: UploadStates) => boolean | Promise<boolean>): Promise<void> {
    return this.#step(async () => {
      const rows = await this.#load();
      if (await change(rows)) await this.#save(rows);
    });
  }

  #step<Result>(work: () => Promise<Result>): Promise<Result> {
    const step = this.#lastStep.then(work);
    this.#lastStep = step.catch(() => {});
    return step;
  }

  async #load(): Promise<UploadStates> {
    this.#rows ??= freezeRows(readNewestRows(this.#path));
    return { ...this.#rows };
  }

  async #save(rows: UploadStates): Promise<void> {
    try {
      await writeRows(this.#path, rows);
    } catch (error) {
      console.error('[uploadState] Failed to persist state', error);
      throw error;
    }
    this.#rows = freezeRows({ ...rows });
  }
}

/** A row is shared with all who read it: it can be replaced, not changed. */
function freezeRows(rows: UploadStates): UploadStates {
  for (const row of Object.values(rows)) Object.freeze(row);
  return rows;
}
