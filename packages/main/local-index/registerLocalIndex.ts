/*
 * Connects the window's requests to the local index: reading and searching it, reading reports in,
 * and emptying it. One database serves the handlers and the notifier of old indexes, while the
 * ingests are given the same services. Whether the connection is to AWS is asked anew at each
 * request for status, browsing, key search or a new ingest, so a change of connection counts at
 * once; the other handlers work on the index whatever the connection. Most handlers do their work
 * inside answer, each with its own text for failure.
 */
import { inventoryRequests } from '@corvane/bridge/local-index/inventory.ts';
import type { RequestRegistry } from '@corvane/shell';
import type { BackgroundWork, S3ClientManager } from '../connections/index.ts';
import { answer, refuse } from '../requests/answer.ts';
import { registerHandlers } from '../requests/bridge.ts';
import { isFilled, isText, numberWithin, requireInput } from '../requests/inputs.ts';
import { logged } from '../requests/loggedHandlers.ts';
import { type IngestOptions, InventoryIngests } from './ingest/inventoryIngests.ts';
import { browseIndex } from './reading/browseIndex.ts';
import { getLocalIndexStatus, notIndexed } from './reading/freshness.ts';
import { failedSearch, searchLocalIndexKeys, validateKeySearchInput } from './reading/keySearch.ts';
import { findStaleIndexes, StalenessNotifier } from './reading/staleIndexes.ts';

/**
 * The ingests receive this whole object, so it must hold all that they need; the database and the
 * window come from their options.
 */
interface LocalIndexServices extends IngestOptions {
  clients: S3ClientManager;
  work: Pick<BackgroundWork, 'register'>;
}

const pageSize = numberWithin(1, 1000, Math.floor);
/**
 * Above this bound whole numbers are no longer exact, and a page could begin at the wrong row.
 */
const startAt = numberWithin(0, Number.MAX_SAFE_INTEGER, Math.floor);

/** Answers the window's requests for the index of buckets' objects on this computer. */
export function registerLocalIndex(requests: RequestRegistry, services: LocalIndexServices): void {
  const { db, clients, work, getMainWindow } = services;
  const ingests = new InventoryIngests(services);
  const notifier = new StalenessNotifier(db, getMainWindow);
  notifier.start();
  work.register(ingests);
  work.register({
    name: 'local index',
    // Suspending is the same as stopping: it clears the timer and ends the watch for waking up.
    // Starting again then waits the full startup delay before the first check, and a second start
    // without a stop does nothing.
    stop: () => notifier.stop(),
    resume: () => notifier.start(),
    suspend: () => notifier.stop(),
  });
  /** The index knows buckets of AWS by their names. Another server may have one of the same name. */
  const isAtAws = () => !clients.getEndpointConfig();

  const handlers = logged<typeof inventoryRequests>({
    inventoryListIndexedBuckets: () =>
      answer('Failed to list buckets', () => ({ buckets: db.listIndexedBuckets() })),

    inventoryIndexStatus: ({ bucket }) =>
      answer('Could not read Local Index status', () => {
        requireInput(isFilled(bucket) && bucket.trim().length <= 255, 'bucket is required');
        return { status: isAtAws() ? getLocalIndexStatus(bucket.trim(), db) : notIndexed };
      }),

    inventoryGetStaleBuckets: () =>
      answer('Failed to compute stale buckets', () => ({ stale: findStaleIndexes(db) })),

    inventoryGetBucketStats: ({ bucket }) =>
      answer('Failed to read stats', async () => ({ stats: await db.getBucketStats(required(bucket)) })),

    inventoryBrowse: (request) =>
      answer('Local-index browse failed', async () => {
        if (!isAtAws()) return { indexed: false as const, objects: [] };
        const page = await browseIndex(request, db);
        // Returns before the bucket is followed, so a page that the index cannot give leaves the
        // clients untouched and has no region.
        if (!page.indexed) return page;
        // The user looks at this bucket now, as when it is listed.
        const bucket = request.bucket.trim();
        clients.followBucket(bucket);
        return { ...page, region: clients.regionOf(bucket) };
      }),

    inventorySearch: ({ bucket, filter, limit, offset, orderBy, orderDir }) =>
      answer('Search failed', () =>
        db.search({
          bucket: required(bucket),
          filter: filter ?? undefined,
          limit: pageSize(limit, 100),
          offset: startAt(offset, 0),
          orderBy,
          orderDir,
        }),
      ),

    async inventorySearchKeys(request) {
      if (isAtAws()) return await searchLocalIndexKeys(request, db);
      // The request is checked here as well, so a malformed one gets the same error on any server,
      // and only a valid one is told that nothing is indexed.
      const valid = validateKeySearchInput(request);
      if (isText(valid)) return failedSearch(valid);
      return { success: true, indexed: false, status: notIndexed, results: [], listRequests: 0 };
    },

    inventoryListRuns: ({ bucket, limit }) =>
      answer('Failed to read runs', () => ({ runs: db.listRuns(required(bucket), limit) })),

    inventoryStartIngest: (request) =>
      answer('Could not start indexing', () => {
        const { sourceBucket, inventoryId, destination } = request;
        // A request without a destination fails with this message too, not with a TypeError,
        // because of the optional access.
        requireInput(
          [sourceBucket, inventoryId, destination?.bucket].every(isFilled),
          'sourceBucket, inventoryId, and destination.bucket are required',
        );
        requireInput(isAtAws(), 'Only buckets at AWS have inventory reports.');
        return { runId: ingests.start(request) };
      }),

    inventoryCancelIngest: (request) => (ingests.cancel(request) ? { success: true } : refuse('notRunning')),

    inventoryIsIngestRunning: ({ sourceBucket, inventoryId }) => ({
      success: true,
      running: ingests.isRunning(sourceBucket, inventoryId),
    }),

    inventoryClearBucket: ({ bucket }) =>
      answer('Failed to clear bucket', () => {
        // The bucket is checked before the ingests are asked, so a missing one gets its own
        // message.
        requireInput(
          !ingests.isRunning(required(bucket)),
          'Inventory ingestion is running. Wait for it to stop before clearing the local index.',
        );
        return { removed: db.clearBucketObjects(bucket) };
      }),

    inventoryResetIndex: () =>
      answer('Failed to reset index', async () => {
        // The ingests must have stopped before the reset, or one of them could still write to the
        // index while it is emptied.
        await ingests.stop();
        await db.resetAll();
        return {};
      }),
  });
  registerHandlers(requests, inventoryRequests)(handlers);
}

function required(bucket: unknown): string {
  requireInput(isText(bucket) && bucket, 'bucket is required');
  return bucket;
}
