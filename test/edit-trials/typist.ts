import { closeSync, existsSync, openSync, renameSync, rmSync, writeFileSync, writeSync } from 'node:fs';
import { dirname } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { contentOf, idAt } from '../sync-trials/contents.ts';
import type { Journal } from '../sync-trials/journal.ts';
import type { Lots } from '../sync-trials/lots.ts';
import type { Entry } from './entry.ts';

/** Writes texts with programs that each save in another way. */
export class Typist {
  readonly #journal: Journal<Entry>;
  readonly #lots: Lots;
  readonly #born = Date.now().toString(36);
  #count = 0;
  /** What was saved last at each path: some go back to it. */
  readonly #last = new Map<string, string>();

  constructor(journal: Journal<Entry>, lots: Lots) {
    this.#journal = journal;
    this.#lots = lots;
  }

  /** Saves a new text. Answers nothing when the program fails to do so, which it then tells its user. */
  async save(path: string): Promise<string | undefined> {
    if (!existsSync(dirname(path))) return undefined;
    const lots = this.#lots;
    const before = existsSync(path) ? idAt(path) : undefined;
    const earlier = lots.isDrawn(0.1) ? this.#last.get(path) : undefined;
    const id = earlier ?? `mine-${this.#born}-${++this.#count}`;
    if (!lots.isDrawn(0.5)) this.#last.set(path, id);
    const text = contentOf(id, lots.isDrawn(0.05) ? large : 1 + (id.length % 3));
    const save = lots.pick([inPlace, throughNewFile, afterBackup, afterDeletion, slowly]);
    if (before) this.#journal.add({ path, sees: before });
    this.#journal.add({ path, writes: id });
    try {
      await save(path, text);
    } catch {
      if (before) this.#journal.add({ path, wrote: before });
      return undefined;
    }
    this.#journal.add({ path, wrote: id });
    return `${id} is saved ${save.name}`;
  }
}

/** In lines: it goes up in parts. */
const large = 6 * 2 ** 15;
/** In milliseconds. */
const pause = 10;

function inPlace(path: string, text: Buffer): void {
  writeFileSync(path, text);
}

function throughNewFile(path: string, text: Buffer): void {
  writeFileSync(`${path}.new`, text);
  renameSync(`${path}.new`, path);
}

async function afterBackup(path: string, text: Buffer): Promise<void> {
  if (existsSync(path)) renameSync(path, `${path}~`);
  await sleep(pause);
  writeFileSync(path, text);
}

function afterDeletion(path: string, text: Buffer): void {
  rmSync(path, { force: true });
  writeFileSync(path, text);
}

async function slowly(path: string, text: Buffer): Promise<void> {
  const file = openSync(path, 'w');
  try {
    writeSync(file, text, 0, 20);
    await sleep(pause);
    writeSync(file, text, 20);
  } finally {
    closeSync(file);
  }
}
