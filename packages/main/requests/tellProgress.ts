import { bulkEvents } from '@corvane/bridge/bucket-settings/bulk.ts';
import type { RequestEvent } from '@corvane/shell';
import { push } from './bridge.ts';

/** In milliseconds: nobody reads faster. */
const pause = 200;

/** Tells the page that has asked for a run how far it is, a few times a second. */
export function tellProgress({ page }: Pick<RequestEvent, 'page'>, runId: unknown): (done: number) => void {
  let toldAt = performance.now();
  return (done) => {
    if (typeof runId !== 'string' || performance.now() - toldAt < pause) return;
    toldAt = performance.now();
    push(page, bulkEvents.onBulkProgress, { runId, done });
  };
}
