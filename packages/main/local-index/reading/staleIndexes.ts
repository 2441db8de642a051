import { inventoryEvents, type StaleIndex } from '@corvane/bridge/local-index/inventory.ts';
import type { Page } from '@corvane/shell';
import { onWakeUp } from '../../async/onWakeUp.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { push } from '../../requests/bridge.ts';
import type { InventoryDb } from '../database/inventoryDb.ts';
import { indexDataTime, LOCAL_INDEX_FRESH_MS } from './freshness.ts';

/** In milliseconds. */
const CHECK_INTERVAL_MS = 6 * 3_600_000;
const STARTUP_DELAY_MS = 30_000;
const wakeDelay = 15_000;

/** The indexes that are a day old or older, or of no known age; those with the most data first. */
export function findStaleIndexes(db: InventoryDb, now = Date.now()): StaleIndex[] {
  return db.listIndexedBuckets().flatMap(({ bucket, objectCount }) => {
    const run = db.getLatestSuccessfulRun(bucket);
    const { at } = indexDataTime(run);
    const ageMs = at === undefined ? null : now - at;
    if (ageMs !== null && ageMs < LOCAL_INDEX_FRESH_MS) return [];
    return { bucket, lastSuccessfulRunAt: run?.completedAt ?? null, ageMs, objectCount };
  });
}

/** Tells the window now and then which indexes are old. Whether to read a newer report in is the user's choice. */
export class StalenessNotifier {
  readonly #db: InventoryDb;
  readonly #getMainWindow: () => { page: Pick<Page, 'send'> } | null;
  #pending: NodeJS.Timeout | undefined;
  #endWatch: (() => void) | undefined;

  constructor(db: InventoryDb, getMainWindow: () => { page: Pick<Page, 'send'> } | null) {
    this.#db = db;
    this.#getMainWindow = getMainWindow;
  }

  start(): void {
    if (this.#endWatch) return;
    this.#checkIn(STARTUP_DELAY_MS);
    // No timer runs while the computer sleeps.
    this.#endWatch = onWakeUp(() => this.#checkIn(wakeDelay));
  }

  stop(): void {
    clearTimeout(this.#pending);
    this.#endWatch?.();
    this.#endWatch = undefined;
  }

  #checkIn(delay: number): void {
    clearTimeout(this.#pending);
    this.#pending = setTimeout(() => this.#check(), delay).unref();
  }

  #check(): void {
    try {
      const stale = findStaleIndexes(this.#db);
      push(this.#getMainWindow()?.page, inventoryEvents.onInventoryStaleIndexes, { stale });
    } catch (error) {
      console.error('[inventoryScheduler] tick failed:', messageOf(error));
    }
    this.#checkIn(CHECK_INTERVAL_MS);
  }
}
