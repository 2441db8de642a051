import { type UploadResult, uploadEvents } from '@corvane/bridge/transfers/uploads.ts';
import { push } from '../../../requests/bridge.ts';
import { createTransferId } from '../../transfer-journal/transferId.ts';
import type { UploadServices } from '../uploadServices.ts';
import type { SessionOrder, SessionRecord } from './sessionRecord.ts';

/** Of each kind: a message with a hundred thousand of them would hold up the window for seconds. */
const mostResults = 5000;

/** Tells the window how far an upload session is, and keeps what has become of its files. */
export class SessionReport {
  readonly #services: Pick<UploadServices, 'getMainWindow' | 'transferJournal'>;
  readonly #id: string;
  readonly #order: SessionOrder;
  readonly #results: UploadResult[] = [];
  #successes = 0;
  #skipped = 0;
  #others = 0;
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
    const count = result.skipped ? ++this.#skipped : result.success ? ++this.#successes : ++this.#others;
    if (count <= mostResults) this.#results.push(result);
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
    push(this.#services.getMainWindow()?.page, uploadEvents.onUploadSessionComplete, {
      requestId: this.#id,
      overallSuccess: this.#others === 0 && !isStopped,
      results: this.#results,
      ...this.#context,
    });
  }

  get #context() {
    const { bucketName, owner } = this.#order;
    return { bucketName, profileName: owner.profileName, region: this.region, owner };
  }
}
