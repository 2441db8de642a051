/*
 * Prepares a connection to the index database, creating what isn't there yet, so it can run again
 * on an existing file. `reports` names for each bucket the one run whose report answers, and
 * `changed_buckets` holds a single time per bucket.
 */
import type { DatabaseSync } from 'node:sqlite';

const schemaVersion = 1;

/** Times are in milliseconds. The rows of each report have a file of their own, named like its run. */
const tables = `
  CREATE TABLE IF NOT EXISTS inventory_runs (
    id TEXT PRIMARY KEY,
    bucket TEXT NOT NULL,
    inventory_id TEXT NOT NULL,
    manifest_key TEXT,
    manifest_creation_timestamp INTEGER,
    started_at INTEGER NOT NULL,
    completed_at INTEGER,
    object_count INTEGER,
    total_bytes REAL,
    status TEXT NOT NULL,
    error TEXT,
    fields TEXT,
    prefix TEXT NOT NULL DEFAULT ''
  );
  CREATE INDEX IF NOT EXISTS idx_runs_bucket_started ON inventory_runs (bucket, started_at DESC);
  CREATE TABLE IF NOT EXISTS reports (
    bucket TEXT PRIMARY KEY,
    run_id TEXT NOT NULL
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS changed_buckets (
    bucket TEXT PRIMARY KEY,
    changed_until INTEGER NOT NULL
  ) WITHOUT ROWID;`;

export function makeTables(connection: DatabaseSync): void {
  connection.exec('PRAGMA journal_mode = WAL; PRAGMA temp_store = MEMORY;');
  connection.exec(tables);
  // SQLite gives a new file version 0, which is raised to 1 here. A file at 1 is left as it is,
  // and one at 2 keeps its number and only brings a warning.
  const version = Number(connection.prepare('PRAGMA user_version').get()?.user_version);
  if (version === 0) connection.exec(`PRAGMA user_version = ${schemaVersion}`);
  if (version > schemaVersion) {
    console.warn(
      `[inventoryDb] DB is at schema version ${version}, this build expects ${schemaVersion}. Reads/writes may misbehave. Consider upgrading the app.`,
    );
  }
}
