/*
 * Prepares a connection: first its settings, then tables and indexes, then the schema version kept
 * in `user_version`. All of it can be repeated on an existing file, since tables are made only
 * where they are missing and the version is written only where it is still 0.
 */
import type { DatabaseSync } from 'node:sqlite';

/**
 * A higher number alone changes nothing in files already stamped, and `IF NOT EXISTS` passes over
 * their tables: a new column needs its own migration step.
 */
const SCHEMA_VERSION = 1;

/** Times are in milliseconds. A bucket's name says which one it is only together with its server. */
const tables = `
  CREATE TABLE IF NOT EXISTS pii_scans (
    id TEXT PRIMARY KEY,
    server TEXT NOT NULL,
    bucket TEXT NOT NULL,
    region TEXT NOT NULL,
    started_at INTEGER NOT NULL,
    completed_at INTEGER,
    status TEXT NOT NULL,
    total_objects_scanned INTEGER NOT NULL DEFAULT 0,
    total_findings INTEGER NOT NULL DEFAULT 0,
    total_bytes_sampled INTEGER NOT NULL DEFAULT 0,
    options_json TEXT,
    error TEXT
  );
  CREATE INDEX IF NOT EXISTS idx_pii_scans_bucket_started ON pii_scans (bucket, started_at DESC);
  CREATE TABLE IF NOT EXISTS pii_findings (
    id TEXT PRIMARY KEY,
    run_id TEXT NOT NULL,
    bucket TEXT NOT NULL,
    key TEXT NOT NULL DEFAULT '',
    version_id TEXT NOT NULL DEFAULT '',
    severity TEXT NOT NULL,
    category TEXT NOT NULL,
    detector TEXT NOT NULL,
    evidence TEXT,
    byte_position INTEGER,
    size_bytes INTEGER,
    last_modified INTEGER,
    status TEXT NOT NULL DEFAULT 'open',
    created_at INTEGER NOT NULL,
    FOREIGN KEY (run_id) REFERENCES pii_scans (id) ON DELETE CASCADE
  );
  CREATE INDEX IF NOT EXISTS idx_pii_findings_run ON pii_findings (run_id);
  CREATE INDEX IF NOT EXISTS idx_pii_findings_bucket ON pii_findings (bucket);
  CREATE INDEX IF NOT EXISTS idx_pii_findings_run_sev ON pii_findings (run_id, severity);`;

export function makeTables(connection: DatabaseSync): void {
  // With WAL, readers can go on while another connection writes; with NORMAL, a power cut may cost
  // the last commits but does not corrupt the file.
  connection.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA temp_store = MEMORY;');
  connection.exec(tables);
  const version = Number(connection.prepare('PRAGMA user_version').get()?.user_version);
  if (version === 0) connection.exec(`PRAGMA user_version = ${SCHEMA_VERSION}`);
  // A file from a newer program is still used, with no more than a warning.
  if (version > SCHEMA_VERSION) {
    console.warn(
      `[piiScannerDb] DB at version ${version}, but this version of the program expects ${SCHEMA_VERSION}.`,
    );
  }
}
