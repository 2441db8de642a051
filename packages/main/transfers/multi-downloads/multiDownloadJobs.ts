import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import type { DownloadEntry, MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import type { Shell } from '@corvane/shell';
import { requireOwner, type SignIn } from '../../connections/index.ts';
import { Jobs } from '../../jobs/index.ts';
import { newId } from '../../requests/newId.ts';
import type { ObjectFetcher } from '../downloads/objectFetcher.ts';
import { fitOutputPaths } from './archivePaths.ts';
import { DownloadRun } from './downloadRun.ts';
import { explainFailure } from './jobFailures.ts';
import { JobFiles, makeWorkFolder, type Revisions, removeWorkFolder } from './jobFiles.ts';
import { openJobRows } from './openJobRows.ts';

export interface MultiDownloadServices {
  shell: Pick<Shell, 'records' | 'settings'>;
  identity: Pick<SignIn['identity'], 'currentOwner'>;
  /** For the keys that are signed in now. */
  openFetcher(signal: AbortSignal): ObjectFetcher;
  /** Hears of each change of a job, of its progress now and then. */
  emit(job: MultiDownloadJob): void;
  /** Measures the free space of a folder. */
  freeBytes?: (folder: string) => Promise<number | undefined>;
}

interface NewJob {
  bucketName: string;
  region?: string | undefined;
  entries: DownloadEntry[];
  output: MultiDownloadJob['output'];
  destination: string;
}

const nothingToDownload = 'The selection contains no downloadable objects';

/**
 * Downloads of many objects, each into a ZIP file or a new folder. A job outlasts a pause and the end of the program,
 * and then fetches only what is missing; it never goes on by itself.
 */
export class MultiDownloadJobs extends Jobs<MultiDownloadJob> {
  readonly #services: MultiDownloadServices;
  /** The jobs whose files are being read or changed. */
  readonly #held = new Set<string>();

  constructor(services: MultiDownloadServices) {
    super(openJobRows(services.shell), 'Download job not found.');
    this.#services = services;
    this.#removeLeftovers().catch((error) => {
      console.error('[multiDownloads] Could not look after the downloads of the last run', error);
    });
  }

  /** Keeps the entries on the disk; nothing is downloaded yet. */
  async createJob({ entries, ...wanted }: NewJob): Promise<MultiDownloadJob> {
    if (entries.length === 0) throw new Error(nothingToDownload);
    const now = new Date().toISOString();
    const destination = resolve(wanted.destination);
    const job: MultiDownloadJob = {
      id: newId('mdl'),
      ...wanted,
      ...this.#services.identity.currentOwner(),
      destination,
      replacesFile: existsSync(destination),
      workDir: await makeWorkFolder(wanted.output, destination).catch((error) => {
        throw explainFailure(error, { destination });
      }),
      ...sizeOf(entries),
      completedObjects: 0,
      completedBytes: 0,
      transferredBytes: 0,
      md5VerifiedObjects: 0,
      status: 'queued',
      failures: [],
      createdAt: now,
      updatedAt: now,
    };
    try {
      if (job.output === 'folder') await fitOutputPaths(entries, destination);
      await new JobFiles(job).writeEntries(entries);
      this.rows.add(job);
      return job;
    } catch (error) {
      await removeWorkFolder(job).catch(() => {});
      throw explainFailure(error, job);
    }
  }

  getJob(id: string): MultiDownloadJob {
    return this.require(id);
  }

  /** Begins a job or goes on with it, in the background. */
  start(id: string): MultiDownloadJob {
    const running = this.running.get(id);
    if (running) return running.live.job;
    const job = this.require(id);
    if (job.status === 'completed') throw new Error('This download already finished.');
    requireOwner(job, this.#services.identity.currentOwner());
    this.#refuseHeld(job);
    return this.keep(new DownloadRun(job, { ...this.#services, save: (state) => this.rows.update(state) }));
  }

  /** Gives a job up, and removes what only served to go on with it. */
  async discard(id: string): Promise<void> {
    const job = this.require(id);
    if (this.running.has(id)) throw new Error('Pause the download before discarding it.');
    await this.#withHeld(job, async (files) => {
      await files.discard();
      this.rows.remove([job]);
    });
  }

  /** What is not there yet of a job that does not run, by its place in the manifest. */
  readPending(id: string): Promise<Map<number, DownloadEntry>> {
    return this.#withHeld(this.require(id), async (files) => {
      const { indices } = await files.verify();
      const pending = new Map<number, DownloadEntry>();
      for await (const { index, entry } of files.entries()) {
        if (!indices.has(index)) pending.set(index, entry);
      }
      return pending;
    });
  }

  /** Puts other revisions in the place of entries that are not there yet; null leaves an entry out of the job. */
  async revise(id: string, revisions: Revisions): Promise<void> {
    const job = this.require(id);
    const leftOut = revisions.values().filter((revision) => !revision);
    if ([...leftOut].length >= job.objectCount) throw new Error(nothingToDownload);
    await this.#withHeld(job, (files) => files.revise(revisions));
  }

  /** The program can have ended when a job was completed, but not all removed that it had needed. */
  async #removeLeftovers(): Promise<void> {
    for (const job of this.rows.list()) if (job.status === 'completed') await new JobFiles(job).remove();
  }

  /** Does something with the files of a job that does not run, and does not begin to meanwhile. */
  async #withHeld<Result>(
    job: MultiDownloadJob,
    work: (files: JobFiles) => Promise<Result>,
  ): Promise<Result> {
    if (this.running.has(job.id)) throw new Error('Pause the download first.');
    this.#refuseHeld(job);
    this.#held.add(job.id);
    try {
      return await work(new JobFiles(job));
    } catch (error) {
      throw explainFailure(error, job);
    } finally {
      this.#held.delete(job.id);
    }
  }

  #refuseHeld({ id }: MultiDownloadJob): void {
    if (this.#held.has(id)) throw new Error('This download is being changed. Try again in a moment.');
  }
}

export function sizeOf(
  entries: readonly DownloadEntry[],
): Pick<MultiDownloadJob, 'objectCount' | 'totalBytes'> {
  return { objectCount: entries.length, totalBytes: entries.reduce((sum, { size }) => sum + size, 0) };
}
