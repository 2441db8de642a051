import { nameOfOwner } from '@corvane/bridge/connections/leftWork.ts';
import { countEnds, endOfUpload } from '@corvane/bridge/transfers/uploadEnd.ts';
import { type UploadResult, uploadEvents } from '@corvane/bridge/transfers/uploads.ts';
import { push } from '../../../requests/bridge.ts';
import { createTransferId } from '../../transfer-journal/transferId.ts';
import type { UploadServices } from '../uploadServices.ts';
import type { SessionOrder, SessionRecord } from './sessionRecord.ts';
import type { WaitingFile } from './waitingFiles.ts';

/** In one message: a hundred thousand files would hold up the window for seconds. */
const mostFiles = 5000;

/** Tells the window how far an upload session is, and keeps what has become of its files. */
export class SessionReport {
  readonly #services: Pick<UploadServices, 'getMainWindow' | 'transferJournal'>;
  readonly #id: string;
  readonly #order: SessionOrder;
  readonly #results: UploadResult[] = [];
  readonly #counts = countEnds([]);
  /** The bucket's, as soon as it is known. */
  region: string;

  constructor(
    services: Pick<UploadServices, 'getMainWindow' | 'transferJournal'>,
    { id, order }: Pick<SessionRecord, 'id' | 'order'>,
  ) {
    this.#services = services;
    this.#id = id;
    this.#order = order;
    this.region = order.region;
  }

  /** Whether nothing has become of any file yet. */
  get isEmpty(): boolean {
    return this.#results.length === 0;
  }

  /** Adds a file's result. The window hears of it elsewhere, and once more when the session ends. */
  add(result: UploadResult): void {
    if (++this.#counts[endOfUpload(result)] <= mostFiles) this.#results.push(result);
  }

  /** A file's turn is near. So many others are not told of yet. */
  queued(s3Key: string, filePath: string, { size, fileCount }: { size: number; fileCount: number }): void {
    push(this.#services.getMainWindow()?.page, uploadEvents.onUploadProgress, {
      s3Key,
      filePath,
      transferredBytes: 0,
      totalBytes: size || 0,
      statusMessage: 'Queued for upload...',
      ahead: { requestId: this.#id, fileCount },
      ...this.#context,
    });
  }

  /** These files were cancelled before their turn; of most, the window has not heard yet. */
  canceled(files: readonly { s3Key: string; filePath: string }[]): void {
    for (let start = 0; start < files.length; start += mostFiles) {
      push(this.#services.getMainWindow()?.page, uploadEvents.onUploadsCanceled, {
        requestId: this.#id,
        files: files.slice(start, start + mostFiles),
        ...this.#context,
      });
    }
  }

  /** The session rests until its owner is signed in: the files that are not told of wait unseen. */
  rests(files: Iterable<Pick<WaitingFile, 's3Key' | 'filePath'>>): void {
    const page = this.#services.getMainWindow()?.page;
    for (const { s3Key, filePath } of files) {
      push(page, uploadEvents.onUploadFileComplete, {
        s3Key,
        filePath,
        success: false,
        paused: true,
        waitsFor: nameOfOwner(this.#order.owner),
        ahead: { requestId: this.#id, fileCount: 0 },
        ...this.#context,
      });
    }
  }

  /** Lists a paused file among the transfers, where the user finds it after a restart. */
  paused({ s3Key, error }: UploadResult, localPath: string, onlyIfFree: boolean): void {
    const { bucketName, owner } = this.#order;
    this.#services.transferJournal.recordTransfer({
      id: createTransferId('upload', bucketName, s3Key),
      direction: 'upload',
      status: 'interrupted',
      bucket: bucketName,
      key: s3Key,
      region: this.region,
      ...owner,
      localPath,
      transferredBytes: 0,
      totalBytes: 0,
      resumable: true,
      onlyIfFree: onlyIfFree || undefined,
      error,
    });
  }

  /** The session has ended; a stopped one has not succeeded. */
  ended(isStopped: boolean): void {
    const { error, canceled, paused } = this.#counts;
    push(this.#services.getMainWindow()?.page, uploadEvents.onUploadSessionComplete, {
      requestId: this.#id,
      overallSuccess: error + canceled + paused === 0 && !isStopped,
      isStopped,
      counts: this.#counts,
      results: this.#results,
      ...this.#context,
    });
  }

  get #context() {
    const { bucketName, owner } = this.#order;
    return { bucketName, profileName: owner.profileName, region: this.region, owner };
  }
}
