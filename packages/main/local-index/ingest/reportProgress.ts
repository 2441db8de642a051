/*
 * Keeps the running counts of one ingest and sends them whole with every piece of news. The reader
 * calls tellNext once at the start, tellRows while a file is read, and fileDone after it, which
 * moves on to the next file by itself. Files have to be finished in the order of the list, because
 * the number done is also the index of the next.
 */
import { basename } from 'node:path';
import type { InventoryProgress } from '@corvane/bridge/local-index/inventory.ts';
import type { DataFile } from './dataFiles.ts';
import type { IngestServices } from './ingestServices.ts';

/** Counts how far a report is read in, and tells it. */
export class ReportProgress {
  readonly #files: readonly DataFile[];
  readonly #tell: IngestServices['tell'];
  readonly #bytesTotal: number;
  #filesDone = 0;
  #bytesDownloaded = 0;
  /** Of the files that are done. */
  #rowsBefore = 0;
  insertedRows = 0;

  constructor(files: readonly DataFile[], tell: IngestServices['tell']) {
    this.#files = files;
    this.#tell = tell;
    this.#bytesTotal = files.reduce((sum, { size }) => sum + size, 0);
  }

  /** Tells which file comes next, if there is one. */
  tellNext(): void {
    const next = this.#files[this.#filesDone];
    const place = `(${this.#filesDone + 1}/${this.#files.length})`;
    if (next) this.#send('download', `Downloading ${basename(next.key)} ${place}`);
    else this.#send('insert', 'Making the index quick to search…');
  }

  /** So many rows of the file are written. */
  tellRows(rowCount: number): void {
    // Counts restart with each file. If earlier files gave 7000 rows, news of 5000 makes 12000.
    this.insertedRows = this.#rowsBefore + rowCount;
    this.#send('insert');
  }

  fileDone({ size }: DataFile, rowCount: number): void {
    this.#rowsBefore += rowCount;
    this.insertedRows = this.#rowsBefore;
    this.#filesDone += 1;
    this.#bytesDownloaded += size;
    this.tellNext();
  }

  /**
   * The fraction follows finished files: with sizes 100 and 300 it is 0.25 after the first. A
   * total of 0 gives 0 instead of a division by zero.
   */
  #send(phase: InventoryProgress['phase'], message?: string): void {
    this.#tell({
      phase,
      insertedRows: this.insertedRows,
      filesDone: this.#filesDone,
      filesTotal: this.#files.length,
      bytesDownloaded: this.#bytesDownloaded,
      bytesTotal: this.#bytesTotal,
      fraction: this.#bytesTotal && this.#bytesDownloaded / this.#bytesTotal,
      ...(message && { message }),
    });
  }
}
