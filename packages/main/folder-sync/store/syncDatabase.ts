import { renameSync, rmSync } from 'node:fs';
import { DatabaseSync } from 'node:sqlite';
import { messageOf } from '../../errors/messageOf.ts';
import { Sql } from './sql.ts';
import { makeTables } from './tables.ts';

const damage = /^(database disk image is malformed|malformed database schema|file is not a database)/;

/**
 * What folder sync knows of many files. It is opened at its first use, and again after a closing. A damaged file is put
 * aside and a new one begun: then nothing counts as synced, and what differs from the bucket is a conflict.
 */
export class SyncDatabase {
  readonly #path: string;
  readonly #onOpen: () => void;
  #connection: DatabaseSync | undefined;
  #sql: Sql | undefined;

  /** `onOpen` is called after each opening, before anything else is read. */
  constructor(path: string, onOpen: () => void) {
    this.#path = path;
    this.#onOpen = onOpen;
  }

  /** Where another thread finds the database, ready to be read. */
  get path(): string {
    return this.use(() => this.#path);
  }

  /** Reads, or changes one row. */
  use<Result>(work: (sql: Sql) => Result): Result {
    try {
      return work(this.#open());
    } catch (error) {
      if (!this.replaceIfDamaged(error)) throw error;
      return work(this.#open());
    }
  }

  /** Changes rows in one step. `work` may be called again. What is `lasting` no power cut undoes once the call has returned. */
  change<Result>(work: (sql: Sql) => Result, { lasting = false } = {}): Result {
    return this.use((sql) => {
      // After a power cut the last others may be missing: the next run finds them out again.
      this.#connection!.exec(`PRAGMA synchronous = ${lasting ? 'FULL' : 'NORMAL'}`);
      sql.run`BEGIN IMMEDIATE`;
      try {
        const result = work(sql);
        sql.run`COMMIT`;
        return result;
      } catch (error) {
        // A full disk may have ended it.
        if (this.#connection?.isTransaction) sql.run`ROLLBACK`;
        throw error;
      }
    });
  }

  /** Whether an error, also one of another thread, came of a damaged file. That is put aside then. */
  replaceIfDamaged(error: unknown): boolean {
    if (!damage.test(messageOf(error))) return false;
    this.close();
    const aside = `${this.#path}.${Date.now()}.damaged`;
    renameSync(this.#path, aside);
    for (const ending of ['-wal', '-shm']) rmSync(this.#path + ending, { force: true });
    console.warn(`[folderSync] ${this.#path} was damaged. It is kept as ${aside}`);
    return true;
  }

  close(): void {
    this.#connection?.close();
    this.#connection = undefined;
    this.#sql = undefined;
  }

  #open(): Sql {
    if (this.#sql) return this.#sql;
    const connection = new DatabaseSync(this.#path, { timeout: 5000 });
    try {
      makeTables(connection);
    } catch (error) {
      connection.close();
      throw error;
    }
    this.#connection = connection;
    this.#sql = new Sql(connection);
    this.#onOpen();
    return this.#sql;
  }
}
