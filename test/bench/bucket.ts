import { escapeXml } from '../aws/xml.ts';
import { type Content, type CountedBytes, md5Of } from './content.ts';
import { type FolderWithHistory, type HistoryEntry, withHistory } from './keyHistory.ts';

export interface StoredObject {
  body: Content;
  /** What the object was given: its type, its metadata and the like. */
  headers: Record<string, string>;
  /** As XML. */
  tags: string;
  /** With its quotes. */
  etag: string;
  lastModified: Date;
  /** What a listing says of it behind its key. */
  listed: string;
  /** Where the bucket keeps versions. */
  history?: readonly HistoryEntry[];
}

/** An object that comes in parts, until it is completed or given up. */
export interface MultipartUpload {
  id: string;
  key: string;
  /** The headers of the request that began it. */
  headers: Record<string, string>;
  initiated: Date;
  parts: Map<number, { body: Content; etag: string; lastModified: Date }>;
}

/**
 * Objects by their keys. What takes no room: a number stands for a folder with so many small objects,
 * `{ keys: 1000, past: 'vdv' }` for one whose objects have a history, and `{ length: 2 ** 31 }` for an object of that size.
 */
export type BucketContent = Record<string, string | Uint8Array | CountedBytes | number | FolderWithHistory>;

/** Keys that follow each other: one, or those of a computed folder. */
interface Run {
  /** The key, or the folder. */
  name: string;
  length: number;
  /** The object that all keys of a computed folder have. */
  sample?: StoredObject;
  /** How many keys come before it. */
  start: number;
}

/** A bucket's objects, and their keys as a list in the order of S3. */
export class Bucket {
  /** The listings that were asked for since the last change, ready to be sent again. */
  readonly listings = new Map<string, Buffer>();
  /** The uploads in parts that are under way, by their ids. */
  readonly uploads = new Map<string, MultipartUpload>();
  readonly created = new Date();
  readonly #objects = new Map<string, StoredObject>();
  readonly #folders: Run[] = [];
  /** Made anew after a key came. Those that have gone keep their places until then. */
  #runs: Run[] | undefined;

  constructor(content: BucketContent) {
    for (const [name, value] of Object.entries(content)) {
      if (typeof value === 'number') this.#addFolder(name, value);
      else if (typeof value === 'object' && 'past' in value) this.#addFolder(name, value.keys, value.past);
      else if (typeof value === 'string' || value instanceof Uint8Array)
        this.put(name, makeObject(Buffer.from(value)));
      // As after an upload in parts, whose ETag says nothing of the bytes.
      else this.put(name, makeObject(value, {}, `"${md5Of(value)}-1"`));
    }
  }

  get(key: string): StoredObject | undefined {
    return this.#objects.get(key) ?? this.#computed(key);
  }

  put(key: string, object: StoredObject): void {
    this.listings.clear();
    if (!this.#objects.has(key)) this.#runs = undefined;
    this.#objects.set(key, object);
  }

  delete(key: string): void {
    this.listings.clear();
    this.#objects.delete(key);
  }

  /** Whether a key lies in a computed folder, where nothing can be changed. */
  isFixed(key: string): boolean {
    return this.#folders.some(({ name }) => key.startsWith(name));
  }

  get keepsVersions(): boolean {
    return this.#folders.some(({ sample }) => sample?.history);
  }

  get isEmpty(): boolean {
    return this.filledFrom(0) === this.#length;
  }

  /** The key at a place of the list, and its object. */
  at(index: number): [key: string, object: StoredObject] {
    const run = this.#order()[this.#runAt(index)]!;
    if (run.sample) return [computedKey(run.name, index - run.start), run.sample];
    return [run.name, this.#objects.get(run.name)!];
  }

  /** This place of the list, or the next one whose key has not gone. */
  filledFrom(index: number): number {
    const runs = this.#order();
    let place = this.#runAt(index);
    let run = runs[place];
    while (run && !run.sample && !this.#objects.has(run.name)) run = runs[++place];
    return run ? Math.max(index, run.start) : this.#length;
  }

  /** The place of the first key that does not come before this one. */
  placeOf(key: string): number {
    const wanted = Buffer.from(key);
    return firstWhere(this.#length, (index) => Buffer.compare(Buffer.from(this.at(index)[0]), wanted) >= 0);
  }

  /** The place of the first key behind all that begin with this text. */
  placeBehind(prefix: string): number {
    const wanted = Buffer.from(prefix);
    return firstWhere(
      this.#length,
      (index) => Buffer.compare(Buffer.from(this.at(index)[0]).subarray(0, wanted.length), wanted) > 0,
    );
  }

  get #length(): number {
    const last = this.#order().at(-1);
    return last ? last.start + last.length : 0;
  }

  /** Which run has this place of the list. */
  #runAt(index: number): number {
    const runs = this.#order();
    return firstWhere(runs.length, (place) => runs[place]!.start + runs[place]!.length > index);
  }

  #order(): Run[] {
    if (this.#runs) return this.#runs;
    const single: Run[] = [...this.#objects.keys()].map((name) => ({ name, length: 1, start: 0 }));
    const runs = [...single, ...this.#folders]
      .map((run) => ({ run, bytes: Buffer.from(run.name) }))
      .sort((a, b) => Buffer.compare(a.bytes, b.bytes))
      .map(({ run }) => run);
    let start = 0;
    for (const run of runs) {
      run.start = start;
      start += run.length;
    }
    this.#runs = runs;
    return runs;
  }

  #addFolder(name: string, length: number, past?: string): void {
    const sample = makeObject(Buffer.from('One of many.\n'), { 'content-type': 'text/plain' });
    this.#folders.push({
      name,
      length,
      start: 0,
      sample: past === undefined ? sample : withHistory(sample, past),
    });
  }

  #computed(key: string): StoredObject | undefined {
    const index = Number(/(\d{7})\.txt$/.exec(key)?.[1]);
    return this.#folders.find(({ name, length }) => index < length && key === computedKey(name, index))
      ?.sample;
  }
}

export function makeObject(
  body: Content,
  headers: Record<string, string> = {},
  etag = `"${md5Of(body)}"`,
): StoredObject {
  // S3 knows no smaller unit than a second.
  const lastModified = new Date(Math.floor(Date.now() / 1000) * 1000);
  const listed =
    `<LastModified>${lastModified.toISOString()}</LastModified><ETag>${escapeXml(etag)}</ETag>` +
    `<Size>${body.length}</Size><StorageClass>STANDARD</StorageClass>`;
  return { body, headers, tags: '', etag, lastModified, listed };
}

const computedKey = (folder: string, index: number) => `${folder}file-${String(index).padStart(7, '0')}.txt`;

/** The first of so many places for which something holds that also holds for all places behind it. */
function firstWhere(length: number, holds: (place: number) => boolean): number {
  let [from, to] = [0, length];
  while (from < to) {
    const middle = (from + to) >>> 1;
    if (holds(middle)) to = middle;
    else from = middle + 1;
  }
  return from;
}
