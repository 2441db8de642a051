import { DatabaseSync, type SQLInputValue } from 'node:sqlite';
import { Sql } from '../../sqlite/sql.ts';

// Each report has a file of its own: to replace one is to delete a file, which frees the disk at once.

/** A report's file, open to be read. */
export interface ReportFile {
  sql: Sql;
  /** For statements that are made of parts. What comes from outside is only ever among the values. */
  all<Row>(statement: string, values: readonly SQLInputValue[]): Row[];
}

/** Those that were read last stay open, as what is read of a file is kept in memory only so long. */
const mostOpen = 4;
const open = new Map<string, { connection: DatabaseSync; file: ReportFile }>();

export function useReport(path: string): ReportFile {
  const known = open.get(path) ?? openReport(path);
  open.delete(path);
  open.set(path, known);
  for (const other of [...open.keys()].slice(0, -mostOpen)) closeReport(other);
  return known.file;
}

/** To be called before the file is deleted. */
export function closeReport(path: string): void {
  open.get(path)?.connection.close();
  open.delete(path);
}

function openReport(path: string) {
  const connection = new DatabaseSync(path, { readOnly: true });
  connection.exec('PRAGMA mmap_size = 134217728; PRAGMA temp_store = MEMORY;');
  const file: ReportFile = {
    sql: new Sql(connection),
    all: <Row>(statement: string, values: readonly SQLInputValue[]) =>
      connection.prepare(statement).all(...values) as Row[],
  };
  return { connection, file };
}
