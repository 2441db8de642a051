/*
 * Mirrors one upload from the web into two places: the journal, which keeps its row, and the
 * window, which hears events. Creating the report already announces the upload and writes the row,
 * so progress, unsent and ended have something to build on. UrlUpload creates one for a run, feeds
 * it the progress of the fetch and closes with ended. Before that comes unsent, if the run ends
 * without a result from uploadSingleFile.
 */
import { countEnds } from '@corvane/bridge/transfers/uploadEnd.ts';
import { type UploadResult, uploadEvents } from '@corvane/bridge/transfers/uploads.ts';
import { push } from '../../requests/bridge.ts';
import { createTransferId } from '../transfer-journal/transferId.ts';
import type { FileUpload } from '../uploads/fileUploads.ts';
import type { UploadServices } from '../uploads/uploadServices.ts';
import { begunUpload, statusOfEnd } from '../uploads/uploadTransfer.ts';
import type { UrlSpoolRecord } from './spoolRecord.ts';
import type { StagingProgress } from './urlStagings.ts';

/** All runs of one upload share one row in the list of transfers. */
export function transferIdOf({ bucketName, s3Key, createdAt }: UrlSpoolRecord): string {
  // The id rests on createdAt, which UrlUpload carries over whenever it saves a changed record. A
  // new createdAt would begin a second row.
  return createTransferId('upload', bucketName, s3Key, Date.parse(createdAt));
}

/** Tells the window and the list of transfers of one upload from the web, while its source is being fetched. */
export class UrlUploadReport {
  readonly #services: Pick<UploadServices, 'getMainWindow' | 'transferJournal'>;
  readonly #upload: FileUpload;
  readonly #transferId: string;

  constructor(
    services: Pick<UploadServices, 'getMainWindow' | 'transferJournal'>,
    upload: FileUpload,
    record: UrlSpoolRecord,
  ) {
    this.#services = services;
    this.#upload = upload;
    this.#transferId = transferIdOf(record);
    push(this.#page, uploadEvents.onUploadProcessingStarted, {
      itemCount: 1,
      message: 'Preparing URL upload...',
    });
    // A continued upload starts at the bytes already flushed, not at 0. An unknown size is noted
    // as 0.
    services.transferJournal.recordTransfer({
      ...begunUpload(upload),
      id: this.#transferId,
      localPath: upload.shownAs,
      transferredBytes: record.flushedBytes,
      totalBytes: record.expectedBytes ?? 0,
      resumable: true,
    });
  }

  progress(progress: StagingProgress): void {
    const { bucketName, s3Key, owner, shownAs = '' } = this.#upload;
    const { transferredBytes, totalBytes } = progress;
    // Finds the row by its object and endpoint, not by the transfer id.
    this.#services.transferJournal.updateActiveTransferProgress(
      'upload',
      bucketName,
      s3Key,
      transferredBytes,
      totalBytes,
      owner.endpoint,
    );
    // The window gets the shown address as filePath, because upload.filePath is the path of the
    // spool.
    push(this.#page, uploadEvents.onUploadProgress, {
      ...progress,
      ...this.#context,
      s3Key,
      filePath: shownAs,
      isPseudoProgress: false,
    });
  }

  /** The upload has ended without sending anything to S3. */
  unsent(result: UploadResult, resumable: boolean): void {
    // Paused ends get a completedAt too; status and resumable tell them apart.
    this.#services.transferJournal.updateTransfer(this.#transferId, {
      status: statusOfEnd(result),
      completedAt: new Date().toISOString(),
      error: result.error,
      resumable,
    });
  }

  /** The upload has ended, after the window has heard of its file. */
  ended(result: UploadResult): void {
    push(this.#page, uploadEvents.onUploadSessionComplete, {
      ...this.#context,
      overallSuccess: result.success,
      counts: countEnds([result]),
      results: [result],
    });
  }

  get #page() {
    return this.#services.getMainWindow()?.page;
  }

  get #context() {
    const { bucketName, region, owner } = this.#upload;
    return { bucketName, region, owner, profileName: owner.profileName };
  }
}
