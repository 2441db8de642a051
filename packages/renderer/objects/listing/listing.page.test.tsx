/*
 * Runs the listing hooks in a real component against an answered API and watches two records: the
 * requests that were made and the texts that were drawn. A test changes what the server holds,
 * causes an event such as a Region change, a new connection, a reopened folder or a finished job,
 * and then polls until the screen has settled. The query client, the drawn texts and the latest
 * hook result are shared by the tests; the first two are made anew before each one.
 */
import { sampleTransferJob } from '@corvane/bridge/cross-profile/sampleTransferJob.ts';
import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import type { EditEvent } from '@corvane/bridge/edit-in-place/requests.ts';
import type { ListedObject, ListObjectsRequest, ObjectListing } from '@corvane/bridge/objects/browsing.ts';
import type { PrefixMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { StrictMode } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { credentialsStore, regionStore } from '../../connections/index.ts';
import { answerApi } from '../../testing/index.ts';
import {
  continuousBucketObjectsQueryKey,
  resetContinuousBucketObjects,
  useContinuousBucketObjects,
} from './continuousListing.ts';
import { listObjectsPage } from './listObjectsPage.ts';
import { useForgetListings } from './useForgetListings.ts';
import { useRefreshAfterEdits } from './useRefreshAfterEdits.ts';
import { useRefreshAfterMoves } from './useRefreshAfterMoves.ts';

/**
 * Size and date are the same for each file, so two readings of the same keys count as unchanged
 * when keepUnchanged compares them.
 */
const files = (...keys: string[]): ListedObject[] =>
  keys.map((key) => ({ key, isFolder: false, size: 1, lastModified: new Date(0) }));

/** Answers listings: each page is a list of keys, and its token the number of the next one. */
function answerPages(pages: () => string[][]) {
  // The pages come from a function, so a test can reassign its variable between requests and the
  // next answer follows it.
  const asked: ListObjectsRequest[] = [];
  answerApi({
    listObjectsForBucket: async (request): Promise<ObjectListing> => {
      asked.push(request);
      // No token means page 0. Of three pages, page 0 hands out '1', page 1 hands out '2', and
      // page 2 ends the list without one. A token must not point past the last page, as spreading
      // undefined throws.
      const page = Number(request.continuationToken ?? 0);
      const isTruncated = page + 1 < pages().length;
      const objects = files(...pages()[page]!);
      return {
        success: true,
        objects,
        isTruncated,
        ...(isTruncated && { nextContinuationToken: `${page + 1}` }),
      };
    },
  });
  return asked;
}

let client: QueryClient;
/** What was on the screen, one after another. */
let shown: string[];
/**
 * Replaced at each drawing, so read it afresh after waiting instead of keeping a copy.
 */
let list: ReturnType<typeof useContinuousBucketObjects>;

function List({ bucket = 'photos' }: { bucket?: string | undefined }) {
  // These stay mounted when the bucket changes, so events about 'photos' are still heard while
  // 'logs' is on the screen.
  useForgetListings();
  useRefreshAfterMoves();
  useRefreshAfterEdits();
  list = useContinuousBucketObjects(bucket, '');
  const text = list.data?.pages.flatMap(({ objects }) => objects.map(({ key }) => key)).join() ?? list.status;
  // Strict mode and fetch states draw the same text repeatedly; only a change is recorded. Until
  // there is data the text is the status, such as 'pending'.
  if (shown.at(-1) !== text) shown.push(text);
  return text;
}
const screen = (bucket?: string) => (
  <StrictMode>
    <QueryClientProvider client={client}>
      <List bucket={bucket} />
    </QueryClientProvider>
  </StrictMode>
);
/**
 * The Region must match the one set before each test, or ageing would miss the entry that the hook
 * reads.
 */
const key = continuousBucketObjectsQueryKey({ bucketName: 'photos', prefix: '', region: 'eu-west-1' });
/** Makes the listing look as if it had been read so many seconds ago. */
const age = (seconds: number) =>
  client.setQueryData(key, (data) => (data ? { ...(data as object) } : data), {
    updatedAt: Date.now() - seconds * 1_000,
  });

beforeEach(() => {
  // Five minutes by default, so a listing aged by 60 seconds is not yet stale to the query client
  // itself; the request expected then comes from the hook's own freshness limit.
  client = new QueryClient({ defaultOptions: { queries: { staleTime: 300_000 } } });
  shown = [];
  credentialsStore.setState({ ...credentialsStore.getInitialState(), accessKeyId: 'AKIA1' });
  regionStore.setState({ region: 'eu-west-1' });
});

test('an indexed bucket of AWS is listed from the index to the end, any other one from S3', async () => {
  // Records the requests to S3 only; what the index is asked does not appear here.
  const asked = answerPages(() => [['live']]);
  const indexed = {
    success: true,
    indexed: true,
    objects: files('indexed'),
    isTruncated: true,
    nextContinuationToken: 'local-index:1',
    totalChildren: 2,
    indexUpdatedAt: 5,
    latencyMs: 0.1,
  } as const;
  // The leading space in the prefix has to reach the request as it is.
  const first = { bucketName: 'photos', prefix: ' a/', maxKeys: 1 };
  const next = { ...first, continuationToken: 'local-index:1' };

  answerApi({ inventoryBrowse: async () => indexed });
  expect(await listObjectsPage(first)).toEqual({ ...indexed, source: 'local-index' });
  // The index would answer here too, but a token that is not its own must go on where it came
  // from.
  expect(await listObjectsPage({ ...first, continuationToken: '0' })).toMatchObject({ source: 's3' });
  // The names of other servers' buckets may be those of indexed ones.
  credentialsStore.setState({ endpointUrl: 'https://minio.example' });
  expect(await listObjectsPage(first)).toMatchObject({ source: 's3' });
  credentialsStore.setState({ endpointUrl: undefined });

  // The index answers but does not have the bucket. A first page can still turn to S3, while a
  // later one cannot, since S3 did not issue its token.
  answerApi({ inventoryBrowse: async () => ({ success: true, indexed: false, objects: [] }) });
  expect(await listObjectsPage(first)).toMatchObject({ source: 's3' });
  await expect(listObjectsPage(next)).rejects.toThrow(
    'The local index changed while paging; return to the first page and retry',
  );
  // A failing index is treated like one without the bucket for a first page; while paging, its own
  // message is passed on.
  answerApi({ inventoryBrowse: () => Promise.reject(new Error('Locked.')) });
  expect(await listObjectsPage(first)).toMatchObject({ source: 's3' });
  await expect(listObjectsPage(next)).rejects.toThrow('Locked.');
  // Four requests reached S3: the one with token '0', then first pages for the other server, the
  // bucket that is not indexed and the failing index. Neither later page did.
  expect(asked).toEqual([
    { bucketName: 'photos', prefix: ' a/', continuationToken: '0', maxKeys: 1 },
    ...Array(3).fill({ bucketName: 'photos', prefix: ' a/', maxKeys: 1 }),
  ]);

  // The index still rejects at this point, so the request falls through to S3, and the code of
  // that refusal must stay on the thrown error.
  answerApi({
    listObjectsForBucket: async () => ({ success: false, error: '', code: 'AccessDenied', objects: [] }),
  });
  await expect(listObjectsPage(first)).rejects.toMatchObject({
    message: 'Failed to list objects from bucket.',
    code: 'AccessDenied',
  });
});

test('the list stays and is asked for once when the Region changes under it', async () => {
  let reply: (listing: ObjectListing) => void = () => {};
  let asked = 0;
  answerApi({
    listObjectsForBucket: () => {
      asked += 1;
      return new Promise((resolve) => {
        reply = resolve;
      });
    },
  });
  await render(screen());
  // The request has to be on its way before the Region changes, or there would be nothing to
  // share.
  await expect.poll(() => asked).toBe(1);
  // The new Region means another query key, yet listPageOnce hands it the promise already running
  // for the old one, so a single reply fills both.
  regionStore.setState({ region: 'us-west-2' });
  reply({ success: true, objects: files('a'), isTruncated: false });
  await expect.poll(() => shown).toEqual(['pending', 'a']);
  // No request is running any more, and 'eu-north-1' was never listed, so what was read under
  // another Region has to serve.
  regionStore.setState({ region: 'eu-west-1' });
  regionStore.setState({ region: 'eu-north-1' });
  await expect.poll(() => list.isFetching).toBe(false);
  expect(asked).toBe(1);
  expect(shown).toEqual(['pending', 'a']);
});

test('nothing of a connection is shown under the next one, nor what comes late of it', async () => {
  // Resolvers in the order of the requests, which lets the test answer them in any order.
  const replies: ((listing: ObjectListing) => void)[] = [];
  answerApi({ listObjectsForBucket: () => new Promise((resolve) => replies.push(resolve)) });
  const answer = (index: number, name: string) =>
    replies[index]?.({ success: true, objects: files(name), isTruncated: false });
  await render(screen());
  await expect.poll(() => replies.length).toBe(1);
  answer(0, 'of the first');
  await expect.poll(() => shown).toEqual(['pending', 'of the first']);

  // Leaves a second request of the old connection open while the connection changes.
  const late = list.refetch();
  await expect.poll(() => replies.length).toBe(2);
  credentialsStore.setState({ endpointUrl: 'https://minio.example' });
  await expect.poll(() => replies.length).toBe(3);
  // Answered before the new connection's own request, so that it would be drawn if it were let in.
  answer(1, 'late');
  answer(2, 'of the second');
  // The refetch may end in a rejection once its query is dropped; either end is fine here.
  await late.catch(() => {});
  // The second 'pending' shows that the old list had gone before the new one arrived.
  await expect.poll(() => shown).toEqual(['pending', 'of the first', 'pending', 'of the second']);
});

test('a folder seen before shows at once, and one request refreshes however many pages of it', async () => {
  let pages = [['a', 'b'], ['c', 'd'], ['e']];
  const asked = answerPages(() => pages);
  const view = await render(screen());
  await expect.poll(() => list.hasNextPage).toBe(true);
  await list.fetchNextPage();
  await list.fetchNextPage();
  await expect.poll(() => shown.at(-1)).toBe('a,b,c,d,e');

  // Going to 'logs' and back changes the query key, which runs the hook's opening effect again.
  // Both records are emptied in between, so they hold only what the return causes.
  const openAgain = async () => {
    await view.rerender(screen('logs'));
    await expect.poll(() => list.isFetching).toBe(false);
    shown = [];
    asked.length = 0;
    await view.rerender(screen());
    await expect.poll(() => list.isFetching).toBe(false);
  };
  age(0);
  await openAgain();
  expect([shown, asked.length]).toEqual([['a,b,c,d,e'], 0]);
  // Only the first page is read. It brings no unknown key, so the two pages after it are kept:
  // three pages for one request.
  age(60);
  await openAgain();
  expect([shown, asked.length]).toEqual([['a,b,c,d,e'], 1]);

  // What is new may have pushed others onto a page that was not read again.
  pages = [
    ['a', 'a2'],
    ['b', 'c'],
    ['d', 'e'],
  ];
  // The key 'a2' is unknown to the old pages, so they are dropped and the list grows anew from its
  // first page.
  age(60);
  await openAgain();
  expect([shown, asked.length]).toEqual([['a,b,c,d,e', 'a,a2'], 1]);

  await list.fetchNextPage();
  // Marks the listing without reading it. On opening it is cut to one page before the request, so
  // two loaded pages still cost one; the old text may be drawn first, hence only the last is
  // compared.
  await client.invalidateQueries({ queryKey: ['bucketObjects', 'photos'], refetchType: 'none' });
  await openAgain();
  expect([shown.at(-1), asked.length]).toEqual(['a,a2', 1]);

  await list.fetchNextPage();
  asked.length = 0;
  // A plain refetch would read both loaded pages one after the other; cutting first leaves one
  // request.
  await resetContinuousBucketObjects(client, { bucketName: 'photos', prefix: '', region: 'eu-west-1' });
  await expect.poll(() => shown.at(-1)).toBe('a,a2');
  expect(asked).toHaveLength(1);
});

test('once objects were moved their bucket is listed anew, also for whoever was elsewhere by then', async () => {
  let pages = [['a', 'b'], ['old/']];
  answerPages(() => pages);
  // Hooks may subscribe more than once, and the returned functions remove nothing, so the last
  // listener is the one to call.
  const listeners: ((job: PrefixMoveJob) => void)[] = [];
  let tell: (job: CrossProfileTransferJob) => void = () => {};
  answerApi({
    onPrefixMoveProgress(listener) {
      listeners.push(listener);
      return () => {};
    },
    onCrossProfileTransferProgress(listener) {
      tell = listener;
      return () => {};
    },
  });
  const endMove = (name: string) => {
    // The server's pages change before the event, because the listing may be read again as soon as
    // it is told.
    pages = [['a', 'b'], [name]];
    listeners.at(-1)!({ bucketName: 'photos', status: 'completed' } as PrefixMoveJob);
  };
  const view = await render(screen());
  await expect.poll(() => list.hasNextPage).toBe(true);
  await list.fetchNextPage();
  // Both loaded pages are on the screen and are read again, so the new name appears without asking
  // for the next page.
  endMove('new/');
  await expect.poll(() => shown.at(-1)).toBe('a,b,new/');

  await view.rerender(screen('logs'));
  // Nobody shows 'photos' now, so its listing is only marked; coming back cuts it to 'a,b' and the
  // second page must be fetched.
  endMove('newer/');
  await view.rerender(screen());
  await expect.poll(() => shown.at(-1)).toBe('a,b');
  await list.fetchNextPage();
  await expect.poll(() => shown.at(-1)).toBe('a,b,newer/');

  // Two pages are loaded but the server has one left. The reading stops where no next token comes,
  // which leaves 'b' alone.
  pages = [['b']];
  tell(sampleTransferJob({ status: 'running' }));
  tell(sampleTransferJob({ status: 'completed', source: { accountId: 'ana', bucket: 'photos' } }));
  await expect.poll(() => shown.at(-1)).toBe('b');
});

test('a save of an object that is open in another program shows in its bucket', async () => {
  let pages = [['a']];
  answerPages(() => pages);
  let tell: (event: EditEvent) => void = () => {};
  answerApi({
    onEditInPlaceEvent(listener) {
      tell = listener;
      return () => {};
    },
  });
  await render(screen());
  // The first listing must be drawn before the pages change, or it would already hold the new key
  // and prove nothing.
  await expect.poll(() => shown.at(-1)).toBe('a');
  pages = [['a', 'a (edited)']];
  // The saved key is not in the cached page, so correcting known objects would not be enough; the
  // bucket has to be listed again.
  tell({ type: 'uploaded', session: { bucket: 'photos', key: 'a (edited)' } as EditSession });
  await expect.poll(() => shown.at(-1)).toBe('a,a (edited)');
});
