import { appendFileSync, existsSync, readFileSync } from 'node:fs';

/** What becomes of a text in folder sync. */
type SyncEntry =
  | { wrote: string; over: string | undefined; at: string }
  | { gaveUp: string }
  | { restored: string; at: string }
  /** Or copied, kept in a conflict, or come back from a backup. */
  | { moved: string }
  /** These were in the bucket, and stay there until somebody gives them up. */
  | { inBucket: string[] }
  /** The program may not know any more what these were made from. */
  | { forgot: string[] }
  /** Whether the user does nothing more until a sync has seen all. */
  | { awaits: 'sync' | 'nothing' };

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
