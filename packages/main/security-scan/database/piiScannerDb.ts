/*
 * Stores and queries scans and their findings in one SQLite file in the user's data folder. Each
 * method hands a function to the shared database, which calls it with the SQL tag; most statements
 * live in the modules for scan and finding rows. Writes of several statements that must hold
 * together go through `change`, the others through `use`. Whenever the file is opened, scans still
 * marked as running are set to failed.
 */
import { join } from 'node:path';
import type {
  FindingCounts,
  FindingPage,
  FindingQuery,
  FindingStatus,
  PiiFinding,
  PublicRunComparison,
} from '@corvane/bridge/security-scan/findings.ts';
import type { PiiScan, PiiScanRecord } from '@corvane/bridge/security-scan/scans.ts';
import { Database } from '../../sqlite/database.ts';
import { comparePublicRuns } from './comparePublicRuns.ts';
import { countFindings, insertFinding, readFinding, readFindings } from './findingRows.ts';
import {
  endScan,
  failScansOfBefore,
  insertScan,
  type NewScan,
  readScan,
  readScans,
  type ScanSummary,
} from './scanRows.ts';
import { makeTables } from './tables.ts';

/** Keeps every scan for secrets and public access, and what it has found. */
export class PiiScannerDb {
  readonly #database: Database;

  constructor(userDataFolder: string) {
    this.#database = new Database({
      path: join(userDataFolder, 'pii_scanner.db'),
      makeTables,
      // This also runs when the file is opened again after `close`, so a scan must not go on
      // across a close: it would be marked as failed.
      onOpen: () => this.#failScansOfBefore(),
    });
  }

  startScan(scan: NewScan): void {
    this.#database.use((sql) => insertScan(sql, scan));
  }

  updateScanOptions(id: string, options: PiiScanRecord): void {
    this.#database.use(
      (sql) => sql.run`UPDATE pii_scans SET options_json = ${JSON.stringify(options)} WHERE id = ${id}`,
    );
  }

  /**
   * Sets the end time and overwrites status, totals and error; an unknown id changes nothing and
   * raises no error.
   */
  finishScan(id: string, status: PiiScan['status'], summary: ScanSummary): void {
    this.#database.use((sql) => endScan(sql, id, status, summary));
  }

  /**
   * The limit goes into the query as it is, unlike the page size of findings; SQLite takes a
   * negative one for no limit.
   */
  listScans(server: string, bucket: string, limit = 25): PiiScan[] {
    return this.#database.use((sql) => readScans(sql, server, bucket, limit));
  }

  getScan(id: string): PiiScan | undefined {
    return this.#database.use((sql) => readScan(sql, id));
  }

  /** All of them or none. */
  bulkInsertFindings(findings: readonly PiiFinding[]): void {
    if (!findings.length) return;
    this.#database.change((sql) => {
      for (const finding of findings) insertFinding(sql, finding);
    });
  }

  listFindings(query: FindingQuery): FindingPage {
    return this.#database.use((sql) => readFindings(sql, query));
  }

  getFindingCounts(runId: string): FindingCounts {
    return this.#database.use((sql) => countFindings(sql, runId));
  }

  comparePublicRuns(currentRunId: string, previousRunId: string): PublicRunComparison {
    return this.#database.use((sql) => comparePublicRuns(sql, currentRunId, previousRunId));
  }

  /** With the server that has its bucket. */
  getFinding(id: string): (PiiFinding & { server: string }) | undefined {
    return this.#database.use((sql) => readFinding(sql, id));
  }

  /** False when there is no such finding. */
  setFindingStatus(id: string, status: FindingStatus): boolean {
    return this.#database.use(
      (sql) => sql.run`UPDATE pii_findings SET status = ${status} WHERE id = ${id}`.changes > 0,
    );
  }

  /** Deletes all scans of a bucket with what they found, and answers how many rows these were. */
  clearForBucket(server: string, bucket: string): number {
    return this.#database.change((sql) => {
      // Findings go first, because they are found through their scans. Were the scans deleted
      // first, the cascade would take the findings along, and `changes` does not count rows
      // deleted that way.
      const findings = sql.run`
        DELETE FROM pii_findings WHERE run_id IN
          (SELECT id FROM pii_scans WHERE server = ${server} AND bucket = ${bucket})`;
      const scans = sql.run`DELETE FROM pii_scans WHERE server = ${server} AND bucket = ${bucket}`;
      // `changes` may be a number or a bigint, and the two cannot be added without converting.
      return Number(findings.changes) + Number(scans.changes);
    });
  }

  close(): void {
    this.#database.close();
  }

  #failScansOfBefore(): void {
    // Works through `use` from within `onOpen`, so the connection has to be ready by then. A
    // failure is only logged, as old rows with a wrong status should not keep the database from
    // opening.
    try {
      this.#database.use(failScansOfBefore);
    } catch (error) {
      console.warn('[piiScannerDb] orphaned-runs cleanup failed:', error);
    }
  }
}
