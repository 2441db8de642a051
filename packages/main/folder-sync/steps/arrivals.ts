import { flushFolder } from '@corvane/shell/storage/replaceFile.ts';
import { inLanes } from '../../async/inLanes.ts';
import type { HashCacheEntry } from '../store/hashCacheEntry.ts';
import type { ReceivingFolders } from '../store/receivingFolders.ts';

/** How many folders are flushed side by side. */
const lanes = 8;

/**
 * Files that have taken their places. What is known of them counts only once that lasts: after a power cut, an empty file that is
 * known as synced would be sent over the good object.
 */
export class Arrivals {
  readonly #receivingFolders: ReceivingFolders;
  readonly #profileId: string;
  readonly #begun = new Set<string>();
  #changedFolders = new Set<string>();
  #entries = new Map<string, HashCacheEntry>();

  constructor(receivingFolders: ReceivingFolders, profileId: string) {
    this.#receivingFolders = receivingFolders;
    this.#profileId = profileId;
  }

  /** To be called before a file is received in a folder, so that its parts are found if the program is ended. */
  begin(folder: string): void {
    if (this.#begun.has(folder)) return;
    this.#receivingFolders.add(this.#profileId, folder);
    this.#begun.add(folder);
  }

  /** Whether files were received in a folder before: then it is there. */
  hasBegun(folder: string): boolean {
    return this.#begun.has(folder);
  }

  /** Something was made or renamed in these. */
  noteFolders(folders: readonly string[]): void {
    for (const folder of folders) this.#changedFolders.add(folder);
  }

  add(folder: string, relPath: string, entry: HashCacheEntry): void {
    this.#changedFolders.add(folder);
    this.#entries.set(relPath, entry);
  }

  /** Makes what has arrived so far last, and answers it: it may be written down now. */
  async settle(): Promise<ReadonlyMap<string, HashCacheEntry>> {
    const entries = this.#entries;
    const folders = this.#changedFolders;
    this.#entries = new Map();
    this.#changedFolders = new Set();
    await inLanes(lanes, folders, flushFolder);
    return entries;
  }

  /** To be called when nothing is received any more. */
  end(): void {
    for (const folder of this.#begun) this.#receivingFolders.delete(this.#profileId, folder);
    this.#begun.clear();
  }
}
