import { messageOf } from '../../answers/messageOf.ts';
import { type CachedThumbnail, putThumbnail, thumbnailCache } from './thumbnailCache.ts';
import { addThumbnailUsage, EMPTY_THUMBNAIL_USAGE, type ThumbnailUsage } from './thumbnailUsage.ts';

/** How much is read by itself in each view of a folder, and as much again each time the user asks for more. */
export const THUMBNAIL_AUTO_BUDGET_BYTES = 50 * 1024 ** 2;
const THUMBNAIL_CONCURRENCY = 6;
/** An object's metadata, and the whole object. */
const THUMBNAIL_REQUESTS_PER_FETCH = 2;
const THUMBNAIL_CACHE_MAX_BYTES = 32 * 1024 ** 2;
const THUMBNAIL_CACHE_MAX_ENTRIES = 3_000;

interface ThumbnailRequestOptions {
  /** Nobody clicked for the thumbnail, so the budget must allow it. */
  auto?: boolean;
  /** The object's size as listed. */
  expectedBytes?: number | undefined;
  storageClass?: string | undefined;
}

/** What became of a thumbnail: a small picture as a data URL or why there is none, and what that took of S3. */
export type ThumbnailFetchResult = ({ src: string } | { src?: undefined; reason?: string | undefined }) & {
  bytes: number;
  requests?: number;
};

export type ThumbnailState =
  | CachedThumbnail
  /** "deferred" waits for the user to allow more. */
  | { readonly status: 'idle' | 'queued' | 'loading' | 'deferred' }
  | { readonly status: 'error'; readonly message: string };

interface LoaderOptions {
  fetch: (id: string) => Promise<ThumbnailFetchResult>;
  concurrency?: number;
  cacheMaxBytes?: number;
  cacheMaxEntries?: number;
  autoLoadBudgetBytes?: number;
}

export type ThumbnailLoader = ReturnType<typeof createThumbnailLoader>;

const idle: ThumbnailState = { status: 'idle' };
const queued: ThumbnailState = { status: 'queued' };
const loading: ThumbnailState = { status: 'loading' };
const waiting: ThumbnailState = { status: 'deferred' };

/** Loads thumbnails, a few at once, and by itself no more than the budget of a folder's view allows. */
export function createThumbnailLoader({
  fetch,
  concurrency = THUMBNAIL_CONCURRENCY,
  cacheMaxBytes = THUMBNAIL_CACHE_MAX_BYTES,
  cacheMaxEntries = THUMBNAIL_CACHE_MAX_ENTRIES,
  autoLoadBudgetBytes = THUMBNAIL_AUTO_BUDGET_BYTES,
}: LoaderOptions) {
  const mostAtOnce = Math.max(1, Math.floor(concurrency));
  const budgetStep = Math.max(0, autoLoadBudgetBytes);
  /** In the order in which they were asked for. */
  const queue = new Map<string, ThumbnailRequestOptions>();
  const deferred = new Map<string, ThumbnailRequestOptions>();
  const inFlight = new Set<string>();
  const errors = new Map<string, ThumbnailState>();
  const listeners = new Set<() => void>();
  let view = openView(budgetStep);

  const notify = () => {
    for (const listener of listeners) listener();
  };

  const start = async (id: string, options: ThumbnailRequestOptions) => {
    const { auto, storageClass } = options;
    const expected = chargeOf(options);
    // What ends in a later view is still counted in this one.
    const startedIn = view;
    const count = (thumbnails: number, requests: number, bytes: number) => {
      startedIn.usage = addThumbnailUsage(startedIn.usage, storageClass, { thumbnails, requests, bytes });
    };
    inFlight.add(id);
    startedIn.fetched++;
    startedIn.autoBytes += expected;
    count(1, THUMBNAIL_REQUESTS_PER_FETCH, 0);
    try {
      const result = await fetch(id);
      const { bytes, requests = THUMBNAIL_REQUESTS_PER_FETCH } = result;
      count(0, requests - THUMBNAIL_REQUESTS_PER_FETCH, bytes);
      if (auto) startedIn.autoBytes += bytes - expected;
      const entry: CachedThumbnail =
        result.src === undefined
          ? { status: 'unavailable', reason: result.reason || 'No preview available' }
          : { status: 'ready', src: result.src };
      putThumbnail(id, entry, cacheMaxBytes, cacheMaxEntries);
    } catch (error) {
      startedIn.autoBytes -= expected;
      errors.set(id, { status: 'error', message: messageOf(error, String(error)) });
    }
    inFlight.delete(id);
    pump();
  };

  /** Once the budget is used up, it stays so: a small thumbnail does not pass a large one that waits. */
  const hasBudgetFor = (options: ThumbnailRequestOptions) => {
    view.isPaused ||= view.autoBytes + chargeOf(options) > view.autoBudgetBytes;
    return !view.isPaused;
  };

  const pump = () => {
    for (const [id, options] of queue) {
      if (inFlight.size >= mostAtOnce) break;
      queue.delete(id);
      if (thumbnailCache.has(id)) continue;
      if (!options.auto || hasBudgetFor(options)) void start(id, options);
      else deferred.set(id, options);
    }
    notify();
  };

  return {
    /** Asks for a thumbnail, unless it is there or on its way. */
    request(id: string, options: ThumbnailRequestOptions = {}): void {
      if (thumbnailCache.has(id) || queue.has(id) || inFlight.has(id)) return;
      if (options.auto && deferred.has(id)) return;
      deferred.delete(id);
      errors.delete(id);
      queue.set(id, options);
      pump();
    },
    /** Nobody looks at the thumbnail any more. What has begun is finished all the same. */
    cancel(id: string): void {
      const wasDeferred = deferred.delete(id);
      if (queue.delete(id) || wasDeferred) notify();
    },
    /** Answers the same object until something changes. */
    state(id: string): ThumbnailState {
      return (
        thumbnailCache.get(id) ??
        (inFlight.has(id) ? loading : undefined) ??
        (queue.has(id) ? queued : undefined) ??
        (deferred.has(id) ? waiting : undefined) ??
        errors.get(id) ??
        idle
      );
    },
    stats() {
      const { fetched, autoBytes, autoBudgetBytes, isPaused } = view;
      return {
        fetched,
        inFlight: inFlight.size,
        queued: queue.size,
        deferred: deferred.size,
        autoBytes,
        autoBudgetBytes,
        /** The budget is used up: nothing more loads by itself. */
        isPaused,
      };
    },
    usage: (): ThumbnailUsage => view.usage,
    /** Allows as much again, and goes on with what had to wait. */
    loadMore(): void {
      view.autoBudgetBytes += budgetStep;
      view.isPaused = false;
      for (const [id, options] of deferred) if (!inFlight.has(id)) queue.set(id, options);
      deferred.clear();
      pump();
    },
    /** Begins a new view: nothing waits, and nothing is counted yet. */
    reset(): void {
      view = openView(budgetStep);
      for (const list of [queue, deferred, errors]) list.clear();
      notify();
    },
    /** Tells of every change until the returned function is called. */
    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

/** What a folder's view has taken so far. */
function openView(autoBudgetBytes: number) {
  return { fetched: 0, autoBytes: 0, autoBudgetBytes, isPaused: false, usage: EMPTY_THUMBNAIL_USAGE };
}

/** What a request takes of the budget beforehand. */
function chargeOf({ auto, expectedBytes = 0 }: ThumbnailRequestOptions): number {
  return auto ? Math.max(0, expectedBytes) : 0;
}
