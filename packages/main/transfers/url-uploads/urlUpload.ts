import { once } from 'node:events';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { shownAddress } from '@corvane/bridge/transfers/shownAddress.ts';
import type { UploadResult } from '@corvane/bridge/transfers/uploads.ts';
import { isSameOwner, refuseOtherOwner } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { type FileUpload, type FileUploads, outcomes, type StopReason } from '../uploads/fileUploads.ts';
import type { UploadServices } from '../uploads/uploadServices.ts';
import { uploadSingleFile } from '../uploads/uploadSingleFile.ts';
import { forgetUrlUpload } from './forgetUrlUpload.ts';
import { reconcileStagedUrlCommit } from './reconcileStagedUrlCommit.ts';
import type { UrlSpoolRecord } from './spoolRecord.ts';
import { transferIdOf, UrlUploadReport } from './urlUploadReport.ts';

/** What a user has asked for just now. */
export type AskedUpload = Pick<FileUpload, 'sessionId' | 'isWanted'>;

const isUnclear = {
  success: false,
  paused: true,
  error: 'S3 does not tell whether the file has arrived already. Retry to upload it.',
} as const;

/** One upload from the web that is under way, from the question whether it may replace an object to its end. */
export class UrlUpload {
  readonly owner: Owner;
  readonly #services: UploadServices;
  readonly #files: FileUploads;
  #record: UrlSpoolRecord | undefined;
  #stopAsked: StopReason | undefined;
  readonly #stop = new AbortController();

  constructor(services: UploadServices, files: FileUploads, owner: Owner) {
    this.#services = services;
    this.#files = files;
    this.owner = owner;
  }

  /** Whether the upload's source is being read. */
  get isFetching(): boolean {
    return this.#record !== undefined && this.#services.urlStagings.isActive(this.#record.id);
  }

  /** What has been sent to S3 already ends by itself. */
  get isActive(): boolean {
    return !this.#stopAsked || this.isFetching;
  }

  /** Returns when the source is not read any more. What is being sent to S3 is stopped like any file's upload. */
  async stop(how: StopReason): Promise<void> {
    if (how === 'cancel') this.#stopAsked = how;
    else this.#stopAsked ??= how;
    this.#stop.abort();
    if (this.#record) await this.#services.urlStagings.stop(this.#record.id, how);
  }

  /** What the work comes to; fails as soon as the upload is to stop. */
  async unlessStopped<Result>(work: Promise<Result>): Promise<Result> {
    const { signal } = this.#stop;
    const stopped = signal.aborted ? Promise.resolve() : once(signal, 'abort');
    const refuse = () => Promise.reject(new Error(outcomes.cancel.error));
    return await Promise.race([stopped.then(refuse), work]);
  }

  /** Fetches the source of a stored record, sends it to S3, and tells what has become of it. It never fails. */
  async run(record: UrlSpoolRecord, asked?: AskedUpload): Promise<UploadResult> {
    this.#record = record;
    const { bucketName, s3Key, region, url } = record;
    const upload: FileUpload = {
      ...asked,
      bucketName,
      s3Key,
      region,
      owner: this.owner,
      filePath: this.#services.urlRecords.spoolPathOf(record.id),
      shownAs: shownAddress(url),
    };
    const report = new UrlUploadReport(this.#services, upload, record);
    const result = await this.#fetchAndSend(record, upload, report).catch((error) =>
      this.#endUnsent(upload, report, { success: false, error: messageOf(error) || 'URL upload failed' }),
    );
    this.#settle(record, result);
    report.ended(result);
    return result;
  }

  async #fetchAndSend(
    record: UrlSpoolRecord,
    upload: FileUpload,
    report: UrlUploadReport,
  ): Promise<UploadResult> {
    const { bucketName, s3Key, onlyIfFree } = record;
    const { clients, identity, urlStagings } = this.#services;
    const end = (result: Omit<UploadResult, 's3Key'>, isResumable?: boolean) =>
      this.#endUnsent(upload, report, result, isResumable);

    const commit = await reconcileStagedUrlCommit({
      client: clients.getClient(),
      record,
      spoolPath: upload.filePath,
      signal: this.#stop.signal,
    });
    if (this.#stopAsked) return end(outcomes[this.#stopAsked]);
    if (commit === 'committed') return end({ success: true, location: `s3://${bucketName}/${s3Key}` });
    if (commit === 'unknown' && !upload.isWanted) return end(isUnclear);

    const staged = await urlStagings.stage(record, (progress) => report.progress(progress));
    if (this.#stopAsked) return end(outcomes[this.#stopAsked]);
    if (staged.outcome === 'failed') {
      if (staged.needsLink) this.#change({ needsLink: true });
      return end({ success: false, error: staged.error }, staged.resumable);
    }
    const current = identity.currentOwner();
    if (staged.outcome !== 'staged' || !isSameOwner(this.owner, current)) {
      // The upload's owner goes on with it after the next sign-in.
      return end({
        ...outcomes.suspend,
        error: refuseOtherOwner(this.owner, current) ?? outcomes.suspend.error,
      });
    }
    return await uploadSingleFile(this.#services, this.#files, upload, {
      id: transferIdOf(record),
      localPath: upload.shownAs,
      resumable: true,
      contentType: staged.contentType,
      contentEncoding: staged.contentEncoding,
      ifNoneMatch: onlyIfFree ? '*' : undefined,
    });
  }

  /** Tells how the upload has ended without anything being sent. */
  #endUnsent(
    upload: FileUpload,
    report: UrlUploadReport,
    end: Omit<UploadResult, 's3Key'>,
    isResumable = !end.success && !end.manuallyCanceled,
  ): UploadResult {
    const result = { s3Key: upload.s3Key, ...end };
    report.unsent(result, isResumable);
    return this.#files.tell(upload, result);
  }

  /** Notes down what is to become of the record. */
  #settle({ id }: UrlSpoolRecord, result: UploadResult): void {
    const { success, manuallyCanceled, paused, preconditionFailed } = result;
    if (success) forgetUrlUpload(this.#services.urlRecords, id, 'completed');
    else if (manuallyCanceled || this.#stopAsked === 'cancel') {
      forgetUrlUpload(this.#services.urlRecords, id, 'canceled');
    } else if (paused && this.#stopAsked === 'pause') this.#change({ status: 'paused' });
    // Whoever tries again wants to replace the object. Nothing else may do so.
    else if (preconditionFailed) this.#change({ status: 'paused', onlyIfFree: false });
  }

  #change(changes: Partial<UrlSpoolRecord>): void {
    const { urlRecords } = this.#services;
    const record = this.#record && urlRecords.get(this.#record.id);
    try {
      if (record) urlRecords.save({ ...record, ...changes, updatedAt: new Date().toISOString() });
    } catch (error) {
      console.warn('[urlUploads] A record could not be changed:', messageOf(error));
    }
  }
}
