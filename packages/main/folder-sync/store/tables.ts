/*
 * Brings a SQLite database to the shape that folder sync needs, whether it is new or of an earlier
 * version. `makeTables` first creates the tables that are missing, then adds the columns that came
 * later, and finally notes the version. The order matters, as columns can only be added to tables
 * that exist. Every step can be repeated on a finished database without changing it.
 */
import type { DatabaseSync } from 'node:sqlite';

/**
 * Only a mark in the file: no change to the tables depends on it, since missing columns are found
 * by looking for them.
 */
const schemaVersion = 4;

/** Times are in milliseconds. */
const tables = `
  CREATE TABLE IF NOT EXISTS file_hashes (
    profile_id TEXT NOT NULL,
    rel_path TEXT NOT NULL,
    size INTEGER NOT NULL,
    mtime_ms INTEGER NOT NULL,
    md5 TEXT NOT NULL,
    updated_at INTEGER NOT NULL,
    PRIMARY KEY (profile_id, rel_path)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS announced_uploads (
    profile_id TEXT NOT NULL,
    rel_path TEXT NOT NULL,
    md5 TEXT NOT NULL,
    size INTEGER NOT NULL,
    mtime_ms REAL NOT NULL,
    ctime_ms REAL,
    PRIMARY KEY (profile_id, rel_path, md5)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS drives (
    profile_id TEXT NOT NULL,
    rel_path TEXT NOT NULL,
    PRIMARY KEY (profile_id, rel_path)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS odd_keys (
    profile_id TEXT NOT NULL,
    rel_path TEXT NOT NULL,
    object_key TEXT NOT NULL,
    PRIMARY KEY (profile_id, rel_path)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS folder_marks (
    profile_id TEXT PRIMARY KEY,
    last TEXT,
    next TEXT
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS receiving_folders (
    profile_id TEXT NOT NULL,
    path TEXT NOT NULL,
    PRIMARY KEY (profile_id, path)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS pending_aborts (
    profile_id TEXT NOT NULL,
    upload_id TEXT NOT NULL,
    bucket TEXT NOT NULL,
    s3_key TEXT NOT NULL,
    region TEXT NOT NULL,
    attempts INTEGER NOT NULL DEFAULT 0,
    next_attempt_at INTEGER NOT NULL,
    last_error TEXT,
    created_at INTEGER NOT NULL,
    PRIMARY KEY (profile_id, upload_id)
  );
  CREATE TABLE IF NOT EXISTS conflicts (
    profile_id TEXT NOT NULL,
    rel_path TEXT NOT NULL,
    local_md5 TEXT NOT NULL,
    remote_md5 TEXT,
    remote_device_id TEXT,
    remote_last_modified INTEGER,
    detected_at INTEGER NOT NULL,
    PRIMARY KEY (profile_id, rel_path)
  );
  CREATE TABLE IF NOT EXISTS sync_history (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    profile_id TEXT NOT NULL,
    started_at INTEGER NOT NULL,
    completed_at INTEGER,
    status TEXT NOT NULL,
    uploads INTEGER NOT NULL DEFAULT 0,
    deletes INTEGER NOT NULL DEFAULT 0,
    renames INTEGER NOT NULL DEFAULT 0,
    conflicts INTEGER NOT NULL DEFAULT 0,
    failed_uploads INTEGER NOT NULL DEFAULT 0,
    failed_deletes INTEGER NOT NULL DEFAULT 0,
    bytes_transferred INTEGER NOT NULL DEFAULT 0,
    duration_ms INTEGER,
    error_message TEXT
  );
  CREATE INDEX IF NOT EXISTS idx_sync_history_profile_started ON sync_history (profile_id, started_at DESC);
  CREATE TABLE IF NOT EXISTS sync_file_history (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    sync_history_id INTEGER NOT NULL,
    profile_id TEXT NOT NULL,
    rel_path TEXT NOT NULL,
    action TEXT NOT NULL,
    status TEXT NOT NULL,
    bytes INTEGER NOT NULL DEFAULT 0,
    error_message TEXT,
    recorded_at INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_sync_file_history_run ON sync_file_history (sync_history_id, id);
  CREATE INDEX IF NOT EXISTS idx_sync_file_history_profile ON sync_file_history (profile_id, recorded_at DESC);`;

/** Columns that the tables of earlier versions do not have. */
const laterColumns = [
  ['conflicts', 'kind', "TEXT NOT NULL DEFAULT 'multi-device'"],
  ['conflicts', 'remote_etag', 'TEXT'],
  ['sync_history', 'downloads', 'INTEGER NOT NULL DEFAULT 0'],
  ['sync_history', 'failed_downloads', 'INTEGER NOT NULL DEFAULT 0'],
  ['file_hashes', 'e_tag', 'TEXT'],
  ['file_hashes', 'ctime_ms', 'REAL'],
  ['pending_aborts', 'endpoint', 'TEXT'],
  ['pending_aborts', 'account_identifier', 'TEXT'],
] as const;

/** Makes a new database ready, and gives an earlier version's what it lacks. */
export function makeTables(connection: DatabaseSync): void {
  // The write-ahead log lets another connection read while this one writes. That mode stays with
  // the file, but `temp_store` holds only for this connection and has to be set each time.
  connection.exec('PRAGMA journal_mode = WAL; PRAGMA temp_store = MEMORY;');
  // Tables that exist are left exactly as they are. A new column added only to these statements
  // would never reach an earlier database, so it belongs in `laterColumns`, which new databases go
  // through as well.
  connection.exec(tables);
  for (const [table, column, type] of laterColumns) {
    // `ALTER TABLE` fails for a column that is already there, so this asks first; `get` returns
    // undefined when no row matches.
    const there = connection.prepare('SELECT 1 FROM pragma_table_info(?) WHERE name = ?').get(table, column);
    // Names cannot be bound as parameters here. A NOT NULL column needs a default, which the
    // existing rows then take: earlier conflicts become "multi-device".
    if (!there) connection.exec(`ALTER TABLE ${table} ADD COLUMN ${column} ${type}`);
  }
  // A new database has version 0, so 4 is written. A higher number is left standing, and the
  // database is used all the same.
  const version = Number(connection.prepare('PRAGMA user_version').get()?.user_version);
  if (version < schemaVersion) connection.exec(`PRAGMA user_version = ${schemaVersion}`);
  if (version > schemaVersion) {
    console.warn(`[folderSync] The database has version ${version}; this program knows ${schemaVersion}.`);
  }
}
