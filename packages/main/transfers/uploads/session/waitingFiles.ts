import { stat } from 'node:fs/promises';
import { type ChosenItem, filePathOf } from './uploadPlan.ts';

/** A file whose turn is near. */
export interface WaitingFile {
  s3Key: string;
  filePath: string;
  /** In bytes; not a number when the file cannot be looked at. */
  size: Promise<number>;
}

/** So many files are looked at and told of before their turn. */
const ahead = 100;

/** The files of a session that have not had their turn. Only those near it take up more than their key. */
export class WaitingFiles {
  readonly #later: Map<string, ChosenItem>;
  readonly #unseen: Iterator<[string, ChosenItem]>;
  readonly #near = new Map<string, WaitingFile>();
  readonly #onNear: (file: WaitingFile, size: number) => void;
  #lastTold: Promise<void> = Promise.resolve();

  /** `onNear` hears of each file when its turn comes near. The map is used up. */
  constructor(files: Map<string, ChosenItem>, onNear: (file: WaitingFile, size: number) => void) {
    this.#later = files;
    this.#unseen = files.entries();
    this.#onNear = onNear;
  }

  /** All files that wait, in the order of their turns. */
  *[Symbol.iterator](): Generator<Pick<WaitingFile, 's3Key' | 'filePath'>> {
    for (const { s3Key, filePath } of this.#near.values()) yield { s3Key, filePath };
    for (const [s3Key, item] of this.#later) yield { s3Key, filePath: filePathOf(s3Key, item) };
  }

  /** The files that the window has been told of. */
  get near(): Iterable<WaitingFile> {
    return this.#near.values();
  }

  /** How many files the window has not been told of yet. */
  get farCount(): number {
    return this.#later.size;
  }

  /** The file whose turn it is; nothing when none is left. */
  take(): WaitingFile | undefined {
    // To look at many files at once takes little more than to look at one.
    const isDue = this.#near.size <= ahead / 2;
    while (isDue && this.#near.size < ahead) {
      const { done, value } = this.#unseen.next();
      if (done) break;
      this.#bringNear(...value);
    }
    const [next] = this.#near.values();
    if (next) this.#near.delete(next.s3Key);
    return next;
  }

  /** Tells of the files near their turn once more. */
  tellAgain(): void {
    for (const file of this.#near.values()) this.#tell(file);
  }

  /** Lets a file that had its turn have another one. */
  putBack(file: WaitingFile): void {
    this.#near.set(file.s3Key, file);
  }

  /** The path of a file that waits. */
  pathOf(s3Key: string): string | undefined {
    const item = this.#later.get(s3Key);
    return item ? filePathOf(s3Key, item) : this.#near.get(s3Key)?.filePath;
  }

  /** Takes a file out and answers its path; nothing when it does not wait. */
  remove(s3Key: string): string | undefined {
    const filePath = this.pathOf(s3Key);
    this.#later.delete(s3Key);
    this.#near.delete(s3Key);
    return filePath;
  }

  clear(): void {
    this.#near.clear();
    this.#later.clear();
  }

  #bringNear(s3Key: string, item: ChosenItem): void {
    this.#later.delete(s3Key);
    const filePath = filePathOf(s3Key, item);
    const size = stat(filePath).then(
      (found) => found.size,
      () => Number.NaN,
    );
    const file = { s3Key, filePath, size };
    this.#near.set(s3Key, file);
    this.#tell(file);
  }

  /** Files are told of one after another, as the window lists them in the order in which it hears of them. */
  #tell(file: WaitingFile): void {
    this.#lastTold = Promise.all([file.size, this.#lastTold]).then(([bytes]) => this.#onNear(file, bytes));
  }
}
