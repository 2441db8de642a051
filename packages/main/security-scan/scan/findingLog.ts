/*
 * Gathers the findings of one scan run in memory and inserts them into the database in batches.
 * Its user must call `store` once more at the end, or the last findings, up to 199, are not
 * written.
 */
import type { PiiFinding } from '@corvane/bridge/security-scan/findings.ts';
import { newId } from '../../requests/newId.ts';
import type { PiiScannerDb } from '../database/piiScannerDb.ts';
import type { NewFinding } from '../exposure/newFinding.ts';

const batch = 200;

/** Keeps what a scan finds, many findings at a time. */
export class FindingLog {
  readonly #db: PiiScannerDb;
  readonly #run: { id: string; bucket: string };
  #waiting: PiiFinding[] = [];
  /** How many there are, stored or not. */
  count = 0;

  constructor(db: PiiScannerDb, run: { id: string; bucket: string }) {
    this.#db = db;
    this.#run = run;
  }

  add(findings: readonly NewFinding[]): void {
    const { id: runId, bucket } = this.#run;
    const createdAt = Date.now();
    // The spread stands in the middle on purpose: a finding may replace the empty key, but not the
    // id, run, bucket or time.
    for (const finding of findings)
      this.#waiting.push({
        key: '',
        versionId: '',
        status: 'open',
        ...finding,
        id: newId('f'),
        runId,
        bucket,
        createdAt,
      });
    this.count += findings.length;
    // Looked at once per call: 150 waiting and 100 added go out as one batch of 250.
    if (this.#waiting.length >= batch) this.store();
  }

  store(): void {
    this.#db.bulkInsertFindings(this.#waiting);
    this.#waiting = [];
  }
}
