import { LineFile } from './lineFile.ts';

type Id = string | number;

/**
 * Records of which the last state counts, in a file to which lines are appended: a record as it is from then on, or a
 * list of the ids whose records are gone.
 */
export class RecordFile<Row extends object> {
  readonly #idField: string;
  /** Each record as it stands in the file. */
  readonly #lines = new Map<Id, string>();
  readonly #file: LineFile;

  /** Reads what is there. `idField` names the field that tells the records apart. */
  constructor(path: string, idField: Extract<keyof Row, string> | 'id' = 'id') {
    this.#idField = idField;
    this.#file = new LineFile(path, {
      read: (line) => this.#read(line),
      getLines: () => this.#lines.values(),
    });
  }

  get size(): number {
    return this.#lines.size;
  }

  /** The record is the caller's own, as in the list. */
  get(id: Id): Row | undefined {
    const line = this.#lines.get(id);
    return line && JSON.parse(line);
  }

  /** In the order in which the records came. */
  ids(): IteratorObject<Id> {
    return this.#lines.keys();
  }

  /** In the order in which they came. They are the caller's own: changing them changes nothing here. */
  list(): Row[] {
    return Array.from(this.#lines.values(), (line) => JSON.parse(line));
  }

  /** Adds records, each in the place of the one that has its id, if any. */
  save(rows: readonly Row[]): void {
    this.#append(rows.map((row) => JSON.stringify(row)));
  }

  remove(ids: Iterable<Id>): void {
    const gone = [...ids];
    if (gone.length > 0) this.#append([JSON.stringify(gone)]);
  }

  /** Puts these records in the place of all others, in one step. Of what was there before, nothing is left in the file. */
  replaceAll(rows: readonly Row[]): void {
    const lines = rows.map((row) => JSON.stringify(row));
    this.#file.replace(lines);
    this.#lines.clear();
    for (const line of lines) this.#read(line);
  }

  /** Returns once all that was saved survives a power cut. */
  flush(): void {
    this.#file.flush();
  }

  #append(lines: string[]): void {
    if (lines.length === 0) return;
    this.#file.append(lines);
    for (const line of lines) this.#read(line);
  }

  /** Whether the line makes sense. */
  #read(line: string): boolean {
    try {
      const value = JSON.parse(line);
      const id = value[this.#idField];
      if (Array.isArray(value)) for (const gone of value) this.#lines.delete(gone);
      else if (typeof id === 'string' || typeof id === 'number') this.#lines.set(id, line);
      else return false;
      return true;
    } catch {
      return false;
    }
  }
}
