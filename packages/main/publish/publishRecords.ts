import { join } from 'node:path';
import { Database } from '../sqlite/database.ts';

/** Rows without an ETag are about to be uploaded. */
const tables = `
  CREATE TABLE IF NOT EXISTS deployed (
    environment TEXT NOT NULL,
    key TEXT NOT NULL,
    etag TEXT,
    PRIMARY KEY (environment, key)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS stale (
    environment TEXT NOT NULL,
    path TEXT NOT NULL,
    PRIMARY KEY (environment, path)
  ) WITHOUT ROWID;`;

/**
 * Remembers what deploys have brought to a site's bucket, and of which paths CloudFront may still have old copies. It outlives the
 * program, also when that is killed.
 */
export class PublishRecords {
  readonly #database: Database;

  constructor(userDataFolder: string) {
    this.#database = new Database({
      path: join(userDataFolder, 'published-sites.db'),
      makeTables: (connection) => connection.exec(tables),
    });
  }

  /** By their keys, the ETags of the objects that deploys have left; none of those whose upload was not seen to end. */
  deployed(environment: string): Map<string, string | undefined> {
    const rows = this.#database.use(
      (sql) =>
        sql.all<{
          key: string;
          etag: string | null;
        }>`SELECT key, etag FROM deployed WHERE environment = ${environment}`,
    );
    return new Map(rows.map(({ key, etag }) => [key, etag ?? undefined]));
  }

  /** To be called before the first of them is uploaded. */
  noteUploads(environment: string, keys: readonly string[], paths: readonly string[]): void {
    this.#database.change(
      (sql) => {
        for (const key of keys)
          sql.run`INSERT OR REPLACE INTO deployed (environment, key) VALUES (${environment}, ${key})`;
        for (const path of paths) sql.run`INSERT OR IGNORE INTO stale VALUES (${environment}, ${path})`;
      },
      { lasting: true },
    );
  }

  noteUploaded(environment: string, objects: readonly { key: string; eTag: string | undefined }[]): void {
    this.#database.change((sql) => {
      for (const { key, eTag } of objects)
        sql.run`INSERT OR REPLACE INTO deployed VALUES (${environment}, ${key}, ${eTag ?? null})`;
    });
  }

  noteDeleted(environment: string, key: string): void {
    this.#database.use(
      (sql) => sql.run`DELETE FROM deployed WHERE environment = ${environment} AND key = ${key}`,
    );
  }

  stalePaths(environment: string): string[] {
    const rows = this.#database.use(
      (sql) => sql.all<{ path: string }>`SELECT path FROM stale WHERE environment = ${environment}`,
    );
    return rows.map(({ path }) => path);
  }

  /** CloudFront has been told to fetch these anew. */
  forgetStale(environment: string, paths: readonly string[]): void {
    this.#database.change((sql) => {
      for (const path of paths)
        sql.run`DELETE FROM stale WHERE environment = ${environment} AND path = ${path}`;
    });
  }

  /** With what is noted under names that begin with the environment's. */
  forget(environment: string): void {
    const names = `${environment}*`;
    this.#database.change((sql) => {
      sql.run`DELETE FROM deployed WHERE environment GLOB ${names}`;
      sql.run`DELETE FROM stale WHERE environment GLOB ${names}`;
    });
  }

  close(): void {
    this.#database.close();
  }
}
