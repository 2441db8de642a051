import { createHash } from 'node:crypto';
import { mkdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { uptime } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { renamePatiently } from '../../disk/renamePatiently.ts';
import { downloadPartialPaths } from './partialPaths.ts';
import { type DownloadResumeMetadata, parseDownloadResumeMetadata } from './resumePlan.ts';

/** Where the state of a download to this destination is kept; beside the file when there is no folder for it. */
export function singleObjectResumeStatePath(destination: string, stateFolder?: string): string {
  if (!stateFolder) return downloadPartialPaths(destination).metadataPath;
  const name = createHash('sha256').update(resolve(destination)).digest('hex').slice(0, 40);
  return join(stateFolder, `${name}.json`);
}

/** Removes all that is left of an unfinished download. */
export async function discardSingleObjectDownload(destination: string, stateFolder?: string): Promise<void> {
  const { partialPath, metadataPath } = downloadPartialPaths(destination);
  const paths = [partialPath, singleObjectResumeStatePath(destination, stateFolder), metadataPath];
  await Promise.all(paths.map((path) => rm(path, { force: true })));
}

/** How much of an unfinished download is there. */
export async function partialLengthOf(destination: string): Promise<number> {
  const { partialPath } = downloadPartialPaths(destination);
  return (await stat(partialPath).catch(() => undefined))?.size ?? 0;
}

/** Reads the state of an unfinished download, of this or an earlier version. */
export async function readResumeState(
  destination: string,
  stateFolder?: string,
): Promise<DownloadResumeMetadata | undefined> {
  const read = async (path: string) =>
    parseDownloadResumeMetadata(await readFile(path, 'utf8').catch(() => ''));
  const state =
    (await read(singleObjectResumeStatePath(destination, stateFolder))) ??
    (await read(downloadPartialPaths(destination).metadataPath));
  return state && hasRunSince(state.bootedAt) ? { ...state, flushedBytes: undefined } : state;
}

/** When the computer was started, as exact as the clock. */
export function bootedAt(): number {
  return Math.round(Date.now() - uptime() * 1000);
}

/**
 * Whether the computer was not started anew since `bootedAt` gave this time. Then the system still has all that was
 * written, whatever has become of the program.
 */
export function hasRunSince(time = 0): boolean {
  return Math.abs(time - bootedAt()) < 10_000;
}

/** The state of a running download. */
export class ResumeState {
  readonly #path: string;
  readonly #metadata: DownloadResumeMetadata;
  /** Settles when all writes so far are done: they go one after the other. */
  #written = Promise.resolve();

  private constructor(path: string, metadata: DownloadResumeMetadata) {
    this.#path = path;
    this.#metadata = { ...metadata, bootedAt: bootedAt() };
  }

  static async start(
    destination: string,
    stateFolder: string | undefined,
    metadata: DownloadResumeMetadata,
  ): Promise<ResumeState> {
    const path = singleObjectResumeStatePath(destination, stateFolder);
    await mkdir(dirname(path), { recursive: true });
    const state = new ResumeState(path, metadata);
    await state.#write();
    const { metadataPath } = downloadPartialPaths(destination);
    if (path !== metadataPath) await rm(metadataPath, { force: true });
    return state;
  }

  /** So many bytes outlast a power cut now. A failed write only means that the next download has more to do. */
  flushed(flushedBytes: number): void {
    if (flushedBytes === this.#metadata.flushedBytes) return;
    this.#metadata.flushedBytes = flushedBytes;
    this.#written = this.#written.then(() => this.#write()).catch(() => {});
  }

  /** Settles when all has been written. */
  async settled(): Promise<void> {
    await this.#written;
  }

  async remove(): Promise<void> {
    await this.#written;
    await rm(this.#path, { force: true });
  }

  /** Writes in one step: a record that was cut off would cost all that has arrived. */
  async #write(): Promise<void> {
    const temporary = `${this.#path}.tmp`;
    // While there is nothing to lose, nothing waits for the disk.
    const flush = Boolean(this.#metadata.flushedBytes);
    await writeFile(temporary, JSON.stringify(this.#metadata), { mode: 0o600, flush });
    await renamePatiently(temporary, this.#path);
  }
}
