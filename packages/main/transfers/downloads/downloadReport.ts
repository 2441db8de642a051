/*
 * Turns the course of one download into messages for a page and changes to one row of the transfer
 * journal. The constructor takes over the row of an earlier try if there is one, `start` records
 * the row, `progress` refreshes both sides at their own pace, and `complete` or `fail` ends both
 * through `#end`. The byte counts and the row's id are shared state: `#push` and `#updateRow` read
 * them, so they are set before these are called. A past version never gets an id, so its row
 * updates do nothing while the page still hears everything.
 */
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { type DownloadProgress, downloadEvents } from '@corvane/bridge/transfers/downloads.ts';
import type { TransferJournalEntry } from '@corvane/bridge/transfers/transferList.ts';
import type { Page } from '@corvane/shell';
import type { S3ClientManager, SignIn } from '../../connections/index.ts';
import { push } from '../../requests/bridge.ts';
import { createTransferId } from '../transfer-journal/transferId.ts';
import type { TransferJournal } from '../transfer-journal/transferJournal.ts';

/** An object, and where it is to be saved. */
export interface DownloadAddress {
  bucket: string;
  key: string;
  /** Of a past version. */
  versionId?: string | undefined;
  filePath: string;
}

export interface ReportServices {
  clients: Pick<S3ClientManager, 'regionOf'>;
  identity: Pick<SignIn['identity'], 'currentOwner'>;
  transferJournal: TransferJournal;
}

/** In milliseconds. */
const progressInterval = 250;
const journalInterval = 1000;

/** What the list of transfers tells of the last download of this object to this file. */
export function findEarlierDownload(
  transferJournal: TransferJournal,
  { bucket, key, filePath }: DownloadAddress,
): TransferJournalEntry | undefined {
  // The first row that fits is taken, so the answer depends on the order of the list. Paths are
  // compared as plain strings: another spelling of the same path finds nothing.
  return transferJournal
    .listTransfers()
    .find(
      (row) =>
        row.direction === 'download' &&
        row.bucket === bucket &&
        row.key === key &&
        row.localPath === filePath &&
        !row.origin,
    );
}

/** Tells the window how a download stands, and the list of transfers, which has none of past versions. */
export class DownloadReport {
  readonly #address: DownloadAddress;
  readonly #page: Pick<Page, 'send'>;
  readonly #services: ReportServices;
  readonly #owner: Owner | undefined;
  #transferId: string | undefined;
  #bytes = 0;
  #totalBytes = 0;
  /**
   * Lower than any clock value, so the first `progress` is pushed at once.
   */
  #lastPush = Number.NEGATIVE_INFINITY;
  #lastRow = 0;

  /** Another try of an earlier download goes on with its row, and does so at once. */
  constructor(address: DownloadAddress, page: Pick<Page, 'send'>, services: ReportServices) {
    this.#address = address;
    this.#page = page;
    this.#services = services;
    // Read once, here. A row recorded by a later `start` names the owner of this moment, even if
    // someone else has signed in meanwhile.
    this.#owner = services.identity.currentOwner();
    const earlier = address.versionId ? undefined : findEarlierDownload(services.transferJournal, address);
    if (!earlier) return;
    this.#transferId = earlier.id;
    this.#bytes = earlier.transferredBytes;
    this.#totalBytes = earlier.totalBytes;
    this.#updateRow({ status: 'active', error: undefined, completedAt: undefined });
  }

  /** Of the download's row; none before its first start, nor of a past version. */
  get transferId(): string | undefined {
    return this.#transferId;
  }

  start(totalBytes: number, resumeOffset: number): void {
    const { clients, transferJournal } = this.#services;
    const { bucket, key, versionId, filePath } = this.#address;
    // Set before the return for past versions, whose messages need these counts too.
    this.#bytes = resumeOffset;
    this.#totalBytes = totalBytes;
    if (versionId) return;
    // An id taken over in the constructor stays, so another try writes to its old row instead of
    // beginning a second one.
    this.#transferId ??= createTransferId('download', bucket, key);
    transferJournal.recordTransfer({
      id: this.#transferId,
      direction: 'download',
      status: 'active',
      bucket,
      key,
      region: clients.regionOf(bucket),
      ...this.#owner,
      localPath: filePath,
      saveDialogDestination: true,
      transferredBytes: resumeOffset,
      totalBytes,
      resumable: true,
    });
  }

  /**
   * `bytes` is the whole count so far, with what was resumed, and not the last piece. Calls at 0,
   * 100 and 260 ms push at 0 and 260, as 100 is within the interval.
   */
  progress(bytes: number): void {
    this.#bytes = bytes;
    const now = performance.now();
    if (now - this.#lastRow >= journalInterval) {
      this.#lastRow = now;
      // Clearing the error also takes away the message that `waitForNetwork` has put there.
      this.#updateRow({ transferredBytes: bytes, error: undefined });
    }
    // The last byte is pushed whatever the interval says, so the page does not stay just short of
    // the end.
    if (now - this.#lastPush > progressInterval || bytes === this.#totalBytes) {
      this.#lastPush = now;
      this.#push();
    }
  }

  waitForNetwork(): void {
    const message = 'Waiting for the network…';
    this.#push({ statusMessage: message });
    this.#updateRow({ error: message });
  }

  complete(totalBytes: number): void {
    this.#bytes = totalBytes;
    this.#end({ status: 'completed', error: undefined, resumable: false });
  }

  /** The download has failed or was stopped. */
  fail(changes: Pick<TransferJournalEntry, 'status' | 'error' | 'resumable'>): void {
    this.#end(changes);
  }

  #end(changes: Partial<TransferJournalEntry>): void {
    // The row may lag behind by up to a second of progress; here it gets the exact count.
    this.#updateRow({ ...changes, transferredBytes: this.#bytes, completedAt: new Date().toISOString() });
    this.#push({ hasEnded: true });
  }

  #updateRow(changes: Partial<TransferJournalEntry>): void {
    if (this.#transferId) this.#services.transferJournal.updateTransfer(this.#transferId, changes);
  }

  #push(more?: Pick<DownloadProgress, 'statusMessage' | 'hasEnded'>): void {
    const { bucket, key, versionId } = this.#address;
    push(this.#page, downloadEvents.onDownloadProgress, {
      bucketName: bucket,
      key,
      versionId,
      downloadedBytes: this.#bytes,
      totalBytes: this.#totalBytes,
      ...more,
    });
  }
}
