/*
 * Runs one job of many objects and keeps its state up to date for the window and the disk. After
 * verifying what is there, it checks the free space, lets several lanes fetch the rest, and then
 * decides between paused, interrupted, failed and completed. All changes go through one method
 * that replaces `job` and holds back frequent messages and saves, while changes of state pass at
 * once. A stop and an error that concerns all objects both abort the same signal; `#stopReason`
 * and `#failure` tell them apart afterwards.
 */
import { dirname } from 'node:path';
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import { hasCode } from '../../awsErrors.ts';
import { messageOf } from '../../messageOf.ts';
import { defaultFreeBytes } from '../downloads/freeBytes.ts';
import type { ObjectFetcher } from '../downloads/objectFetcher.ts';
import { describeFailure, endsAll } from './jobFailures.ts';
import { JobFiles, type Verified } from './jobFiles.ts';
import type { ManifestEntry } from './manifest.ts';

export interface JobRunServices {
  openFetcher(signal: AbortSignal): ObjectFetcher;
  emit(job: MultiDownloadJob): void;
  save(job: MultiDownloadJob): void;
  freeBytes?: (folder: string) => Promise<number | undefined>;
}

/** How many objects are fetched side by side. */
const lanes = 4;
/**
 * Limits only the list of failures. Objects beyond it still count as missing, so the run does not
 * pass for completed.
 */
const mostFailures = 200;
/** In milliseconds. */
const emitInterval = 250;
/**
 * Longer than the interval for messages, so that progress looks smooth without a write for each
 * step.
 */
const saveInterval = 1000;

/** One run of a job, from its start or resume until it has stopped. */
export class JobRun {
  /** As it is now. It is replaced with each change. */
  job: MultiDownloadJob;
  /** Never fails: what went wrong is in the job. */
  readonly ended: Promise<void>;
  readonly #services: JobRunServices;
  readonly #files: JobFiles;
  readonly #abort = new AbortController();
  #stopReason: 'pause' | 'shutdown' | undefined;
  /** What has ended the run for all objects. */
  #failure: unknown;
  /**
   * Zero, here and for the last save, means that the next change is due at once.
   */
  #lastEmit = 0;
  #lastSave = 0;

  constructor(job: MultiDownloadJob, services: JobRunServices) {
    this.job = job;
    this.#services = services;
    this.#files = new JobFiles(job);
    // Saves and emits before the constructor returns, so `save` and `emit` are called while the
    // caller does not yet have the run.
    this.#enter({ status: 'running', error: undefined, failures: [] });
    this.ended = this.#run().catch((error) => {
      this.#enter({ status: 'failed', error: messageOf(error) || 'Download failed' });
    });
  }

  /** Settles when nothing of it runs any more. */
  stop(reason: 'pause' | 'shutdown'): Promise<void> {
    // The first reason stays: a job that is paused and then meets a shutdown ends as paused.
    this.#stopReason ??= reason;
    this.#abort.abort();
    return this.ended;
  }

  async #run(): Promise<void> {
    const verified = await this.#files.verify();
    const { indices, bytes, md5Verified } = verified;
    this.#enter({
      completedObjects: indices.size,
      completedBytes: bytes,
      transferredBytes: bytes,
      md5VerifiedObjects: md5Verified,
    });
    await this.#checkFreeSpace(verified);
    if (indices.size < this.job.objectCount) await this.#fetchAll(indices);
    // Comes before the failure and the missing objects, since a stopped run nearly always lacks
    // some. A stop during `verify` also ends up here, as the lanes return at their first object.
    if (this.#stopReason) {
      const error = 'Stopped before finishing. Resume continues from the verified objects.';
      this.#enter(this.#stopReason === 'pause' ? { status: 'paused' } : { status: 'interrupted', error });
      return;
    }
    // Thrown only now, when all lanes have ended, and turned into the failed state by the
    // constructor.
    if (this.#failure) throw this.#failure;
    const missing = this.job.objectCount - this.job.completedObjects;
    if (missing > 0) {
      const noZip = this.job.output === 'zip' ? 'No ZIP was written. ' : '';
      throw new Error(
        `${inThousands(missing)} object(s) could not be downloaded and verified. ${noZip}Resume retries only the remaining objects.`,
      );
    }
    // The counts say what was fetched, this what is on the disk: a file removed or cut short in
    // the meantime is noticed before the job is called completed.
    if ((await this.#files.countWholeFiles()) < this.job.objectCount) {
      throw new Error('Some downloaded objects failed verification on disk. Resume downloads them again.');
    }
    await this.#complete();
  }

  async #checkFreeSpace({ pendingBytes }: Verified): Promise<void> {
    const { output, totalBytes, workDir } = this.job;
    const isZip = output === 'zip';
    const needed = pendingBytes + (isZip ? totalBytes : 0);
    const free = await (this.#services.freeBytes ?? defaultFreeBytes)(workDir);
    // Exactly enough is enough, and an unknown amount does not keep the job from starting.
    if (free === undefined || free >= needed) return;
    const purpose = isZip ? ' (staged objects plus the ZIP)' : '';
    throw new Error(
      `Not enough free disk space: ${inThousands(needed)} bytes are needed${purpose}, ${inThousands(free)} are available.`,
    );
  }

  async #fetchAll(verified: ReadonlySet<number>): Promise<void> {
    const { signal } = this.#abort;
    const fetcher = this.#services.openFetcher(signal);
    // One generator for all lanes: each takes the next object when it is free, so a large one
    // holds up only its own lane.
    const entries = this.#files.entries();
    const lane = async () => {
      for await (const item of entries) {
        if (signal.aborted) return;
        if (!verified.has(item.index)) await this.#fetch(item, fetcher);
      }
    };
    const all = Array.from({ length: lanes }, () => lane().catch((error) => this.#endAll(error)));
    await Promise.all(all);
    // Waits for all lanes first, as they share the fetcher.
    await fetcher.close();
  }

  async #fetch(item: ManifestEntry, fetcher: ObjectFetcher): Promise<void> {
    const { key, size, eTag } = item.entry;
    let received = 0;
    const receive = (length: number) => {
      received += length;
      this.#progress({ transferredBytes: Math.min(this.job.transferredBytes + length, this.job.totalBytes) });
    };
    try {
      // Nobody could tell whether the rest is of the same revision.
      if (!eTag) await this.#files.removePartial(item);
      const finalPath = this.#files.pathOf(item);
      const target = { bucket: this.job.bucketName, key, size, eTag, finalPath };
      const { verification } = await fetcher.fetch(target, { onBytes: receive });
      this.#files.complete(item, verification);
      const { completedObjects, completedBytes, md5VerifiedObjects } = this.job;
      // What an earlier run had received of it counts now, and what was received twice does not.
      receive(size - received);
      this.#progress({
        completedObjects: completedObjects + 1,
        completedBytes: completedBytes + size,
        md5VerifiedObjects: md5VerifiedObjects + (verification === 'md5' ? 1 : 0),
      });
    } catch (error) {
      // After an abort the error comes from the stop and not from the object, so it is not listed.
      if (this.#abort.signal.aborted) return;
      receive(-received);
      if (endsAll(error)) this.#endAll(error);
      else if (this.job.failures.length < mostFailures) {
        this.#progress({ failures: [...this.job.failures, describeFailure(error, key)] });
      }
    }
  }

  /** No other object would fare better. */
  #endAll(error: unknown): void {
    // The first failure is kept, as errors in other lanes may only follow from it. Only a full
    // disk or quota gets a sentence of its own here.
    this.#failure ??= hasCode(error, 'ENOSPC', 'EDQUOT')
      ? new Error(
          `The disk with ${dirname(this.job.destination)} is full. What has arrived is kept: free some space there, then resume the download.`,
          { cause: error },
        )
      : error;
    this.#abort.abort();
  }

  async #complete(): Promise<void> {
    const { totalBytes } = this.job;
    const completedAt = new Date().toISOString();
    await this.#files.remove();
    this.#enter({ status: 'completed', completedAt, transferredBytes: totalBytes, failures: [] });
  }

  /** For what the window and the next start must know at once. */
  #enter(changes: Partial<MultiDownloadJob>): void {
    // Makes both intervals count as over, so this change is saved and emitted without waiting.
    this.#lastEmit = 0;
    this.#lastSave = 0;
    this.#progress(changes);
  }

  #progress(changes: Partial<MultiDownloadJob>): void {
    // A new object each time, so that whoever holds the former state does not see it change.
    this.job = { ...this.job, ...changes };
    const now = performance.now();
    const emits = !this.#lastEmit || now - this.#lastEmit >= emitInterval;
    const saves = !this.#lastSave || now - this.#lastSave >= saveInterval;
    // The change is not lost: it is in `job` and goes out with the next one that is due. For
    // example, 300 ms after both were last done, the job is emitted but not yet saved.
    if (!emits && !saves) return;
    this.job.updatedAt = new Date().toISOString();
    if (saves) {
      this.#lastSave = now;
      this.#services.save(this.job);
    }
    if (emits) {
      this.#lastEmit = now;
      this.#services.emit(this.job);
    }
  }
}

function inThousands(count: number): string {
  // The fixed locale gives 1,234,567 on every system, in keeping with the English sentences around
  // it.
  return count.toLocaleString('en-US');
}
