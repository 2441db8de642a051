import { closeSync, fsyncSync, openSync } from 'node:fs';
import { DatabaseSync } from 'node:sqlite';
import type { InventoryObjectRow } from '@corvane/bridge/local-index/inventory.ts';
import { Sql } from '../../sqlite/sql.ts';
import { indexes, isCurrent, objectTable, summaryTables, trigramTable } from './reportTables.ts';
import { signpostsAlong } from './signposts.ts';

/** What a whole report sums up to. */
export interface ReportTotals {
  objectCount: number;
  totalBytes: number;
}

/** Writes the file of a new report. Nobody reads it before it is whole: one that was begun and not finished is thrown away. */
export class ReportWriter {
  readonly #path: string;
  readonly #connection: DatabaseSync;
  readonly #sql: Sql;

  constructor(path: string) {
    this.#path = path;
    this.#connection = new DatabaseSync(path);
    this.#sql = new Sql(this.#connection);
    this.#connection.exec(`
      PRAGMA journal_mode = OFF;
      PRAGMA synchronous = OFF;
      PRAGMA locking_mode = EXCLUSIVE;
      PRAGMA cache_size = -65536;
      ${objectTable};
      ${summaryTables}
      BEGIN`);
  }

  add(row: InventoryObjectRow): void {
    const { key, versionId, size = null, lastModified = null, storageClass = null, etag = null } = row;
    const { isLatest, isDeleteMarker, encryptionStatus = null } = row;
    this.#sql.run`
      INSERT INTO objects VALUES (${key}, ${versionId}, ${size}, ${lastModified}, ${storageClass}, ${etag},
        ${isLatest}, ${isDeleteMarker}, ${encryptionStatus})`;
  }

  /** Makes the report quick to search. Returns once the whole file is on the disk. */
  finish(): ReportTotals {
    this.#connection.exec('COMMIT');
    this.#indexVersions();
    for (const index of indexes) this.#connection.exec(index);
    this.#connection.exec(trigramTable);
    this.#sql.run`INSERT INTO trigrams (trigrams) VALUES ('rebuild')`;
    this.#connection.exec('BEGIN');
    for (const { folder, position, key } of signpostsAlong(this.#currentKeys()))
      this.#sql.run`INSERT INTO signposts VALUES (${folder}, ${position}, ${key})`;
    this.#sql.run`
      INSERT INTO storage_classes SELECT storage_class, count(*), total(size) FROM objects GROUP BY storage_class`;
    this.#connection.exec('COMMIT');
    const totals = this.#sql.get<ReportTotals>`
      SELECT coalesce(sum(count), 0) AS objectCount, total(bytes) AS totalBytes FROM storage_classes`;
    this.close();
    flush(this.#path);
    return { ...totals! };
  }

  close(): void {
    if (this.#connection.isOpen) this.#connection.close();
  }

  /** Of a version that stands in the report twice the last row counts. */
  #indexVersions(): void {
    const index = 'CREATE UNIQUE INDEX versions ON objects (key, version_id)';
    try {
      this.#connection.exec(index);
    } catch (error) {
      if (!/^UNIQUE constraint failed/.test((error as Error).message)) throw error;
      this.#connection.exec(
        'DELETE FROM objects WHERE rowid NOT IN (SELECT max(rowid) FROM objects GROUP BY key, version_id)',
      );
      this.#connection.exec(index);
    }
  }

  *#currentKeys(): Iterable<string> {
    const statement = this.#connection.prepare(`SELECT key FROM objects WHERE ${isCurrent} ORDER BY key`);
    for (const { key } of statement.iterate()) yield key as string;
  }
}

function flush(path: string): void {
  // Windows flushes only what is open for writing.
  const file = openSync(path, 'r+');
  try {
    fsyncSync(file);
  } finally {
    closeSync(file);
  }
}
