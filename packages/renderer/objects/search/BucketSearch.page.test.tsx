/*
 * Runs the bucket's path and its search in a real browser, with `answerApi` giving the replies of
 * the bridge. The first tests follow the path: the prefixes it opens and how it folds. The others
 * type into the search and check which source is asked, what is said about requests and price, and
 * where the focus goes. The sources are the local index, the S3 Metadata table by way of Athena,
 * and a listing of the bucket itself.
 */
import type { BucketKeySearch, KeySearchHit } from '@corvane/bridge/objects/browsing.ts';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, regionStore } from '../../connections/index.ts';
import { BillableOperationProvider } from '../../cost/index.ts';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { BucketSearch, type BucketSearchProps } from './BucketSearch.tsx';

/**
 * The width is fixed, because folding depends on it: 900 pixels by default, less where a test
 * needs a tight path.
 */
const search = (props: Partial<BucketSearchProps> = {}, width = 900) => (
  <div className="flex" style={{ width }}>
    <BucketSearch
      bucketName="photos"
      currentPath=""
      onBreadcrumbClick={() => {}}
      onSearchResultClick={() => {}}
      {...props}
    />
  </div>
);
const bar = (...look: Parameters<typeof search>) => inWindow(search(...look));
const path = page.getByRole('navigation', { name: 'Bucket path' });
const field = page.getByRole('combobox', { name: 'Search objects in bucket' });

/**
 * A successful reply with these keys, in which a key that ends with a slash is a folder. Each size
 * is 1536 bytes, which is the "1.50 KB" that the options show.
 */
const found = (keys: string[], more: Partial<BucketKeySearch> = {}) =>
  ({
    success: true,
    results: keys.map(
      (key): KeySearchHit => ({ key, size: 1536, lastModified: '', isFolder: key.endsWith('/') }),
    ),
    truncated: false,
    listRequests: 3,
    scannedObjects: 2100,
    maxListRequests: 500,
    ...more,
  }) as BucketKeySearch;

// The stores outlive a test, so a region or endpoint set by one would change the prices shown in
// the next.
afterEach(() => {
  regionStore.setState(regionStore.getInitialState());
  credentialsStore.setState(credentialsStore.getInitialState());
});

test('each part of the path leads to exactly its own prefix', async () => {
  const onBreadcrumbClick = vi.fn();
  // Empty and blank names between slashes are folders of their own in S3. Were the path tidied or
  // trimmed, a click would lead to another prefix.
  await render(bar({ currentPath: '/a// /b /', onBreadcrumbClick }));
  const parts = path.getByRole('button').all();
  for (const part of parts) await part.click();
  expect(onBreadcrumbClick.mock.calls.flat()).toEqual(['', '/', '/a/', '/a//', '/a// /', '/a// /b /']);
  await expect.element(parts.at(-1)!).toHaveAttribute('aria-current', 'location');
  await expectAccessible();
});

test('where the path does not fit, its middle folds into a menu', async () => {
  // Opens the chosen prefix as the app would, by drawing the bar again with it. The focus can only
  // be checked after the path has really changed.
  const onBreadcrumbClick = vi.fn((prefix: string) => screen.rerender(bar({ currentPath: prefix }, 500)));
  // With the bucket this makes 42 parts: 40 levels and a last name of 250 characters, which is too
  // wide by itself.
  const currentPath = `${Array.from({ length: 40 }, (_, level) => `level ${level}`).join('/')}/${'long '.repeat(50)}/`;
  const screen = await render(bar({ currentPath, onBreadcrumbClick }, 500));
  const shown = () =>
    path
      .getByRole('button')
      .all()
      .map((part) => part.element().textContent);
  await expect.poll(shown).toHaveLength(5);
  // The empty text is the menu's button, which holds only an icon. Levels 0 to 37 are inside it.
  expect(shown().slice(0, -1)).toEqual(['photos', '', 'level 38', 'level 39']);
  const last = path.getByRole('button').last();
  await expect.element(last).toHaveAccessibleName('long '.repeat(50).trim());
  const { right } = path.element().getBoundingClientRect();
  // The last part must shrink to the room that is left and not run out of the bar.
  expect(last.element().getBoundingClientRect().right).toBeLessThanOrEqual(right);

  (path.getByRole('button', { name: 'Show the rest of the path' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('menuitem', { name: 'level 0', exact: true })).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByRole('menuitem', { name: 'level 1', exact: true })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  expect(onBreadcrumbClick.mock.calls).toEqual([['level 0/level 1/']]);
  // The short path needs no menu, so the button that opened it is gone and the focus has to land
  // on the shown folder.
  await expect.element(path.getByRole('button', { name: 'level 1' })).toHaveFocus();
  // At 260 pixels even the bucket moves into the menu, and only the last part stays beside it.
  await screen.rerender(bar({ currentPath }, 260));
  await expect.poll(shown).toEqual(['', expect.stringMatching(/^(long )+$/)]);
});

test('one search for what was typed, with its price, and the keys choose among what it found', async () => {
  regionStore.setState({ region: 'us-east-1' });
  const searchInBucket = vi.fn(async () => found(['photos/2026/', '2026//sun set.jpg ']));
  answerApi({ searchInBucket });
  const onSearchResultClick = vi.fn();
  await render(bar({ onSearchResultClick }));
  await page.getByRole('button', { name: 'Search in bucket' }).click();
  // Before the search the price is an upper bound: 500 requests for $0.0025 make $0.000005 each.
  // Afterwards the 3 requests that were made come to $0.000015, which is shown as less than
  // $0.0001.
  await expect.element(page.getByText('via ListObjectsV2 · up to 500 requests (≤$0.0025)')).toBeVisible();
  // On a busy machine the keys can come so slowly that each would be searched for.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The faked timeouts stand still while the four digits are typed. Letting the pending ones run
  // afterwards starts a single search, for the whole word.
  await userEvent.type(field, '2026');
  vi.runOnlyPendingTimers();
  vi.useRealTimers();
  await expect.element(page.getByText('2 results')).toBeVisible();
  expect(searchInBucket.mock.calls).toEqual([[{ bucketName: 'photos', pattern: '2026', maxResults: 50 }]]);
  await expect.element(page.getByText('via ListObjectsV2 · 3 requests (<$0.0001)')).toBeVisible();
  await expectAccessible();

  // Three steps down over two results end on the second, so the choice does not wrap round to the
  // first.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}');
  await expect
    .element(page.getByRole('option', { selected: true }))
    .toHaveTextContent('sun set.jpg 2026//1.50 KB');
  await userEvent.keyboard('{Enter}');
  // The key arrives whole, with its double slash and the blank at its end; without them it would
  // name another object.
  expect(onSearchResultClick.mock.calls).toEqual([['2026//sun set.jpg ', false]]);
  await expect.element(field).not.toBeInTheDocument();
});

// The results for "a" stay in sight while those for "ab" are awaited, so a choice can be made in a
// list that is about to be replaced.
test('Enter never opens what has come in the place of the chosen one', async () => {
  const later = Promise.withResolvers<BucketKeySearch>();
  answerApi({
    // Only the pattern "a" is answered at once. The reply to anything else waits until the test
    // resolves `later`.
    searchInBucket: async ({ pattern }) => (pattern === 'a' ? found(['a', 'ab']) : later.promise),
  });
  const onSearchResultClick = vi.fn();
  await render(bar({ onSearchResultClick }));
  await page.getByRole('button', { name: 'Search in bucket' }).click();
  await userEvent.type(field, 'a');
  await expect.element(page.getByText('2 results')).toBeVisible();
  await userEvent.keyboard('b{ArrowDown}');
  await expect.element(page.getByRole('option', { selected: true })).toHaveTextContent('a1.50 KB');
  // The new list has "ab" in the first place, where the chosen "a" was. A choice remembered by its
  // position would now open the wrong object.
  later.resolve(found(['ab']));
  await expect.element(page.getByText('1 result')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  expect(onSearchResultClick).not.toHaveBeenCalled();
});

test.each<[name: string, reply: BucketKeySearch, message: string]>([
  ['a refusal', { success: false, error: 'Access Denied', results: [] }, 'Access Denied'],
  [
    'nothing in the part that was read',
    found([], { truncated: true }),
    'No results found (scan limit reached)',
  ],
  [
    'as many as one search gives',
    found(Array.from({ length: 50 }, (_, key) => `${key}`)),
    'First 50 results',
  ],
])('it says what came of the search: %s', async (_, reply, message) => {
  // The region alone would give a price, but with an endpoint of its own the server need not
  // charge what AWS does, so none is shown.
  credentialsStore.setState({ endpointUrl: 'http://nas.local:9000', region: 'us-east-1' });
  answerApi({ searchInBucket: async () => reply });
  // Drawn first without `searchOpenRequest` and then with 1: it is the change that opens the
  // search and puts the focus into its field.
  const screen = await render(bar());
  await screen.rerender(bar({ searchOpenRequest: 1 }));
  await expect.element(field).toHaveFocus();
  await expect.element(page.getByText('up to 500 requests (price unavailable)')).toBeVisible();
  await userEvent.keyboard('x');
  await expect.element(page.getByText(message)).toBeVisible();
  await expectAccessible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('button', { name: 'Search in bucket' })).toHaveFocus();
});

/**
 * Keeps the literal type `true` when it is put into a reply by its name. Written out in an object,
 * `true` would widen to `boolean` and no longer tell a success from a failure.
 */
const success = true as const;
/** That of a bucket of which AWS keeps a table. */
const getS3MetadataStatus = async () => ({
  success,
  status: { configured: true, namespace: 'b_photos', inventoryTable: { name: 'i', status: 'ACTIVE' } },
});

test('asks the table that AWS keeps of the bucket, once the user has accepted what that costs', async () => {
  credentialsStore.setState({ region: 'us-east-1' });
  const athenaStartQuery = vi.fn(async () => ({ success, queryExecutionId: 'q1' }));
  const athenaCancelQuery = vi.fn(async () => ({ success }));
  // Two results here against one from Athena, so that the number on the screen tells which of them
  // answered.
  const searchInBucket = vi.fn(async () => found(['sun.jpg', 'sun set.jpg']));
  // Read anew at each status request, so the test can later make a query that does not finish.
  let state = 'SUCCEEDED';
  answerApi({
    searchInBucket,
    getS3MetadataStatus,
    athenaStartQuery,
    athenaCancelQuery,
    athenaGetQueryStatus: async () => ({ success, execution: { state } }),
    // Athena gives its values as text, so the size "1536" has to become a number before it can
    // read 1.50 KB.
    athenaGetQueryResults: async () => ({
      success,
      columns: ['key', 'size'].map((name) => ({ name, label: name, type: '' })),
      rows: [['2026/sun.jpg', '1536']],
    }),
  });
  await render(bar());
  await page.getByRole('button', { name: 'Search in bucket' }).click();
  await expect.element(page.getByText('via S3 Metadata table (Athena) · 0 LIST requests')).toBeVisible();
  await userEvent.type(field, 'sun');
  const hint = page.getByText(/^Press ↵ to search the S3 Metadata table/);
  await expect.element(hint).toBeVisible();

  // The first review is refused and the later ones are accepted. The reset also clears the calls
  // counted so far.
  review.mockReset().mockResolvedValueOnce(false).mockResolvedValue(true);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => review.mock.calls.length).toBe(1);
  // After a refusal the hint is still there and no query has started, so a second Enter can ask
  // again.
  await expect.element(hint).toBeVisible();
  expect(athenaStartQuery).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('option')).toHaveTextContent('sun.jpg2026/1.50 KB');
  await expectAccessible();

  // Whoever types on waits for nothing that Athena still does.
  state = 'RUNNING';
  // Searches for "suns" with a query that stays running. Removing the letter makes its answer
  // useless, and the query has to be cancelled.
  await userEvent.keyboard('s{Enter}');
  await expect.poll(() => athenaStartQuery.mock.calls.length).toBe(2);
  await userEvent.keyboard('{Backspace}');
  await expect
    .poll(() => athenaCancelQuery.mock.calls)
    .toEqual([[{ region: 'us-east-1', queryExecutionId: 'q1' }]]);
  // Up to here the bucket itself was not listed; that takes the user's choice of the live search
  // below.
  expect(searchInBucket).not.toHaveBeenCalled();

  await page.getByRole('button', { name: 'Search live instead' }).click();
  await expect.element(page.getByText('2 results')).toBeVisible();
  await expect.element(field).toHaveFocus();
  // Going back to the index shows the hint again and starts no query by itself.
  await page.getByRole('button', { name: 'Use index' }).click();
  await expect.element(hint).toBeVisible();
});

test('asks the index of the bucket at no cost, and the bucket itself once that has no answer', async () => {
  // 10,900,000 ms are a little over three hours, hence "3h ago", and well within the 86,400,000
  // ms, or one day, for which the index counts as fresh.
  const status = {
    indexed: true,
    fresh: true,
    freshForMs: 86_400_000,
    updatedAt: Date.now() - 10_900_000,
    updatedAtBasis: 'report' as const,
  };
  const getTables = vi.fn(getS3MetadataStatus);
  const searchInBucket = vi.fn(async () => found(['sun.jpg']));
  // Read at each call, so the index can stop answering halfway through the test. Its status keeps
  // saying that it exists, so only the reply to a search tells that it has no answer.
  let indexed = true;
  const inventorySearchKeys = vi.fn(async () => ({
    success,
    indexed,
    status,
    listRequests: 0 as const,
    results: indexed ? [{ key: 'sun set.jpg', size: 1, lastModified: '', isFolder: false }] : [],
    totalMatched: 10_000,
    countCapped: true,
  }));
  answerApi({
    searchInBucket,
    inventorySearchKeys,
    getS3MetadataStatus: getTables,
    inventoryIndexStatus: async () => ({ success, status }),
  });
  await render(bar());
  await page.getByRole('button', { name: 'Search in bucket' }).click();
  await expect
    .element(page.getByText('via Local Index (inventory from 3h ago) · 0 LIST requests'))
    .toBeVisible();
  await userEvent.type(field, 'sun');
  // One result is listed out of 10,000 matches, and the plus sign stands for `countCapped`: there
  // may be more.
  await expect.element(page.getByText('1 of 10,000+ matches')).toBeVisible();
  await expect.element(page.getByRole('option')).toHaveTextContent('sun set.jpg');
  expect(inventorySearchKeys.mock.lastCall).toEqual([
    { bucket: 'photos', pattern: 'sun', limit: 50, allowStale: false },
  ]);
  // While the index answers, neither the metadata table is looked up nor the bucket listed.
  expect([getTables.mock.calls.length, searchInBucket.mock.calls.length]).toEqual([0, 0]);

  indexed = false;
  // With no table either, listing the bucket is the only source left.
  getTables.mockResolvedValue({ success, status: { configured: false } } as never);
  await userEvent.keyboard(' ');
  await userEvent.keyboard('s');
  await expect.element(page.getByText('1 result', { exact: true })).toBeVisible();
  await expect.element(page.getByText(/^via ListObjectsV2/)).toBeVisible();
  // The typed blank is kept within the pattern, and the bucket is asked once, for "sun s" and not
  // for "sun " before it.
  expect(searchInBucket.mock.calls).toEqual([[{ bucketName: 'photos', pattern: 'sun s', maxResults: 50 }]]);
});

// Uses the provider's own dialog in place of the `review` mock, since a dialog takes the focus.
// Cancelling must give it back to the field with the typed text still there.
test('the search stays as it is while its costs are reviewed', async () => {
  answerApi({ getS3MetadataStatus });
  await render(
    inWindow(
      <BillableOperationProvider currentRegion={() => 'us-east-1'}>{search()}</BillableOperationProvider>,
    ),
  );
  await page.getByRole('button', { name: 'Search in bucket' }).click();
  await expect.element(page.getByText(/^via S3 Metadata table/)).toBeVisible();
  await userEvent.type(field, 'sun{Enter}');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(field).toHaveFocus();
  await expect.element(field).toHaveValue('sun');
});

test('a search that nobody waits for ends', async () => {
  const endSearchInBucket = vi.fn(async () => ({ success: true as const }));
  // A search that never settles, so that it can only end by being given up.
  const searchInBucket = vi.fn(() => new Promise<never>(() => {}));
  answerApi({ searchInBucket, endSearchInBucket });
  await render(bar());
  await page.getByRole('button', { name: 'Search in bucket' }).click();
  await userEvent.type(field, 'a');
  await expect.poll(() => searchInBucket.mock.calls.length).toBe(1);
  // Closing the search must also tell the other side to stop, or it would go on listing, and each
  // request may cost money.
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => endSearchInBucket.mock.calls.length).toBe(1);
});
