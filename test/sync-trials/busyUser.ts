import {
  closeSync,
  copyFileSync,
  existsSync,
  fstatSync,
  mkdirSync,
  openSync,
  readdirSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { contentOf, idAt } from './contents.ts';
import type { Journal } from './journal.ts';
import type { Lots } from './lots.ts';

/** Where files are, as far as nobody moves their folders. */
export const names = [
  'a',
  'new',
  'b.txt',
  'B.txt',
  'é',
  'dir/a',
  'dir/é',
  'dir/deep/c',
  'Ordner/a',
  'Ordner/d.txt',
];
const folders = ['dir', 'dir/deep', 'Ordner', 'new', 'empty'];
/** In lines. */
const large = 9 * 2 ** 15;

export interface BusyUserOptions {
  name: string;
  folder: string;
  /** Another folder of the same drive. */
  desk: string;
  journal: Journal;
  lots: Lots;
  /** How the names of new files are spelled. */
  form: 'NFC' | 'NFD';
  /** In milliseconds: how far the clock is ahead. */
  ahead: number;
  /** Whether some files are written bit by bit: a program that is killed leaves these as they are. */
  isSlow: boolean;
}

/** Somebody who works in a synced folder. Each thing is done in one go: nobody else in this program has a turn meanwhile. */
export class BusyUser {
  readonly #options: BusyUserOptions;
  readonly #born = Date.now().toString(36);
  #count = 0;
  #writing: Promise<unknown> = Promise.resolve();

  constructor(options: BusyUserOptions) {
    this.#options = options;
  }

  /** All files, by their composed paths. */
  files(): Map<string, string> {
    return new Map(this.#paths().map((path) => [this.#relPathOf(path), path]));
  }

  #paths(): string[] {
    const { folder } = this.#options;
    const entries = readdirSync(folder, { recursive: true, withFileTypes: true });
    return entries
      .filter((entry) => entry.isFile() && !entry.name.startsWith('.'))
      .map((entry) => join(entry.parentPath, entry.name))
      .sort();
  }

  act(): string {
    const { lots, isSlow } = this.#options;
    // What is still being written here or elsewhere is left alone.
    const files = this.#paths().filter(idAt);
    const path = files.length > 0 ? lots.pick(files) : undefined;
    const name = this.#placeOf(lots.pick(names));
    const action = lots.weigh<() => string>([
      [6, () => this.#save(name)],
      [3, () => (path ? this.#save(path) : '')],
      [isSlow ? 3 : 0, () => (path ? this.#writeSlowly(path) : '')],
      [3, () => (path ? this.#editInPlace(path) : '')],
      [2, () => (path ? this.#rename(path, name) : '')],
      [1, () => this.#renameFolder()],
      [2, () => (path ? this.#delete(path) : '')],
      [0.5, () => this.#delete(this.#placeOf(lots.pick(folders)))],
      [1, () => (path && path !== name ? this.#copy(path, name) : '')],
      [1, () => (path ? this.#touch(path) : '')],
      [0.5, () => this.#makeFolder()],
    ]);
    return action();
  }

  /** Notes that the user does not need what is there any more; what they have in another place, too, they still need. */
  #giveUp(gone: string): void {
    const files = this.#paths();
    const file = statSync(gone, { throwIfNoEntry: false })?.ino;
    // A file can have two names while a conflict is resolved.
    const isGone = (path: string) => statSync(path).ino === file || path.startsWith(`${gone}/`);
    const kept = new Set(files.filter((path) => !isGone(path)).map(idAt));
    for (const path of files.filter(isGone)) {
      const id = idAt(path);
      if (id && !kept.has(id)) this.#options.journal.add({ gaveUp: id });
    }
  }

  #save(path: string): string {
    if (!this.#isFree(path)) return '';
    const { desk, journal, lots } = this.#options;
    const id = this.#newId();
    const draft = join(desk, 'draft');
    writeFileSync(draft, contentOf(id, lots.isDrawn(0.02) ? large : 1 + Math.floor(lots.next() * 3)));
    const over = existsSync(path) ? idAt(path) : undefined;
    this.#giveUp(path);
    mkdirSync(dirname(path), { recursive: true });
    renameSync(draft, path);
    this.#setTime(path);
    journal.add({ wrote: id, over, at: this.#relPathOf(path) });
    return `${id} is saved at ${path}`;
  }

  /** The file keeps its size, and now and then its time. */
  #editInPlace(path: string): string {
    const { journal, lots } = this.#options;
    const { size, atime, mtime } = statSync(path);
    if (size > 1000) return '';
    const id = this.#newId();
    const over = idAt(path);
    this.#giveUp(path);
    const file = openSync(path, 'r+');
    writeSync(file, contentOf(id, size / contentOf('').length));
    closeSync(file);
    if (lots.isDrawn(0.3)) utimesSync(path, atime, mtime);
    journal.add({ wrote: id, over, at: this.#relPathOf(path) });
    return `${id} is written at ${path}`;
  }

  /** As programs do that copy a file or write it anew in its place. */
  #writeSlowly(path: string): string {
    const { journal, lots } = this.#options;
    const id = this.#newId();
    const over = idAt(path);
    this.#giveUp(path);
    const content = contentOf(id, 2 + Math.floor(lots.next() * 3));
    const file = openSync(path, 'w');
    const { ino } = fstatSync(file);
    const pause = () => sleep(lots.next() * 40);
    const write = async () => {
      await pause();
      writeSync(file, content, 0, 40);
      await pause();
      writeSync(file, content, 40);
      closeSync(file);
      const place = this.#paths().find((each) => statSync(each).ino === ino);
      if (place) journal.add({ wrote: id, over, at: this.#relPathOf(place) });
    };
    this.#writing = Promise.all([this.#writing, write()]);
    return `${id} is being written at ${path}`;
  }

  /** Returns when all files are whole. */
  async finish(): Promise<void> {
    await this.#writing;
  }

  #rename(path: string, to: string): string {
    if (path === to || !this.#isFree(to)) return '';
    this.#giveUp(to);
    mkdirSync(dirname(to), { recursive: true });
    renameSync(path, to);
    this.#noteMoved(to);
    return `${idAt(to)} is moved from ${path} to ${to}`;
  }

  #renameFolder(): string {
    const { lots } = this.#options;
    const [from, to] = [this.#placeOf(lots.pick(folders)), this.#placeOf(lots.pick(folders))];
    if (!existsSync(from) || existsSync(to) || to.startsWith(`${from}/`)) return '';
    if (this.#paths().some((path) => path.startsWith(`${from}/`) && !idAt(path))) return '';
    mkdirSync(dirname(to), { recursive: true });
    renameSync(from, to);
    this.#noteMoved(to);
    return `${from} is moved to ${to}`;
  }

  #noteMoved(to: string): void {
    for (const path of this.#paths()) {
      const id = path === to || path.startsWith(`${to}/`) ? idAt(path) : undefined;
      if (id) this.#options.journal.add({ moved: id });
    }
  }

  #delete(path: string): string {
    if (!existsSync(path)) return '';
    this.#giveUp(path);
    rmSync(path, { recursive: true });
    return `${path} is deleted`;
  }

  #copy(path: string, to: string): string {
    if (!this.#isFree(to)) return '';
    this.#giveUp(to);
    const draft = join(this.#options.desk, 'draft');
    copyFileSync(path, draft);
    mkdirSync(dirname(to), { recursive: true });
    renameSync(draft, to);
    this.#noteMoved(to);
    return `${idAt(to)} is copied from ${path} to ${to}`;
  }

  #touch(path: string): string {
    utimesSync(path, new Date(), new Date());
    return `${path} is touched`;
  }

  #makeFolder(): string {
    const path = this.#placeOf(this.#options.lots.pick(folders));
    if (existsSync(path)) return '';
    mkdirSync(path, { recursive: true });
    return `${path} is made`;
  }

  #setTime(path: string): void {
    const time = new Date(Date.now() + this.#options.ahead);
    if (this.#options.ahead) utimesSync(path, time, time);
  }

  /** Whether a file can be there: no folder has its name, and no file that of its folder. */
  #isFree(path: string): boolean {
    const { folder } = this.#options;
    for (let outer = dirname(path); outer !== folder; outer = dirname(outer))
      if (existsSync(outer) && !statSync(outer).isDirectory()) return false;
    return !existsSync(path) || !statSync(path).isDirectory();
  }

  /** The path of a name as it is spelled there, or as the user would spell it. */
  #placeOf(relPath: string): string {
    const { folder, form } = this.#options;
    let path = folder;
    for (const name of relPath.split('/')) {
      const there = existsSync(path) && statSync(path).isDirectory() ? readdirSync(path) : [];
      path = join(
        path,
        there.find((other) => other.normalize() === name.normalize()) ?? name.normalize(form),
      );
    }
    return path;
  }

  #relPathOf = (path: string) => path.slice(this.#options.folder.length + 1).normalize();

  #newId(): string {
    return `${this.#options.name}-${this.#born}-${++this.#count}`;
  }
}
