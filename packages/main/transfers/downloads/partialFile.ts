import { hash } from 'node:crypto';
import { constants } from 'node:fs';
import { type FileHandle, lstat, open } from 'node:fs/promises';
import { hasCode } from '../../errors/awsErrors.ts';
import { type RunningReading, startReading } from '../multipart/hashing/hashThreads.ts';

/** How often what has been written is also brought onto the disk, in milliseconds. */
const flushInterval = 5000;
/** In bytes. A thread takes longer to start than this takes to hash. */
const smallFile = 1024 * 1024;

export interface PartialFileEvents {
  /** So many bytes were added. */
  onBytes?: ((length: number) => void) | undefined;
  /** So many bytes from the file's start outlast a power cut. */
  onFlushed?: ((length: number) => void) | undefined;
}

/** The growing file of a download: at any moment the beginning of the object, without a gap. */
export class PartialFile {
  readonly #handle: FileHandle;
  readonly #events: PartialFileEvents;
  #length: number;
  #lastFlush: number;
  /** The flush under way, or the one that failed. */
  #flushing: Promise<void> | undefined;
  /** So many bytes are on the disk for sure. */
  #flushed = 0;
  #md5: { reading: RunningReading; restart(): void } | undefined;

  private constructor(handle: FileHandle, length: number, events: PartialFileEvents) {
    this.#handle = handle;
    this.#length = length;
    this.#events = events;
    // What an earlier attempt has left is brought onto the disk at once.
    this.#lastFlush = length > 0 ? Number.NEGATIVE_INFINITY : performance.now();
  }

  /** Opens the file to go on at its end, from its start when it is longer than the object. */
  static async open(
    path: string,
    { size, mode }: { size: number; mode?: number | undefined },
    events: PartialFileEvents,
  ): Promise<PartialFile> {
    return await PartialFile.take(await openUnled(path, mode), size, events);
  }

  /** Goes on at the end of a file that is open for reading and writing, as `open` does. */
  static async take(handle: FileHandle, size: number, events: PartialFileEvents): Promise<PartialFile> {
    try {
      const { size: length } = await handle.stat();
      const file = new PartialFile(handle, length, events);
      if (length > size) await file.empty();
      else if (length === 0) events.onFlushed?.(0);
      return file;
    } catch (error) {
      await handle.close();
      throw error;
    }
  }

  get length(): number {
    return this.#length;
  }

  /** For a thread that writes at the end, and says so with `grown`. */
  get fd(): number {
    return this.#handle.fd;
  }

  async append(bytes: Uint8Array): Promise<void> {
    for (let done = 0; done < bytes.length; ) {
      const { bytesWritten } = await this.#handle.write(bytes, done, bytes.length - done, this.#length);
      done += bytesWritten;
      this.grown(this.#length + bytesWritten);
    }
  }

  grown(length: number): void {
    const added = length - this.#length;
    this.#length = length;
    this.#md5?.reading.proceed(length);
    this.#events.onBytes?.(added);
    if (!this.#flushing && performance.now() - this.#lastFlush > flushInterval) {
      // The system reports a failed flush only once, so the last one has to hear of it.
      this.#flushing = this.#bringOntoDisk();
      this.#flushing.catch(() => {});
    }
  }

  async empty(): Promise<void> {
    const restart = this.#md5?.restart;
    await this.#stopHashing();
    await this.#handle.truncate(0);
    this.#length = 0;
    this.#flushed = 0;
    this.#events.onFlushed?.(0);
    restart?.();
  }

  /** Computes the MD5 of the whole file in a thread that follows its end. A small file is read in the end instead. */
  startHashing(size: number, signal?: AbortSignal): void {
    if (size <= smallFile) return;
    const wanted = { fd: this.fd, length: size, md5: true, sha256: false, upTo: this.#length };
    const reading = startReading(wanted, signal);
    // Whoever needs the sum hears of it.
    reading.digests.catch(() => {});
    this.#md5 = { reading, restart: () => this.startHashing(size, signal) };
  }

  /** In hexadecimal digits, once the file is whole. */
  async md5(): Promise<string | undefined> {
    if (this.#md5) return (await this.#md5.reading.digests).md5;
    const bytes = Buffer.allocUnsafe(this.#length);
    const { bytesRead } = await this.#handle.read(bytes, 0, bytes.length, 0);
    return hash('md5', bytes.subarray(0, bytesRead));
  }

  /** Brings all bytes of the file onto the disk, or fails when one of them did not get there. */
  async flush(): Promise<void> {
    await this.#flushing;
    this.#flushing = this.#bringOntoDisk();
    await this.#flushing;
  }

  /** Fails when a flush has failed: the system gives up what it could not write, though the file keeps its length. */
  async close(): Promise<void> {
    await this.#stopHashing();
    try {
      await this.#flushing;
    } catch (error) {
      await this.#handle.truncate(this.#flushed).catch(() => {});
      throw error;
    } finally {
      await this.#handle.close();
    }
  }

  async #bringOntoDisk(): Promise<void> {
    const length = this.#length;
    await this.#handle.datasync();
    this.#flushed = length;
    this.#events.onFlushed?.(length);
    this.#lastFlush = performance.now();
    this.#flushing = undefined;
  }

  async #stopHashing(): Promise<void> {
    this.#md5?.reading.stop();
    await this.#md5?.reading.digests.catch(() => {});
    this.#md5 = undefined;
  }
}

/** Other people may be able to write to the folder, too, so a link is followed only when the user has made it. */
async function openUnled(path: string, mode: number | undefined): Promise<FileHandle> {
  const flags = constants.O_RDWR | constants.O_CREAT;
  try {
    // Windows has no such flag, and lets only administrators make links.
    return await open(path, flags | constants.O_NOFOLLOW, mode);
  } catch (error) {
    if (!hasCode(error, 'ELOOP') || (await lstat(path)).uid !== process.getuid!()) throw error;
    return await open(path, flags, mode);
  }
}
