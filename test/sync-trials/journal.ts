import { appendFileSync, existsSync, readFileSync } from 'node:fs';

/** What becomes of a text in folder sync. */
type SyncEntry =
  | { wrote: string; over: string | undefined; at: string }
  | { gaveUp: string }
  | { restored: string; at: string }
  /** Or copied, or kept in a conflict. */
  | { moved: string };

/** What somebody has written and has given up, by the ids of the contents. It outlives the program that is killed. */
export class Journal<Entry = SyncEntry> {
  readonly #path: string;

  constructor(path: string) {
    this.#path = path;
  }

  /** What is given up is to be noted before, and what is written after it is done. */
  add(entry: Entry): void {
    appendFileSync(this.#path, `${JSON.stringify(entry)}\n`);
  }

  read(): Entry[] {
    if (!existsSync(this.#path)) return [];
    return readFileSync(this.#path, 'utf8')
      .split('\n')
      .filter(Boolean)
      .map((line) => JSON.parse(line));
  }
}
