/*
 * Carries one download of many objects from what is already on the disk to its end. Creating a run
 * starts it at once: the files are verified, free space is checked, several lanes fetch what is
 * lacking, and the objects are packed into a ZIP or, for a folder, their files are counted. The
 * steps share the job in `live`, reading what earlier steps have entered there, so their order
 * matters. They report trouble by throwing, and the job's final state then depends on whether
 * somebody had stopped the run.
 */
import { existsSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { type MultiDownloadJob, mostFailures } from '@corvane/bridge/transfers/multiDownload.ts';
import { flushFolder } from '@corvane/shell/storage/replaceFile.ts';
import { defaultFreeBytes } from '../../disk/freeBytes.ts';
import { renamePatiently } from '../../disk/renamePatiently.ts';
import { extractAwsErrorCode, hasCode } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { type JobListeners, type JobRun, LiveJob } from '../../jobs/index.ts';
import { inThousands } from '../../text/inThousands.ts';
import { tooLittleSpace } from '../downloads/errors.ts';
import type { ObjectFetcher } from '../downloads/objectFetcher.ts';
import type { CompletionLog } from './completionLog.ts';
import { describeFailure, endsAll, explainFailure } from './jobFailures.ts';
import { JobFiles } from './jobFiles.ts';
import type { ManifestEntry } from './manifest.ts';
import { packZip } from './zip/packZip.ts';

interface DownloadRunServices extends JobListeners<MultiDownloadJob> {
  openFetcher(signal: AbortSignal): ObjectFetcher;
  freeBytes?: (folder: string) => Promise<number | undefined>;
}

/** How many objects are fetched side by side. */
const lanes = 4;
/**
 * Serves both outputs: a folder with too few files of the right length, and a ZIP whose staged
 * objects are gone or have another size.
 */
const damagedFiles = 'Some downloaded objects failed verification on disk. Resume downloads them again.';

/** One run of a job, from its start or resume until it has stopped. */
export class DownloadRun implements JobRun<MultiDownloadJob> {
  /**
   * Errors of the run end in `#fail`, so the outcome is to be read from the job and not from a
   * rejection.
   */
  readonly ended: Promise<void>;
  readonly live: LiveJob<MultiDownloadJob>;
  readonly #services: DownloadRunServices;
  readonly #files: JobFiles;
  /** What has arrived of all objects, as far as it counts. */
  #received = 0;

  constructor(job: MultiDownloadJob, services: DownloadRunServices) {
    this.#services = services;
    this.live = new LiveJob(job, services);
    this.#files = new JobFiles(job);
    this.live.enter({ status: 'running', error: undefined, failures: [] });
    // `#run` uses `live` and `#files` before its first await, so both must be set by now. A
    // failure recorded in `live` goes before the error thrown, which may be no more than the abort
    // that followed it.
    this.ended = this.#run().catch((error) => this.#fail(this.live.failure ?? error));
  }

  async #run(): Promise<void> {
    const { signal } = this.live;
    const { objectCount, totalBytes, indices, bytes, md5Verified } = await this.#files.verify(signal);
    // The user sees what he saw before, until it is known what there is of unfinished objects.
    this.#received = bytes;
    // Must come before the space check and the fetching, which read these numbers from the job.
    // `completedObjects` starts with what is verified, so that later only new objects are added to
    // it.
    this.live.enter({
      objectCount,
      totalBytes,
      completedObjects: indices.size,
      completedBytes: bytes,
      md5VerifiedObjects: md5Verified,
    });
    await this.#checkFreeSpace();
    if (indices.size < objectCount) await this.#fetchAll(indices);
    if (this.live.job.output === 'zip') await this.#saveZip();
    else if ((await this.#files.countWholeFiles(signal)) < objectCount) throw new Error(damagedFiles);
    await this.#complete();
  }

  /**
   * Example for a ZIP: of 10 GB, 4 GB are verified, so 6 GB are still to come and the ZIP takes
   * another 10 GB, 16 GB in all. If 14 GB are free, the unfinished parts are counted too: with 3
   * GB of them only 13 GB are needed, and the run goes on. That count looks at all objects, so it
   * is left until the simple sum does not fit. Without a known amount of free space nothing is
   * refused.
   */
  async #checkFreeSpace(): Promise<void> {
    const { output, totalBytes, completedBytes, workDir } = this.live.job;
    const isZip = output === 'zip';
    let needed = totalBytes - completedBytes + (isZip && !existsSync(this.#files.zip) ? totalBytes : 0);
    const free = await (this.#services.freeBytes ?? defaultFreeBytes)(workDir);
    if (free === undefined || free >= needed) return;
    needed -= await this.#files.countPartialBytes(this.live.signal);
    if (free >= needed) return;
    throw tooLittleSpace(needed, free, isZip ? ' (staged objects plus the ZIP)' : '');
  }

  /** Fails unless all are there in the end. */
  async #fetchAll(verified: ReadonlySet<number>): Promise<void> {
    const { signal } = this.live;
    // An earlier ZIP file was made of other files.
    await rm(this.#files.zip, { force: true });
    // Opened after `verify`, which finds the log entries that no longer hold. It is closed when
    // this method is left, also by an error.
    await using log = await this.#files.openLog();
    const fetcher = this.#services.openFetcher(signal);
    // The lanes share this one generator. It answers their requests in turn, so no object goes to
    // two lanes.
    const entries = this.#files.entries();
    const lane = async () => {
      for await (const item of entries) {
        if (signal.aborted) return;
        if (!verified.has(item.index)) await this.#fetch(item, fetcher, log);
      }
    };
    const all = Array.from({ length: lanes }, () => lane().catch((error) => this.live.endAll(error)));
    await Promise.all(all);
    await fetcher.close();
    // A run that was aborted leaves here, before the objects it did not get to are reported as
    // failed downloads.
    signal.throwIfAborted();
    const missing = this.live.job.objectCount - this.live.job.completedObjects;
    if (missing === 0) return;
    const noZip = this.live.job.output === 'zip' ? 'No ZIP was written. ' : '';
    throw new Error(
      `${inThousands(missing)} object(s) could not be downloaded and verified. ${noZip}Resume retries only the remaining objects.`,
    );
  }

  async #fetch(item: ManifestEntry, fetcher: ObjectFetcher, log: CompletionLog): Promise<void> {
    const { key, size, eTag } = item.entry;
    let received = 0;
    const receive = (length: number) => {
      received += length;
      this.#received += length;
      // Only the number shown is capped; `#received` keeps the true sum. With 100 bytes in total
      // and 110 received, 100 are shown, and taking back 30 gives 80 and not 70.
      const transferredBytes = Math.min(this.#received, this.live.job.totalBytes);
      this.live.progress({ transferredBytes, error: undefined });
    };
    try {
      const finalPath = this.#files.pathOf(item);
      const target = { bucket: this.live.job.bucketName, key, size, eTag, finalPath };
      const { verification } = await fetcher.fetch(target, {
        onResume: receive,
        onBytes: receive,
        onFlushed: (length) => log.addFlushed(item, length),
        // The next bytes to arrive clear this message, as `receive` sets `error` to undefined.
        onOffline: () => this.live.enter({ error: 'Waiting for the network…' }),
      });
      // Without its log a job would go on for nothing.
      await log.add(item, finalPath, verification).catch((error) => this.live.endAll(error));
      // Read only after the log has been written, with no await before the new counts are set.
      // Otherwise two lanes could start from the same count and one object would be lost from it.
      const { completedObjects, completedBytes, md5VerifiedObjects } = this.live.job;
      // What was received twice does not count.
      receive(size - received);
      this.live.progress({
        completedObjects: completedObjects + 1,
        completedBytes: completedBytes + size,
        md5VerifiedObjects: md5VerifiedObjects + (verification === 'md5' ? 1 : 0),
      });
    } catch (error) {
      // Once the run is aborted, an error says nothing about this object, so it is not listed as a
      // failure.
      if (this.live.signal.aborted) return;
      // Takes back what this object had added, so that the sum holds only objects that are done or
      // under way.
      receive(-received);
      if (endsAll(error)) this.live.endAll(error);
      else if (this.live.job.failures.length < mostFailures) {
        // Beyond the limit an object is no longer listed, but it still lacks in
        // `completedObjects`, and so the run fails all the same.
        this.live.progress({ failures: [...this.live.job.failures, describeFailure(error, key)] });
      }
    }
  }

  /**
   * A stop is looked at before the error, because stopping is itself what makes the steps throw.
   */
  #fail(error: unknown): void {
    if (this.live.stopReason === 'pause') this.live.enter({ status: 'paused', error: undefined });
    else if (this.live.stopReason) {
      const message = 'Stopped before finishing. Resume continues from the verified objects.';
      // The status is `packaging` only once all objects are fetched, so there is no need to tell
      // the user about remaining ones.
      const isFetched = this.live.job.status === 'packaging';
      this.live.enter({ status: 'interrupted', error: isFetched ? undefined : message });
    } else {
      const message = messageOf(explainFailure(error, this.live.job)) || 'Download failed';
      this.live.enter({ status: 'failed', error: message });
    }
  }

  /** The old file stays until the new one is whole. */
  async #saveZip(): Promise<void> {
    const { destination } = this.live.job;
    const { unfinishedZip, zip } = this.#files;
    this.live.enter({ status: 'packaging', packedBytes: 0 });
    // A whole ZIP left by an earlier run is used as it is. It got its name only after packing had
    // succeeded, so its being there is proof enough that it was finished.
    if (!existsSync(zip)) {
      try {
        await packZip(this.live.job, unfinishedZip, {
          signal: this.live.signal,
          onProgress: (packedBytes) => this.live.progress({ packedBytes }),
        });
      } catch (error) {
        await rm(unfinishedZip, { force: true });
        throw hasCode(error, 'ENOENT', 'SizeMismatch') ? new Error(damagedFiles, { cause: error }) : error;
      }
      await renamePatiently(unfinishedZip, zip);
    }
    // Must be worked out before `replacesFile` is set below. The first time, an unexpected file
    // stops the run; after a resume the flag is set, and the file that is still there is replaced.
    const hasCome = !this.live.job.replacesFile && existsSync(destination);
    // From here on a file there is the new one, or one that the user has been told of.
    this.live.enter({ replacesFile: true });
    if (hasCome) {
      throw new Error(
        `${destination} has come meanwhile and was not replaced. The new ZIP file is ready: move the other one away if you need it, then resume the download to finish.`,
      );
    }
    try {
      await renamePatiently(zip, destination);
    } catch (error) {
      // The whole ZIP stays in the work folder, so a resume only has to move it.
      const code = extractAwsErrorCode(error);
      const message = `${destination} is in use or can't be replaced (${code}). The new ZIP file is ready: close the old one in any app that has it open, then resume the download to finish.`;
      throw new Error(message, { cause: error });
    }
    await flushFolder(dirname(destination));
  }

  async #complete(): Promise<void> {
    const completedAt = new Date().toISOString();
    const { totalBytes } = this.live.job;
    const completed = { status: 'completed' as const, completedAt, transferredBytes: totalBytes };
    // Were the program to end here, the next one must not fetch again what is already removed.
    this.#services.save({ ...this.live.job, ...completed });
    // Files left behind cost only disk space, so a failed removal is logged and the job still
    // counts as completed.
    await this.#files.remove().catch((error) => {
      console.warn(`[multiDownloads] ${this.live.job.workDir} could not be removed`, error);
    });
    this.live.enter(completed);
  }
}
