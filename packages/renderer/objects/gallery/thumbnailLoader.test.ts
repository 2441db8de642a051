/*
 * Drives the thumbnail loader with fetches that stay open until a test ends them, so each step of
 * the queue, the budget and the counts can be looked at in between. A test asks with auto or
 * click, checks the states, then calls end to settle one fetch and let the next begin. The last
 * test leaves the loader out and fills the shared cache directly, with limits small enough to
 * count by hand.
 */
import { expect, test, vi } from 'vitest';
import { putThumbnail, thumbnailCache } from './thumbnailCache.ts';
import { createThumbnailLoader, type ThumbnailFetchResult } from './thumbnailLoader.ts';

const MiB = 1024 ** 2;

/** A loader whose fetches end when the test says so. The cache is for all, so each has ids of its own. */
function setUp(options: { concurrency?: number } = {}) {
  const prefix = crypto.randomUUID();
  const fetches = new Map<string, PromiseWithResolvers<ThumbnailFetchResult>>();
  const loader = createThumbnailLoader({
    ...options,
    fetch(id) {
      const fetching = Promise.withResolvers<ThumbnailFetchResult>();
      // Kept under the bare name, so that started() can join the names in the order in which their
      // fetches began.
      fetches.set(id.slice(prefix.length), fetching);
      return fetching.promise;
    },
  });
  const states = (...names: string[]) => names.map((name) => loader.state(prefix + name).status).join(' ');
  return {
    loader,
    states,
    started: () => [...fetches.keys()].join(''),
    auto: (name: string, size = 0) =>
      loader.request(prefix + name, { auto: true, expectedBytes: size * MiB, storageClass: 'STANDARD' }),
    click: (name: string, size = 0) =>
      loader.request(prefix + name, { expectedBytes: size * MiB, storageClass: 'glacier_ir' }),
    cancel: (name: string) => loader.cancel(prefix + name),
    state: (name: string) => loader.state(prefix + name),
    async end(name: string, result: ThumbnailFetchResult | Error) {
      const fetching = fetches.get(name)!;
      if (result instanceof Error) fetching.reject(result);
      else fetching.resolve(result);
      // The loader takes up a settled fetch only in a later microtask, so the state is polled
      // until it has left "loading".
      await expect.poll(() => states(name)).not.toBe('loading');
    },
  };
}

const picture = (size: number) => ({ src: 'data:image/webp;base64,', bytes: size * MiB });

test('a few load at once, the others in their turn unless nobody looks at them any more', async () => {
  const { loader, auto, cancel, end, started, states } = setUp();
  for (const name of 'abcdefgh') auto(name);
  expect([started(), states('f', 'g', 'h')]).toEqual(['abcdef', 'loading queued queued']);
  // Asking again for what is queued changes nothing, so the one cancel after it is enough to take
  // "g" out. Cancelling "a" has no effect, as its fetch has begun; the place that "c" frees
  // therefore goes to "h".
  auto('g');
  cancel('g');
  cancel('a');
  await end('c', picture(0));
  expect([started(), states('a', 'c', 'g', 'h')]).toEqual(['abcdefh', 'loading ready idle loading']);
  expect(loader.stats()).toMatchObject({ fetched: 7, inFlight: 6, queued: 0 });
});

test('by itself it reads no more than the budget, until the user asks for more', async () => {
  const { loader, auto, click, end, states } = setUp();
  // Of 50 MiB, "a" takes 49. With "b" it would be 51, so "b" is deferred and the view pauses; "c"
  // must then wait too, although its 1 KiB would still fit. The click on "d" is charged nothing
  // and passes.
  auto('a', 49);
  auto('b', 2);
  auto('c', 1 / 1024);
  click('d', 9);
  expect(states('a', 'b', 'c', 'd')).toBe('loading deferred deferred loading');
  // A deferred thumbnail stays so when it is asked for automatically; only the click takes it out
  // and starts it.
  auto('b', 2);
  click('b', 2);
  expect(states('b', 'c')).toBe('loading deferred');
  expect(loader.stats()).toMatchObject({ autoBytes: 49 * MiB, deferred: 1 });

  loader.loadMore();
  expect(states('c')).toBe('loading');
  // What was not read after all is there for others.
  await end('a', { reason: 'No preview for this object', bytes: 0, requests: 1 });
  await end('c', new Error('Access denied'));
  expect(loader.stats()).toMatchObject({ autoBytes: 0, autoBudgetBytes: 100 * MiB });
});

test('a failure is told and can be tried again; that there is no thumbnail is final', async () => {
  const { auto, end, state, states } = setUp();
  auto('a');
  auto('b');
  await end('a', new Error('Access denied'));
  await end('b', { reason: 'No preview for this object', bytes: 0 });
  expect([state('a'), state('b')]).toEqual([
    { status: 'error', message: 'Access denied' },
    { status: 'unavailable', reason: 'No preview for this object' },
  ]);
  // Asking again clears the error and fetches anew, while "b" is answered from the cache, where
  // its reason was kept.
  auto('a');
  auto('b');
  expect(states('a', 'b')).toBe('loading unavailable');
});

test('a new view begins at nothing, and goes on as soon as the old one has ended', async () => {
  const { loader, auto, click, end, states } = setUp({ concurrency: 2 });
  auto('a', 1);
  click('b');
  auto('c');
  // This also starts "c", which is why three thumbnails and six requests are counted: two requests
  // each, booked at the start.
  await end('a', picture(2));
  expect(loader.usage()).toEqual({
    thumbnails: 3,
    requests: 6,
    bytes: 2 * MiB,
    byStorageClass: {
      STANDARD: { thumbnails: 2, requests: 4, bytes: 2 * MiB },
      GLACIER_IR: { thumbnails: 1, requests: 2, bytes: 0 },
    },
  });
  loader.reset();
  auto('d');
  // "b" and "c" still hold both places after the reset, so "d" has to queue.
  expect(states('b', 'c', 'd')).toBe('loading loading queued');
  await end('b', picture(3));
  expect(states('b', 'd')).toBe('ready loading');
  // The 3 MiB of "b" go to the view in which it started; the new one counts only "d".
  expect([loader.usage().bytes, loader.usage().thumbnails, loader.stats().fetched]).toEqual([0, 1, 1]);
});

test('it tells of every change', () => {
  const { loader, auto, cancel } = setUp({ concurrency: 1 });
  const listener = vi.fn();
  const stop = loader.subscribe(listener);
  auto('a');
  auto('b');
  cancel('b');
  cancel('b');
  // One call each for the two requests and the first cancel; the second cancel finds nothing to
  // remove.
  expect(listener).toHaveBeenCalledTimes(3);
  stop();
  loader.reset();
  expect(listener).toHaveBeenCalledTimes(3);
});

test('the cache lets go of what was kept first', () => {
  const put = (id: string, length: number, maxEntries = 3) =>
    putThumbnail(id, { status: 'ready', src: 'x'.repeat(length) }, 10, maxEntries);
  const kept = () => [...thumbnailCache.keys()].join('');
  // Room for a single entry pushes out whatever the earlier tests left in the shared cache.
  put('', 0, 1);
  // Putting "a" again moves it to the end, so "b" is now the oldest.
  for (const id of 'abca') put(id, 3);
  expect(kept()).toBe('bca');
  // 9 + 5 = 14 characters exceed 10; dropping "b" leaves 11, and dropping "c" leaves 8.
  put('d', 5);
  expect(kept()).toBe('ad');
  put('e', 11);
  expect(kept()).toBe('ad');
});
