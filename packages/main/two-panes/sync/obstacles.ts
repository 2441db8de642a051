import type { SyncAction } from '@corvane/bridge/two-panes/localSync.ts';
import { foldersOf } from '../relativePath.ts';

/** Finds out what a new file cannot be beside: no path of a folder can be both a file and a folder. */
export class Obstacles {
  readonly #byPath = new Map<string, SyncAction>();
  /** By each folder that they lie in, at any depth. */
  readonly #byFolder = new Map<string, SyncAction[]>();

  /** Among these deletions. */
  constructor(deletions: Iterable<SyncAction>) {
    for (const deletion of deletions) {
      this.#byPath.set(deletion.relativePath, deletion);
      for (const folder of foldersOf(deletion.relativePath)) {
        const inside = this.#byFolder.get(folder);
        if (inside) inside.push(deletion);
        else this.#byFolder.set(folder, [deletion]);
      }
    }
  }

  /** The deletions that must come before a file can be there. */
  of(path: string): SyncAction[] {
    const files = foldersOf(path).flatMap((folder) => this.#byPath.get(folder) ?? []);
    return [...files, ...(this.#byFolder.get(path) ?? [])];
  }
}
