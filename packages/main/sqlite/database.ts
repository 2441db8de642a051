import { renameSync, rmSync } from 'node:fs';
import { DatabaseSync } from 'node:sqlite';
import { messageOf } from '../errors/messageOf.ts';
import { Sql } from './sql.ts';

const damage = /^(database disk image is malformed|malformed database schema|file is not a database)/;

interface DatabaseOptions {
  path: string;
  /** Makes a new file ready, and gives an earlier version's what it lacks. */
  makeTables(connection: DatabaseSync): void;
  /** Called after each opening, before anything else is read. */
  onOpen?(): void;
}

/**
 * A feature's database, which the thread that opens it uses at once. It is opened at its first use, and again after a closing.
 * A damaged file is put aside and a new one begun.
 */
export class Database {
  readonly #path: string;
  readonly #options: DatabaseOptions;
  #connection: DatabaseSync | undefined;
  #sql: Sql | undefined;

  constructor(options: DatabaseOptions) {
    this.#path = options.path;
    this.#options = options;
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
    console.warn(`[sqlite] ${this.#path} was damaged. It is kept as ${aside}`);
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
      this.#options.makeTables(connection);
    } catch (error) {
      connection.close();
      throw error;
    }
    this.#connection = connection;
    this.#sql = new Sql(connection);
    this.#options.onOpen?.();
    return this.#sql;
  }
}
