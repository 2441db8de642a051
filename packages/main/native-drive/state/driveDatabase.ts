/*
 * Opens the SQLite file of one drive and creates the tables in which the change history, the
 * watched folders and the stable identifiers keep their rows, where they do not exist yet.
 * ChangeHistory and StableIds also call newGeneration when they begin anew.
 */
import { randomBytes } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { Database } from '../../sqlite/database.ts';

/**
 * AUTOINCREMENT gives no folder the number of a deleted one. So entries that outlast their folder
 * are not taken for those of a folder listed later, and the trigger keeps the number until they
 * are deleted in portions.
 */
const tables = `
  CREATE TABLE IF NOT EXISTS histories (
    generation TEXT NOT NULL,
    is_open INTEGER NOT NULL
  );
  CREATE TABLE IF NOT EXISTS journal (
    seq INTEGER PRIMARY KEY,
    id TEXT NOT NULL,
    item TEXT
  );
  CREATE TABLE IF NOT EXISTS folders (
    number INTEGER PRIMARY KEY AUTOINCREMENT,
    id TEXT NOT NULL UNIQUE,
    listed_at INTEGER NOT NULL,
    last_used_at INTEGER NOT NULL,
    size INTEGER NOT NULL
  );
  CREATE TABLE IF NOT EXISTS dropped_folders (folder INTEGER PRIMARY KEY);
  CREATE TRIGGER IF NOT EXISTS drop_folder AFTER DELETE ON folders
    BEGIN INSERT INTO dropped_folders VALUES (old.number); END;
  CREATE TABLE IF NOT EXISTS entries (
    folder INTEGER NOT NULL,
    id TEXT NOT NULL,
    version TEXT NOT NULL,
    PRIMARY KEY (folder, id)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS maps (generation TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS ids (
    path TEXT PRIMARY KEY,
    stable TEXT NOT NULL UNIQUE
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS tombstones (
    number INTEGER PRIMARY KEY AUTOINCREMENT,
    path TEXT NOT NULL UNIQUE,
    stable TEXT NOT NULL
  );`;

/** What a drive has shown and told, in a file of its folder. Each change writes only what it changes. */
export function driveDatabase(folder: string): Database {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  return new Database({
    path: join(folder, 'drive.db'),
    makeTables(connection) {
      connection.exec('PRAGMA journal_mode = WAL; PRAGMA temp_store = MEMORY;');
      connection.exec(tables);
      // A row here means that the file was set up earlier. Another generation would expire each
      // anchor given out so far.
      if (connection.prepare('SELECT 1 FROM histories').get()) return;
      connection.prepare('INSERT INTO histories (generation, is_open) VALUES (?, 0)').run(newGeneration());
      connection.prepare('INSERT INTO maps (generation) VALUES (?)').run(newGeneration());
    },
  });
}

/** Tells one run of numbers or identifiers from the next one. */
export const newGeneration = () => randomBytes(6).toString('hex');
