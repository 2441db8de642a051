import type { Database } from '../../sqlite/database.ts';

/** The folders in which files are being received, by their absolute paths: a program that is ended leaves parts of files there. */
export class ReceivingFolders {
  readonly #database: Database;

  constructor(database: Database) {
    this.#database = database;
  }

  add(profileId: string, path: string): void {
    this.#database.use(
      (sql) =>
        sql.run`INSERT OR IGNORE INTO receiving_folders (profile_id, path) VALUES (${profileId}, ${path})`,
    );
  }

  list(profileId: string): string[] {
    const rows = this.#database.use(
      (sql) => sql.all<{ path: string }>`SELECT path FROM receiving_folders WHERE profile_id = ${profileId}`,
    );
    return rows.map(({ path }) => path);
  }

  delete(profileId: string, path: string): void {
    this.#database.use(
      (sql) => sql.run`DELETE FROM receiving_folders WHERE profile_id = ${profileId} AND path = ${path}`,
    );
  }
}
