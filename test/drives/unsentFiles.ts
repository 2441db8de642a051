import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** A file that was saved here and is not on S3. */
export interface UnsentFile {
  /** In the drive, such as "docs/a.txt". */
  path: string;
  /** Where its content is. */
  file: string;
  /** Of what it was made from; null for a new file. */
  baseEtag: string | null;
}

/** Outlives the program that shows the drive. */
export class UnsentFiles {
  readonly #path: string;
  readonly #files: Map<string, UnsentFile>;

  constructor(staging: string) {
    this.#path = join(staging, 'unsent.json');
    this.#files = new Map(read(this.#path).map((file) => [file.path, file]));
  }

  list(): UnsentFile[] {
    return [...this.#files.values()];
  }

  add(file: UnsentFile): void {
    this.#files.set(file.path, file);
    this.#write();
  }

  remove(path: string): void {
    if (this.#files.delete(path)) this.#write();
  }

  #write(): void {
    mkdirSync(dirname(this.#path), { recursive: true });
    writeFileSync(`${this.#path}.tmp`, JSON.stringify(this.list()));
    renameSync(`${this.#path}.tmp`, this.#path);
  }
}

function read(path: string): UnsentFile[] {
  try {
    return JSON.parse(readFileSync(path, 'utf8'));
  } catch {
    return [];
  }
}
