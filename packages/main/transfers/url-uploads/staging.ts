import { messageOf } from '../../errors/messageOf.ts';
import { fillSpool, type SourceServices } from './fillSpool.ts';
import { forgetUrlUpload } from './forgetUrlUpload.ts';
import { isTerminalUrlSourceError, SourceFailure } from './sourceFailure.ts';
import { explainSpoolFailure, spoolLength } from './spoolFile.ts';
import type { UrlSpoolRecord, UrlSpoolRecords } from './spoolRecord.ts';
import { type StagingProgress, StagingReport } from './stagingReport.ts';

export type StagingResult =
  | ({ outcome: 'staged'; spoolPath: string; totalBytes: number } & Pick<
      UrlSpoolRecord,
      'contentType' | 'contentEncoding'
    >)
  | { outcome: 'canceled' | 'paused' | 'suspended' }
  /** `needsLink`: the server wants another address, as this one has expired or is refused. */
  | { outcome: 'failed'; error: string; resumable: boolean; needsLink?: true };

/** How fetching a source stops. "suspend" lets it go on at the next start. */
export type StagingStop = 'pause' | 'cancel' | 'suspend';

export interface StagingServices extends SourceServices {
  records: Pick<UrlSpoolRecords, 'save' | 'markTerminal' | 'remove' | 'spoolPathOf'>;
}

/** Fetches one source into its spool, from the moment it is made. */
export class Staging {
  /** Settles when the source is there or fetching it has stopped. Never fails. */
  readonly ended: Promise<StagingResult>;
  readonly #record: UrlSpoolRecord;
  readonly #services: StagingServices;
  readonly #report: StagingReport;
  readonly #spoolPath: string;
  readonly #controller = new AbortController();
  #stop: StagingStop | undefined;

  constructor(
    record: UrlSpoolRecord,
    onProgress: (progress: StagingProgress) => void,
    services: StagingServices,
  ) {
    this.#record = { ...record };
    this.#services = services;
    this.#report = new StagingReport(onProgress, () => this.#record.expectedBytes);
    this.#spoolPath = services.records.spoolPathOf(record.id);
    this.ended = this.#run();
  }

  async stop(how: StagingStop): Promise<void> {
    // The end of the program changes nothing about what the user has decided, and nothing brings back what he cancels.
    if (!this.#stop || this.#stop === 'suspend' || how === 'cancel') this.#stop = how;
    this.#controller.abort();
    await this.ended;
  }

  async #run(): Promise<StagingResult> {
    try {
      const failure = await this.#fill().catch((error) => explainSpoolFailure(error, this.#spoolPath));
      if (this.#stop) return this.#endStopped(this.#stop);
      this.#report.end();
      return failure ? this.#endFailed(failure) : this.#endStaged();
    } catch (error) {
      // The record could not be written.
      return { outcome: 'failed', error: messageOf(error), resumable: true };
    }
  }

  async #fill(): Promise<void> {
    const path = this.#spoolPath;
    const { expectedBytes, status } = this.#record;
    if (status === 'staged' && (await spoolLength(path)) === expectedBytes) return;
    const length = await fillSpool({
      ...this.#services,
      record: this.#record,
      save: (changes) => this.#save(changes),
      spoolPath: path,
      signal: this.#controller.signal,
      onLength: (length) => this.#report.grow(length),
      onOffline: () => this.#report.waitForNetwork(),
    });
    // Someone may have removed or replaced it meanwhile.
    const found = await spoolLength(path);
    if (found !== length) throw new Error(`URL download incomplete (${found}/${length} bytes)`);
  }

  #save(changes: Partial<UrlSpoolRecord>): void {
    Object.assign(this.#record, changes, { updatedAt: new Date().toISOString() });
    this.#services.records.save(this.#record);
  }

  #endStaged(): StagingResult {
    if (this.#record.status !== 'staged') this.#save({ status: 'staged' });
    const { expectedBytes: totalBytes = 0, contentType, contentEncoding } = this.#record;
    return { outcome: 'staged', spoolPath: this.#spoolPath, totalBytes, contentType, contentEncoding };
  }

  #endFailed(failure: unknown): StagingResult {
    const error = messageOf(failure) || 'URL download failed';
    const resumable = !isTerminalUrlSourceError(failure);
    try {
      if (!resumable) this.#save({ status: 'source-error', sourceError: error });
      // The source's address may be mistyped, so only the user tries it again.
      else if (this.#record.flushedBytes === 0) this.#save({ status: 'paused' });
    } catch (cause) {
      console.warn('[urlUploadService] Could not note that a source was given up', cause);
    }
    const needsLink = failure instanceof SourceFailure && failure.needsLink;
    return { outcome: 'failed', error, resumable, ...(needsLink && { needsLink }) };
  }

  #endStopped(how: StagingStop): StagingResult {
    if (how === 'suspend') return { outcome: 'suspended' };
    if (how === 'pause') {
      this.#save({ status: 'paused' });
      return { outcome: 'paused' };
    }
    forgetUrlUpload(this.#services.records, this.#record.id);
    return { outcome: 'canceled' };
  }
}
