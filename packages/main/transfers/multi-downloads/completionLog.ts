import { appendFileSync } from 'node:fs';
import { type FileHandle, open, stat, truncate } from 'node:fs/promises';
import type { DownloadEntry } from '@corvane/bridge/transfers/multiDownload.ts';
import { readLines } from '../../disk/readLines.ts';
import { plainMd5FromETag } from '../../s3/eTags.ts';
import type { DownloadResult } from '../downloads/downloadOptions.ts';
import { bootedAt } from '../downloads/resumeState.ts';
import { startReading } from '../multipart/hashing/hashThreads.ts';
import type { ManifestEntry } from './manifest.ts';

type Verification = DownloadResult['verification'];

/** A line: an object whose file is there and was found right. */
interface Completion extends Pick<DownloadEntry, 'key' | 'size' | 'eTag'> {
  /** The entry's place in the manifest. */
  i: number;
  v: Verification;
}

/** The system has brought a file onto the disk by then, in milliseconds. */
const longestWriteBack = 120_000;
/** A file of so many bytes is brought there at once: for smaller ones that would take longer than fetching them. */
const longFile = 16 * 1024 * 1024;

/** Adds lines to the log of a job. After a power cut it may lack the newest, but none of a long file. */
export class CompletionLog implements AsyncDisposable {
  readonly #file: FileHandle;

  private constructor(file: FileHandle) {
    this.#file = file;
  }

  /** `refuted` are the places in the manifest of files that the log names wrongly. */
  static async open(path: string, refuted: readonly number[]): Promise<CompletionLog> {
    const file = await open(path, 'a', 0o600);
    // The last line may be torn. An empty one says nothing.
    await file.appendFile(['', ...refuted.map((i) => JSON.stringify({ i })), ''].join('\n'));
    return new CompletionLog(file);
  }

  async add({ index, entry }: ManifestEntry, path: string, v: Verification): Promise<void> {
    const { key, size, eTag } = entry;
    const isLong = size >= longFile;
    if (isLong) {
      await using file = await open(path, 'r+');
      await file.datasync();
    }
    const completion: Completion = { i: index, key, size, eTag, v };
    this.#append(completion);
    if (isLong) await this.#file.datasync();
  }

  /** So much of an unfinished file outlasts a power cut. */
  addFlushed({ index: i }: ManifestEntry, flushed: number): void {
    this.#append({ i, flushed });
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.#file.close();
  }

  /** At once: to wait for a turn can take longer than fetching a small object. */
  #append(line: object): void {
    appendFileSync(this.#file.fd, `${JSON.stringify(line)}\n`);
  }
}

/** What the log says, compared with the files that are there. */
export class LoggedFiles {
  /** The log's lines, by their entries' places in the manifest. */
  readonly #lines: string[] = [];
  /** How much of unfinished files was on the disk for sure. */
  readonly #flushed = new Map<number, number>();
  /** When the last line was written. */
  readonly #end: number;
  /** Whether there may have been a power cut since; nothing tells it from a normal end of the computer's run. */
  readonly #hasStartedSince: boolean;
  /** The places of the files that are not as the log says. */
  readonly refuted: number[] = [];

  private constructor(end: number) {
    this.#end = end;
    this.#hasStartedSince = end < bootedAt();
  }

  /** There is none before anything was fetched. */
  static async read(path: string): Promise<LoggedFiles> {
    const log = await stat(path).catch(() => undefined);
    const logged = new LoggedFiles(log?.mtimeMs ?? Number.POSITIVE_INFINITY);
    if (!log) return logged;
    for await (const line of readLines(path)) {
      const [, index, flushed] = /^\{"i":(\d+)(?:,"flushed":(\d+))?[,}]/.exec(line) ?? [];
      if (flushed) logged.#flushed.set(Number(index), Number(flushed));
      else if (index) logged.#lines[Number(index)] = line;
    }
    return logged;
  }

  /** How the file at this path was found right, unless it has to be fetched again. */
  async verificationOf({ index, entry }: ManifestEntry, path: string): Promise<Verification | undefined> {
    const line = this.#lines[index];
    if (!line) return undefined;
    const completion = parse(line);
    if (completion && isOf(completion, entry) && (await this.#isThere(path, completion))) return completion.v;
    this.refuted.push(index);
    return undefined;
  }

  /** Leaves of an unfinished file only what is surely the beginning of the object. */
  async trimPartial({ index, entry }: ManifestEntry, path: string): Promise<void> {
    // Without an ETag nobody could tell whether the rest is of the same revision.
    if (entry.eTag && !this.#hasStartedSince) return;
    const sure = (entry.eTag && this.#flushed.get(index)) || 0;
    const partial = await stat(path).catch(() => undefined);
    if (partial && partial.size > sure) await truncate(path, sure);
  }

  async #isThere(path: string, { size, eTag, v }: Completion): Promise<boolean> {
    const file = await stat(path).catch(() => undefined);
    if (file?.size !== size) return false;
    const isOfLastMinutes = file.mtimeMs > this.#end - longestWriteBack && file.mtimeMs <= this.#end;
    // After a power cut a file can be there without its content.
    const isInDoubt = this.#hasStartedSince && isOfLastMinutes && size < longFile;
    if (!isInDoubt) return true;
    return v === 'md5' && (await md5Of(path, size).catch(() => '')) === plainMd5FromETag(eTag);
  }
}

function parse(line: string): Completion | undefined {
  try {
    return JSON.parse(line);
  } catch {
    return undefined;
  }
}

function isOf({ key, size, eTag }: Completion, entry: DownloadEntry): boolean {
  return key === entry.key && size === entry.size && (eTag || '') === (entry.eTag || '');
}

async function md5Of(path: string, length: number): Promise<string | undefined> {
  await using file = await open(path);
  const { digests } = startReading({ fd: file.fd, length, md5: true, sha256: false });
  return (await digests).md5;
}
