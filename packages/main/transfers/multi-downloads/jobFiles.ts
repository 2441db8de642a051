import { mkdir, readdir, rm, rmdir, stat, unlink } from 'node:fs/promises';
import { basename, dirname, join, resolve, sep } from 'node:path';
import type { DownloadEntry, MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import { inLanes } from '../../async/inLanes.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { partialPathFor } from '../downloads/partialPaths.ts';
import { partialLengthOf } from '../downloads/resumeState.ts';
import { shortenName } from '../downloads/shortenName.ts';
import { workFolderName } from './archivePaths.ts';
import { CompletionLog, LoggedFiles } from './completionLog.ts';
import { type ManifestEntry, readManifest, writeManifest } from './manifest.ts';

type Job = Omit<MultiDownloadJob, 'status'>;

/** New revisions of entries, by their places in the manifest. */
export type Revisions = ReadonlyMap<number, Pick<DownloadEntry, 'size' | 'eTag'> | null>;

/** What a job downloads, and what of it is on the disk. */
export interface Verified {
  objectCount: number;
  totalBytes: number;
  indices: Set<number>;
  bytes: number;
  md5Verified: number;
}

/** How many files are looked at or removed side by side. */
const fileLanes = 8;

/** Makes the folder in which a job keeps what it needs to go on, and the new folder that it fills, if it does. */
export async function makeWorkFolder(output: Job['output'], destination: string): Promise<string> {
  const parent = dirname(destination);
  await mkdir(parent, { recursive: true });
  if (output === 'folder') {
    if (!(await makeNew(destination))) {
      throw new Error(`${destination} already exists. Choose another folder for the download.`);
    }
    const workDir = join(destination, workFolderName);
    await mkdir(workDir);
    return workDir;
  }
  for (let number = 1; ; number++) {
    const end = `${number > 1 ? ` (${number})` : ''}${workFolderName}`;
    const workDir = join(parent, shortenName(basename(destination), end));
    // A folder that is there is another job's, or the user's.
    if (await makeNew(workDir)) return workDir;
  }
}

/** Undoes that, for a job that has come to nothing. */
export async function removeWorkFolder({ output, destination, workDir }: Job): Promise<void> {
  await rm(workDir, { recursive: true });
  if (output === 'folder') await rmdir(destination);
}

/** Answers whether the folder was not there before. */
async function makeNew(folder: string): Promise<boolean> {
  try {
    await mkdir(folder);
    return true;
  } catch (error) {
    if (hasCode(error, 'EEXIST')) return false;
    throw error;
  }
}

/** The manifest, the log and the fetched objects of a job. */
export class JobFiles {
  readonly #job: Job;
  readonly #manifest: string;
  readonly #log: string;
  readonly #objects: string;
  /** Where the ZIP file grows. */
  readonly unfinishedZip: string;
  /** The whole ZIP file, until it has its place. */
  readonly zip: string;
  #refuted: readonly number[] = [];

  constructor(job: Job) {
    this.#job = job;
    this.#manifest = join(job.workDir, 'manifest.json');
    this.#log = join(job.workDir, 'completed.ndjson');
    this.#objects = join(job.workDir, 'objects');
    this.unfinishedZip = join(job.workDir, 'unfinished.zip');
    this.zip = join(job.workDir, 'whole.zip');
  }

  writeEntries(entries: Iterable<DownloadEntry | null> | AsyncIterable<DownloadEntry | null>): Promise<void> {
    return writeManifest(this.#manifest, this.#job, entries);
  }

  entries(): AsyncGenerator<ManifestEntry> {
    return readManifest(this.#manifest, this.#job.id);
  }

  /** Where the file of an object goes. */
  pathOf({ index, entry }: ManifestEntry): string {
    if (this.#job.output === 'zip') return join(this.#objects, String(index));
    const { destination } = this.#job;
    const path = resolve(destination, entry.archivePath);
    if (path.startsWith(destination + sep)) return path;
    throw new Error(`Refusing to write outside the download folder: ${entry.key}`);
  }

  /** Finds out which objects are there, by the log and the files. */
  async verify(signal?: AbortSignal): Promise<Verified> {
    const logged = await LoggedFiles.read(this.#log);
    const indices = new Set<number>();
    const verified = { objectCount: 0, totalBytes: 0, indices, bytes: 0, md5Verified: 0 };
    await this.#forEach(async (item) => {
      const { size } = item.entry;
      verified.objectCount++;
      verified.totalBytes += size;
      const verification = await logged.verificationOf(item, this.pathOf(item));
      if (verification) {
        indices.add(item.index);
        verified.bytes += size;
        if (verification === 'md5') verified.md5Verified++;
      } else await logged.trimPartial(item, partialPathFor(this.pathOf(item)));
    }, signal);
    this.#refuted = logged.refuted;
    return verified;
  }

  /** To add what is fetched from now on. After `verify`. */
  openLog(): Promise<CompletionLog> {
    return CompletionLog.open(this.#log, this.#refuted);
  }

  /** How much there is of objects that are not whole. */
  async countPartialBytes(signal: AbortSignal): Promise<number> {
    let bytes = 0;
    await this.#forEach(async (item) => {
      bytes += await partialLengthOf(this.pathOf(item));
    }, signal);
    return bytes;
  }

  /** How many files are as long as they should be. */
  async countWholeFiles(signal: AbortSignal): Promise<number> {
    let count = 0;
    await this.#forEach(async (item) => {
      const file = await stat(this.pathOf(item)).catch(() => undefined);
      if (file?.size === item.entry.size) count++;
    }, signal);
    return count;
  }

  /** Puts other revisions in the place of entries, or nothing for null. */
  async revise(revisions: Revisions): Promise<void> {
    const entries = this.entries();
    const removePartial = (item: ManifestEntry) => this.removePartial(item);
    async function* revised() {
      let next = 0;
      for await (const item of entries) {
        for (; next < item.index; next++) yield null;
        next++;
        const revision = revisions.get(item.index);
        // The rest of the file would be of another revision.
        if (revision !== undefined) await removePartial(item);
        yield revision === null ? null : { ...item.entry, ...revision };
      }
    }
    await this.writeEntries(revised());
  }

  /** Forgets what has arrived of an object that is not whole. */
  async removePartial(item: ManifestEntry): Promise<void> {
    await rm(partialPathFor(this.pathOf(item)), { force: true });
  }

  /** Gives the job up, with what has arrived of objects that are not whole. */
  async discard(): Promise<void> {
    if (this.#job.output === 'folder' && (await this.#isOwnFolder())) {
      await this.#forEach((item) => this.removePartial(item).catch(() => {}));
    }
    await this.remove();
  }

  /** Removes what was made to go on, and nothing else. What the user gets stays. */
  async remove(): Promise<void> {
    // The folder is named in a file that anybody could have changed.
    if (!(await this.#isOwnFolder())) return;
    if (this.#job.output === 'zip') {
      const names = await readdir(this.#objects).catch(() => []);
      const fetched = names.filter((name) => /^\d+(\.mirelo-part)?$/.test(name));
      await inLanes(fileLanes, fetched, (name) => unlink(join(this.#objects, name)));
      await rmdir(this.#objects).catch(() => {});
    }
    // The manifest is last, as without it nobody could remove the rest.
    const own = [this.unfinishedZip, this.zip, this.#log, `${this.#manifest}.tmp`, this.#manifest];
    for (const path of own) await rm(path, { force: true });
    await rmdir(this.#job.workDir).catch(() => {});
  }

  async #isOwnFolder(): Promise<boolean> {
    try {
      for await (const _ of this.entries()) return true;
    } catch {}
    return false;
  }

  /** Several at a time. There can be so many that nobody who stops the job should wait for all. */
  async #forEach(work: (item: ManifestEntry) => Promise<void>, signal?: AbortSignal): Promise<void> {
    const entries = this.entries();
    const lane = async () => {
      for await (const item of entries) {
        signal?.throwIfAborted();
        await work(item);
      }
    };
    await Promise.all(Array.from({ length: fileLanes }, lane));
  }
}
