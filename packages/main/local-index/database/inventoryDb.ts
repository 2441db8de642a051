import { mkdirSync, readdirSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type {
  InventoryBucketStats,
  InventoryObjectRow,
  InventoryRun,
} from '@corvane/bridge/local-index/inventory.ts';
import type { ListedObject } from '@corvane/bridge/objects/browsing.ts';
import { Database } from '../../sqlite/database.ts';
import { AnsweringThread } from '../../threads/answeringThread.ts';
import type { CandidateAggregate, CandidateQuery } from '../report/aggregateCandidates.ts';
import type { FolderPage } from '../report/browseFolder.ts';
import type { reportAnswers } from '../report/reportThread.ts';
import type { ReportTotals } from '../report/reportWriter.ts';
import type { FoundKeys, KeyQuestion } from '../report/searchKeys.ts';
import type { RowQuestion } from '../report/searchRows.ts';
import { ChangedBuckets } from './changedBuckets.ts';
import { failRunsOfBefore, insertRun, type NewRun, readRuns, updateRun } from './runs.ts';
import { makeTables } from './tables.ts';

type About<Question> = Question & { bucket: string };

/** What SQLite says of a file that is damaged, or gone. */
const unreadable = /malformed|file is not a database|unable to open database file|disk I\/O error/;

/**
 * Knows the objects of buckets from their S3 Inventory reports. Which reports there are is answered at once; what stands in
 * them, threads look up, so that a long question holds up no short one.
 */
export class InventoryDb {
  readonly #changedBuckets: ChangedBuckets;
  readonly #reportFolder: string;
  readonly #database: Database;
  readonly #browsing = reportThread();
  readonly #searching = reportThread();
  readonly #counting = reportThread();

  constructor(userDataFolder: string) {
    this.#reportFolder = join(userDataFolder, 'inventory');
    this.#database = new Database({
      path: join(userDataFolder, 'inventory.db'),
      makeTables,
      onOpen: () => this.#cleanUp(),
    });
    this.#changedBuckets = new ChangedBuckets(this.#database);
  }

  /** To be called when this program changes objects of a bucket. Nothing else fails when it cannot be kept. */
  noteChange(bucket: string, time = Date.now()): void {
    try {
      this.#changedBuckets.note(bucket, time);
    } catch (error) {
      console.error(`[inventoryDb] The change of ${bucket} could not be noted:`, error);
    }
  }

  /** Whether this program has changed objects of a bucket after a moment, in milliseconds since 1970. */
  isChangedSince(bucket: string, time: number): boolean {
    return this.#changedBuckets.isChangedSince(bucket, time);
  }

  startRun(run: NewRun): void {
    this.#database.use((sql) => insertRun(sql, run));
  }

  finishRun(id: string, status: 'failed' | 'cancelled', error: string): void {
    this.#database.use((sql) => updateRun(sql, id, status, { error }));
  }

  /** Where a run writes its report, and what it needs for that. */
  placeOf(runId: string): { reportPath: string; downloadFolder: string } {
    mkdirSync(this.#reportFolder, { recursive: true });
    return {
      reportPath: join(this.#reportFolder, `${runId}.db`),
      downloadFolder: join(this.#reportFolder, runId),
    };
  }

  /** Ends a run well: from now on its report answers, in place of the one before. */
  publish({ id, bucket }: Pick<InventoryRun, 'id' | 'bucket'>, totals: ReportTotals): void {
    let needless = this.#reportOf(bucket);
    try {
      this.#database.change(
        (sql) => {
          updateRun(sql, id, 'success', totals);
          sql.run`INSERT OR REPLACE INTO reports VALUES (${bucket}, ${id})`;
        },
        { lasting: true },
      );
    } catch (error) {
      needless = id;
      throw error;
    } finally {
      if (needless) void this.#deleteReport(needless);
    }
  }

  listRuns(bucket: string, limit = 25): InventoryRun[] {
    return this.#database.use((sql) => readRuns(sql, bucket, limit));
  }

  getLatestSuccessfulRun(bucket: string): InventoryRun | undefined {
    return this.#database.use((sql) => readRuns(sql, bucket, 1, 'success')[0]);
  }

  hasBucketObjects(bucket: string): boolean {
    return this.listIndexedBuckets().some((indexed) => indexed.bucket === bucket);
  }

  /** The run whose report answers for a bucket now. Runs are history, and stay when the rows are cleared. */
  getIndexedRun(bucket: string): InventoryRun | undefined {
    return this.hasBucketObjects(bucket) ? this.getLatestSuccessfulRun(bucket) : undefined;
  }

  /** Those with the most data first. */
  listIndexedBuckets(): { bucket: string; objectCount: number; totalBytes: number }[] {
    return this.#database.use(
      (sql) => sql.all<{ bucket: string; objectCount: number; totalBytes: number }>`
        SELECT reports.bucket, object_count AS objectCount, total_bytes AS totalBytes
        FROM reports JOIN inventory_runs ON id = run_id WHERE object_count > 0 ORDER BY total_bytes DESC`,
    );
  }

  async getBucketStats(bucket: string): Promise<InventoryBucketStats> {
    const run = this.getLatestSuccessfulRun(bucket);
    const byStorageClass = this.hasBucketObjects(bucket)
      ? await this.#askReport(bucket, (path) => this.#browsing.ask('storageClasses', path))
      : [];
    return {
      objectCount: byStorageClass.reduce((sum, { count }) => sum + count, 0),
      totalBytes: byStorageClass.reduce((sum, { bytes }) => sum + bytes, 0),
      byStorageClass,
      lastSuccessfulRunAt: run?.completedAt,
      lastSuccessfulRunId: run?.id,
    };
  }

  browse({ bucket, ...page }: About<FolderPage>): Promise<{
    totalChildren: number;
    objects: ListedObject[];
  }> {
    return this.#askReport(bucket, (path) => this.#browsing.ask('browse', { path, ...page }));
  }

  searchKeys({ bucket, ...question }: About<KeyQuestion>): Promise<FoundKeys> {
    return this.#askReport(bucket, (path) => this.#searching.ask('searchKeys', { path, ...question }));
  }

  search({ bucket, ...question }: About<RowQuestion>): Promise<{
    totalMatched: number;
    rows: InventoryObjectRow[];
  }> {
    return this.#askReport(bucket, (path) => this.#searching.ask('search', { path, ...question }));
  }

  aggregateLifecycleCandidates({ bucket, ...query }: About<CandidateQuery>): Promise<CandidateAggregate> {
    return this.#askReport(bucket, (path) => this.#counting.ask('aggregate', { path, ...query }));
  }

  /** Forgets the rows of a bucket, and answers how many there were. */
  clearBucketObjects(bucket: string): number {
    const runId = this.#reportOf(bucket);
    if (!runId) return 0;
    const indexed = this.listIndexedBuckets().find((each) => each.bucket === bucket);
    this.#database.use((sql) => sql.run`DELETE FROM reports WHERE bucket = ${bucket}`);
    void this.#deleteReport(runId);
    return indexed?.objectCount ?? 0;
  }

  /** Deletes the whole index, with its history. When buckets were changed stays known: a report may be older than that. */
  async resetAll(): Promise<void> {
    this.#database.change((sql) => {
      sql.run`DELETE FROM reports`;
      sql.run`DELETE FROM inventory_runs`;
    });
    await this.#endThreads();
    await rm(this.#reportFolder, { recursive: true, force: true });
  }

  async close(): Promise<void> {
    this.#database.close();
    await this.#endThreads();
  }

  async #endThreads(): Promise<void> {
    await Promise.all(this.#threads.map((thread) => thread.end()));
  }

  get #threads() {
    return [this.#browsing, this.#searching, this.#counting];
  }

  #reportOf(bucket: string): string | undefined {
    return this.#database.use(
      (sql) =>
        sql.get<{ runId: string }>`SELECT run_id AS runId FROM reports WHERE bucket = ${bucket}`?.runId,
    );
  }

  async #askReport<Result>(bucket: string, ask: (path: string) => Promise<Result>): Promise<Result> {
    const runId = this.#reportOf(bucket);
    if (!runId) throw new Error(`${bucket} is not in the local index.`);
    try {
      return await ask(join(this.#reportFolder, `${runId}.db`));
    } catch (error) {
      // Another report may have taken its place meanwhile.
      const isReplaced = this.#reportOf(bucket) !== runId;
      if (isReplaced) return await this.#askReport(bucket, ask);
      if (!unreadable.test((error as Error).message)) throw error;
      this.clearBucketObjects(bucket);
      throw new Error(
        `The local index of ${bucket} was damaged, and has been removed. Read the inventory report in again.`,
        { cause: error },
      );
    }
  }

  async #deleteReport(runId: string): Promise<void> {
    const path = join(this.#reportFolder, `${runId}.db`);
    try {
      // Windows deletes no file that is open.
      await Promise.all(this.#threads.map((thread) => thread.isRunning && thread.ask('close', path)));
      await rm(path, { force: true });
    } catch (error) {
      console.warn(`[inventoryDb] ${path} goes at the next start:`, error);
    }
  }

  /** Once the program has ended in the middle of a run, nobody goes on with it. */
  #cleanUp(): void {
    this.#database.use((sql) => {
      try {
        failRunsOfBefore(sql);
        const kept = new Set(
          sql.all<{ runId: string }>`SELECT run_id AS runId FROM reports`.map(({ runId }) => `${runId}.db`),
        );
        for (const name of filesIn(this.#reportFolder)) {
          if (kept.has(name)) continue;
          void rm(join(this.#reportFolder, name), { recursive: true, force: true }).catch(() => {});
        }
      } catch (error) {
        console.warn('[inventoryDb] cleanupOrphanedRuns failed:', error);
      }
    });
  }
}

function reportThread() {
  return new AnsweringThread<typeof reportAnswers>(new URL('../report/reportThread.ts', import.meta.url));
}

function filesIn(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}
