import { type FileHandle, mkdir, open, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { StartUploadsRequest } from '@corvane/bridge/transfers/uploads.ts';
import type { UploadOwner } from '../../resume-journal/uploadStateEntry.ts';

/** What an upload session was asked to do. It is stored: fields keep their names. */
export interface SessionOrder extends StartUploadsRequest {
  region: string;
  owner: UploadOwner;
  /** ISO text. */
  startedAt: string;
}

/** A line of a record after its first, with an object's key. */
interface Line {
  /** Nothing is left to do for it. */
  done?: string;
  /** It was there before, and the user lets the upload replace it. */
  replace?: string;
}

const ending = '.jsonl';
const flushInterval = 1000;

/** How far an upload session is, in a file that outlives the program. It goes when the session has ended. */
export class SessionRecord {
  readonly id: string;
  readonly order: SessionOrder;
  /** Keys for which nothing was left to do when the record was read. */
  readonly done = new Set<string>();
  readonly replaced = new Set<string>();
  readonly #path: string;
  #file: FileHandle | undefined;
  #unwritten = '';
  #writing: Promise<void> | undefined;
  #flushedAt = 0;
  #isClosed = false;

  constructor(folder: string, id: string, order: SessionOrder) {
    this.id = id;
    this.order = order;
    this.#path = join(folder, id + ending);
  }

  /** Returns when the record survives a power cut. */
  static async create(
    userDataFolder: string,
    id: string,
    order: SessionOrder,
    { replaced, done }: { replaced: Iterable<string>; done: Iterable<string> },
  ): Promise<SessionRecord> {
    const folder = folderOf(userDataFolder);
    await mkdir(folder, { recursive: true });
    const record = new SessionRecord(folder, id, order);
    record.#unwritten = JSON.stringify(order);
    for (const key of replaced) record.#unwritten += lineOf({ replace: key });
    for (const key of done) record.#unwritten += lineOf({ done: key });
    try {
      await record.#write();
    } catch (error) {
      await record.remove();
      throw error;
    }
    return record;
  }

  /** Notes that nothing is left to do for a key. It costs little and waits for nothing. */
  settle(key: string): void {
    if (this.#isClosed) return;
    this.#unwritten += lineOf({ done: key });
    this.#writing ??= this.#write().catch((error) =>
      console.error('[uploads] The record of an upload session could not be written:', error),
    );
  }

  /** Leaves the record for the next start. */
  async close(): Promise<void> {
    this.#isClosed = true;
    await this.#writing;
    const file = this.#file;
    this.#file = undefined;
    await file?.close();
  }

  async remove(): Promise<void> {
    await this.close();
    await rm(this.#path, { force: true });
  }

  async #write(): Promise<void> {
    try {
      this.#file ??= await open(this.#path, 'a', 0o600);
      while (this.#unwritten) {
        const lines = this.#unwritten;
        this.#unwritten = '';
        await this.#file.appendFile(lines);
        if (Date.now() < this.#flushedAt + flushInterval) continue;
        await this.#file.datasync();
        this.#flushedAt = Date.now();
      }
    } finally {
      this.#writing = undefined;
    }
  }
}

/** The records that sessions have left, the oldest first. A session that runs is nobody else's to go on with. */
export async function readSessionRecords(
  userDataFolder: string,
  isRunning: (id: string) => boolean,
): Promise<SessionRecord[]> {
  const folder = folderOf(userDataFolder);
  const names = await readdir(folder).catch(() => []);
  const ids = names.filter((name) => name.endsWith(ending)).map((name) => name.slice(0, -ending.length));
  const records = await Promise.all(ids.filter((id) => !isRunning(id)).map((id) => readRecord(folder, id)));
  return records
    .filter((record) => record !== undefined)
    .sort((one, other) => one.order.startedAt.localeCompare(other.order.startedAt));
}

async function readRecord(folder: string, id: string): Promise<SessionRecord | undefined> {
  const path = join(folder, id + ending);
  // Its session may just have ended.
  const text = await readFile(path, 'utf8').catch(() => undefined);
  if (text === undefined) return undefined;
  const [first = '', ...lines] = text.split('\n');
  const order = parse<SessionOrder>(first);
  if (!order) {
    // The power went before anything was sent.
    await rm(path, { force: true });
    return undefined;
  }
  const record = new SessionRecord(folder, id, order);
  for (const line of lines) {
    const { done, replace } = parse<Line>(line) ?? {};
    if (done !== undefined) record.done.add(done);
    if (replace !== undefined) record.replaced.add(replace);
  }
  return record;
}

function folderOf(userDataFolder: string): string {
  return join(userDataFolder, 'upload-sessions');
}

/** It begins a line of its own, also after one that was cut off. */
function lineOf(line: Line): string {
  return `\n${JSON.stringify(line)}`;
}

/** Nothing for a line that is empty or was cut off. */
function parse<Value>(line: string): Value | undefined {
  try {
    return JSON.parse(line);
  } catch {
    return undefined;
  }
}
