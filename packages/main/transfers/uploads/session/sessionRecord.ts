import { randomUUID } from 'node:crypto';
import { type FileHandle, mkdir, open, readdir, readFile, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { StartUploadsRequest } from '@corvane/bridge/transfers/uploads.ts';
import { inPortions } from '../../../async/inPortions.ts';
import { isInside } from '../../../disk/isInside.ts';
import type { UploadPlace } from '../../resume-journal/uploadOwnership.ts';

/** What an upload session was asked to do. It is stored: fields keep their names. */
export interface SessionOrder extends StartUploadsRequest {
  region: string;
  owner: Owner;
  /** ISO text. */
  startedAt: string;
}

/** What is to become of objects that are there already, by their keys. */
export interface Decision {
  /** With the ETags that they had. */
  replaced: ReadonlyMap<string, string | undefined>;
  kept: ReadonlyMap<string, unknown>;
}

/** A line of a record after its first. */
interface Line {
  /** The key of an object for which nothing is left to do. */
  done?: string;
  /** The key of an object that was there before, and that the user lets the upload replace. */
  replace?: string;
  /** Of that object. Earlier versions did not note it. */
  eTag?: string | undefined;
  /** All objects to replace are named. */
  decided?: true;
  /** How many objects are to be sent, before any is. */
  planned?: number;
}

const ending = '.jsonl';
const flushInterval = 1000;

/** Whether an upload began with the session of an order. */
export function isOfSession(
  { bucketName, filePath }: Pick<UploadPlace, 'bucketName' | 'filePath'>,
  order: SessionOrder,
): boolean {
  return (
    order.bucketName === bucketName &&
    order.items.some(({ path }) => path === filePath || isInside(path, filePath))
  );
}

/** How far an upload session is, in a file that outlives the program. It goes when the session has ended. */
export class SessionRecord {
  readonly id: string;
  readonly order: SessionOrder;
  /** Keys for which nothing was left to do when the record was read. */
  readonly done = new Set<string>();
  /** The ETags of objects that may be replaced, by their keys. */
  readonly replaced = new Map<string, string | undefined>();
  /** Whether it is known what may be replaced. */
  isDecided = false;
  /** How many objects are still to be sent. As long as nobody has looked into the folders, each counts as one. */
  left: number;
  readonly #path: string;
  #file: FileHandle | undefined;
  #unwritten = '';
  #writing: Promise<void> | undefined;
  #flushedAt = 0;
  #isClosed = false;

  /** The record is on no disk before `store` is called. */
  constructor(userDataFolder: string, order: SessionOrder, id: string = randomUUID()) {
    this.id = id;
    this.order = order;
    this.left = order.items.length;
    this.#path = join(folderOf(userDataFolder), id + ending);
  }

  /** Returns when the order survives a power cut. Where it cannot be kept the session does without. */
  async store(): Promise<void> {
    if (this.#isClosed) return;
    this.#unwritten = JSON.stringify(this.order);
    await this.#write();
    // Without the record's first line the others are worth nothing.
    if (this.#flushedAt === 0) await this.remove().catch(() => {});
  }

  /** Keeps what the user wants to become of objects that are there already. */
  async decide({ replaced, kept }: Decision): Promise<void> {
    if (this.#isClosed) return;
    const lines: string[] = [];
    await inPortions(replaced, ([replace, eTag]) => lines.push(lineOf({ replace, eTag })));
    await inPortions(kept.keys(), (done) => lines.push(lineOf({ done })));
    this.#unwritten += lines.join('') + lineOf({ decided: true });
    await this.#write();
  }

  /** Notes how many objects are to be sent. */
  plan(count: number): void {
    this.left = count;
    this.#add({ planned: count });
  }

  /** Notes that nothing is left to do for a key. It costs little and waits for nothing. */
  settle(key: string): void {
    this.left--;
    this.#add({ done: key });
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

  #add(line: Line): void {
    if (this.#isClosed) return;
    this.#unwritten += lineOf(line);
    void this.#write();
  }

  /** Returns when all lines are written. A failure is only logged: the uploads matter more. */
  #write(): Promise<void> {
    this.#writing ??= this.#writeLines();
    return this.#writing;
  }

  async #writeLines(): Promise<void> {
    try {
      this.#file ??= await this.#open();
      while (this.#unwritten) {
        const lines = this.#unwritten;
        this.#unwritten = '';
        await this.#file.appendFile(lines);
        if (Date.now() < this.#flushedAt + flushInterval) continue;
        await this.#file.datasync();
        this.#flushedAt = Date.now();
      }
    } catch (error) {
      console.error('[uploads] An upload session could not be recorded:', error);
    } finally {
      this.#writing = undefined;
    }
  }

  async #open(): Promise<FileHandle> {
    await mkdir(dirname(this.#path), { recursive: true });
    return await open(this.#path, 'a', 0o600);
  }
}

/** The records that sessions have left, the oldest first. A session that runs is nobody else's to go on with. */
export async function readSessionRecords(
  userDataFolder: string,
  isRunning: (id: string) => boolean,
): Promise<SessionRecord[]> {
  const names = await readdir(folderOf(userDataFolder)).catch(() => []);
  const ids = names.filter((name) => name.endsWith(ending)).map((name) => name.slice(0, -ending.length));
  const records = await Promise.all(
    ids.filter((id) => !isRunning(id)).map((id) => readRecord(userDataFolder, id)),
  );
  return records
    .filter((record) => record !== undefined)
    .sort((one, other) => one.order.startedAt.localeCompare(other.order.startedAt));
}

async function readRecord(userDataFolder: string, id: string): Promise<SessionRecord | undefined> {
  const path = join(folderOf(userDataFolder), id + ending);
  // The record's session may just have ended.
  const text = await readFile(path, 'utf8').catch(() => undefined);
  if (text === undefined) return undefined;
  const [first = '', ...lines] = text.split('\n');
  const order = parse<SessionOrder>(first);
  if (!order?.owner || !order.items) {
    // The power went before anything was sent.
    await rm(path, { force: true });
    return undefined;
  }
  const record = new SessionRecord(userDataFolder, order, id);
  await inPortions(lines, (line) => {
    const { done, replace, eTag, decided, planned } = parse<Line>(line) ?? {};
    if (done !== undefined) {
      record.done.add(done);
      record.left--;
    }
    if (planned !== undefined) record.left = planned;
    if (replace !== undefined) record.replaced.set(replace, eTag);
    if (decided) record.isDecided = true;
  });
  return record;
}

function folderOf(userDataFolder: string): string {
  return join(userDataFolder, 'upload-sessions');
}

/** What is added begins a line of its own, also after one that was cut off. */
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
