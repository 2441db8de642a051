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
import { dirname, join, relative } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { SYNC_ROOT_MARKER } from '../../packages/main/disk/ownFiles.ts';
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

/** Whose texts are in the bucket, by their paths. */
type Texts = ReadonlyMap<string, string>;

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
    return filesIn(this.#options.folder);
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

  /** Copies all files with their times, in the place of the copy before. */
  backUp(backup = this.#backup): void {
    rmSync(backup, { recursive: true, force: true });
    mkdirSync(backup);
    for (const path of this.#paths().filter(idAt))
      this.#place(path, join(backup, this.#relPathOf(path)), copyWithTime);
    const marker = join(this.#options.folder, SYNC_ROOT_MARKER);
    if (existsSync(marker)) copyWithTime(marker, join(backup, SYNC_ROOT_MARKER));
  }

  /**
   * Lets files come over the present ones or beside them as they were, as tools for backups do. The newer ones are still needed
   * as far as the bucket has them.
   */
  putBack(inBucket: Texts, { backup = this.#backup, share = 1 } = {}): string {
    const { journal, lots } = this.#options;
    const back = filesIn(backup).map((copy) => {
      const path = this.#placeOf(relative(backup, copy));
      const id = idAt(copy)!;
      const isThere = existsSync(path);
      if (!lots.isDrawn(share) || !this.#isFree(path) || (isThere && idAt(path) === id)) return '';
      const isOlder = !isThere || statSync(copy).mtimeMs < statSync(path).mtimeMs;
      this.#giveUp(path, isOlder ? inBucket : undefined);
      journal.add({ moved: id });
      this.#place(copy, path, copyWithTime);
      return `${id} comes back to ${path}. `;
    });
    return back.join('');
  }

  /** The same for the whole drive: what was not there yet is not there any more. */
  setBack(inBucket: Texts, backup: string): string {
    const isNew = (path: string) => !existsSync(join(backup, this.#relPathOf(path)));
    const gone = this.#paths().filter(isNew);
    for (const path of gone) this.#delete(path, inBucket);
    copyWithTime(join(backup, SYNC_ROOT_MARKER), join(this.#options.folder, SYNC_ROOT_MARKER));
    return `the drive is set back, without ${gone}. ${this.putBack(inBucket, { backup })}`;
  }

  /** Deletes a file to make room. What the bucket has is still needed. Answers its path. */
  makeRoom(inBucket: Texts): string | undefined {
    const path = this.#options.lots.pick([undefined, ...this.#paths().filter(idAt)]);
    if (path) this.#delete(path, inBucket);
    return path;
  }

  /** Gives a new file the name of one that is gone, as cameras do that count anew. */
  reuseName(path: string): string {
    // A pull may have brought the former one, with its name spelled otherwise.
    const place = this.#placeOf(this.#relPathOf(path));
    return existsSync(place) ? '' : this.#save(place);
  }

  get #backup(): string {
    return join(this.#options.desk, 'backup');
  }

  /**
   * Notes that the user does not need what is there any more; what they have in another place, too, they still need, and what
   * the bucket has at the same place.
   */
  #giveUp(gone: string, inBucket?: Texts): void {
    const files = this.#paths();
    const file = statSync(gone, { throwIfNoEntry: false })?.ino;
    // A file can have two names while a conflict is resolved.
    const isGone = (path: string) => statSync(path).ino === file || path.startsWith(`${gone}/`);
    const kept = new Set(files.filter((path) => !isGone(path)).map(idAt));
    for (const path of files.filter(isGone)) {
      const id = idAt(path);
      const isKept = kept.has(id) || inBucket?.get(this.#relPathOf(path)) === id;
      if (id && !isKept) this.#options.journal.add({ gaveUp: id });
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

  #delete(path: string, inBucket?: Texts): string {
    if (!existsSync(path)) return '';
    this.#giveUp(path, inBucket);
    rmSync(path, { recursive: true });
    return `${path} is deleted`;
  }

  #copy(path: string, to: string): string {
    if (!this.#isFree(to)) return '';
    this.#giveUp(to);
    this.#place(path, to);
    this.#noteMoved(to);
    return `${idAt(to)} is copied from ${path} to ${to}`;
  }

  /** A copy takes its place in one step. */
  #place(path: string, to: string, copy: (from: string, to: string) => void = copyFileSync): void {
    const draft = join(this.#options.desk, 'draft');
    copy(path, draft);
    mkdirSync(dirname(to), { recursive: true });
    renameSync(draft, to);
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

function filesIn(folder: string): string[] {
  if (!existsSync(folder)) return [];
  const entries = readdirSync(folder, { recursive: true, withFileTypes: true });
  return entries
    .filter((entry) => entry.isFile() && !entry.name.startsWith('.'))
    .map((entry) => join(entry.parentPath, entry.name))
    .sort();
}

/** A file that is there gets the other content and time, and stays the same file. */
function copyWithTime(path: string, copy: string): void {
  copyFileSync(path, copy);
  const { atime, mtime } = statSync(path);
  utimesSync(copy, atime, mtime);
}
