/*
 * Checks the footer of a growing object list together with the arithmetic behind Load all. The
 * first two tests call the estimate and price functions directly; the others render the footer
 * through `footer()`, which supplies ordinary props and lets a test override a few. The footer
 * does not move `loadAllState` on by itself, so going from the question to the running load takes
 * a rerender.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { formatUsdEstimate } from '../../cost/index.ts';
import { expectAccessible } from '../../testing/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { createThumbnailLoader } from '../gallery/thumbnailLoader.ts';
import { estimateLoadAll, listRequestCostUsd } from './loadAll.ts';
import { ObjectListFooter, type ObjectListFooterProps } from './ObjectListFooter.tsx';

/**
 * Stands for a folder that is listed by requests with a price, at the rates of us-east-1.
 */
const live = { local: false, region: 'us-east-1' };

/**
 * The given props come last and win. A rerender starts from these defaults again, so what an
 * earlier step passed has to be repeated to stay, as `all` is below.
 */
const footer = (props: Partial<ObjectListFooterProps> = {}) => (
  <ObjectListFooter
    loadedCount={1000}
    shownCount={1000}
    filterActive={false}
    hasMore
    isFetchingMore={false}
    loadMoreError={undefined}
    sortLabel={undefined}
    location="s3://photos/2026/"
    region="us-east-1"
    priceCapturedAt="2026-07-01"
    loadAllState="idle"
    loadAllEstimate={estimateLoadAll({ ...live, loaded: 1000 })}
    onLoadMore={() => {}}
    onRequestLoadAll={() => {}}
    onConfirmLoadAll={() => {}}
    onCancelLoadAll={() => {}}
    mode="continuous"
    onModeChange={() => {}}
    viewMode="list"
    onViewModeChange={() => {}}
    thumbnailLoader={createThumbnailLoader({ fetch: async () => ({ bytes: 0 }) })}
    {...props}
  />
);
/**
 * Reads the text at once, without waiting for it, so it belongs after an awaited render.
 */
const text = () => page.getByRole('contentinfo').element().textContent;
const button = (name: string) => page.getByRole('button', { name });

// A request brings up to 1,000 objects and the limit is 100,000: with 1,000 loaded, 99,000 / 1,000
// gives 99 requests, and with 2,500 loaded 97.5 is rounded up to 98. Beyond the limit no request
// is left and the maximum is what is loaded. The local index needs no requests and knows its total
// of 2,345.
test.each([
  ['of an unknown size', { ...live, loaded: 1000 }, 99, 100_000],
  ['of which half a page is loaded', { ...live, loaded: 2500 }, 98, 100_000],
  ['that is loaded beyond the limit', { ...live, loaded: 100_400 }, 0, 100_400],
  ['in the local index', { loaded: 1000, knownTotal: 2345, local: true, region: '' }, 0, 2345],
])('the estimate for all of a folder %s', (_, input, maxRequests, maxObjects) =>
  expect(estimateLoadAll(input)).toMatchObject({ maxRequests, maxObjects, local: input.local }),
);

test('its price is an upper limit, and unknown where no rate is', () => {
  expect(estimateLoadAll({ ...live, loaded: 1000 }).maxUsd).toBeCloseTo(0.000495);
  // An unknown price is kept apart from a price of 0: an empty or unknown Region, or a count that
  // is not a number, gives `undefined`.
  expect(listRequestCostUsd('', 1)).toBeUndefined();
  expect(listRequestCostUsd('mars-1', 1)).toBeUndefined();
  expect(listRequestCostUsd('us-east-1', Number.NaN)).toBeUndefined();
  // 0.000441 becomes $0.0005, so an amount this small is rounded up, while 0.00001 lies below the
  // smallest amount that is written out.
  expect([undefined, 0, 0.00001, 0.000441, 0.5].map(formatUsdEstimate)).toEqual([
    'price unavailable',
    '$0',
    '<$0.0001',
    '$0.0005',
    '$0.50',
  ]);
});

test('it counts what is loaded, and says what a filter or an order leaves out', async () => {
  const screen = await render(footer({ loadedCount: 250, shownCount: 3, filterActive: true }));
  expect(text()).toContain('3 of 250 loaded objects match the filter · more available');
  expect(text()).toContain('The filter applies to loaded objects only. Load all to cover the whole folder.');
  // A sort label changes the sentence to one that covers both the order and filters, though no
  // filter is active here.
  await screen.rerender(footer({ sortLabel: 'Sorted by name (ascending)' }));
  expect(text()).toContain('Sorted by name (ascending) and filters apply to loaded objects only.');
  // With nothing more to load the hint is left out, although an order is set: "folder" is followed
  // directly by "List", the text of a button.
  await screen.rerender(footer({ loadedCount: 1, hasMore: false, sortLabel: 'Sorted by name (ascending)' }));
  expect(text()).toMatch(/^1 object loaded · end of folderList/);
});

test('more is loaded, after a failure again, and all of it only when the user agrees', async () => {
  const onLoadMore = vi.fn();
  const onConfirmLoadAll = vi.fn();
  const onCancelLoadAll = vi.fn();
  const all = { onLoadMore, onConfirmLoadAll, onCancelLoadAll };
  // After a failure the button for the next page reads Retry and still calls `onLoadMore`.
  const screen = await render(footer({ ...all, loadMoreError: 'The network is down.' }));
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Couldn’t load the next page: The network is down.');
  await button('Retry').click();
  expect(onLoadMore).toHaveBeenCalledOnce();

  // 99 requests at $0.000005 make $0.000495, shown as $0.0005.
  await screen.rerender(footer({ ...all, loadAllState: 'confirm' }));
  const question = page.getByRole('group', { name: 'Load all objects' });
  await expect
    .element(question)
    .toHaveTextContent(
      `Load every object in s3://photos/2026/?Up to 99 more read-only ListObjectsV2 requests (≤ $0.0005 at us-east-1 LIST rates, prices reviewed 2026-07-01). Stops at ${formatCount(100_000)} objects.`,
    );
  await expectAccessible();
  await button(`Load up to ${formatCount(100_000)}`).click();
  expect(onConfirmLoadAll).toHaveBeenCalledOnce();

  // Without a Region there are no rates to name, so a phrase takes the place of the amount.
  await screen.rerender(footer({ ...all, loadAllState: 'confirm', region: '' }));
  await expect
    .element(question)
    .toHaveTextContent('ListObjectsV2 requests, at your provider’s prices. Stops');

  const loadAllEstimate = estimateLoadAll({ loaded: 1000, knownTotal: 2345, local: true, region: '' });
  await screen.rerender(footer({ ...all, loadAllState: 'confirm', loadAllEstimate }));
  // The dot in "2.345" matches whatever sign the locale puts between thousands.
  await expect.element(question).toHaveTextContent(/0 LIST requests. Stops at 2.345 objects/);

  // While everything is being loaded, Load more and Load all give way to Stop, so a second load
  // cannot be asked for here.
  await screen.rerender(footer({ ...all, loadAllState: 'running', isFetchingMore: true }));
  await expect.element(page.getByRole('status', { name: 'Loading all objects' })).toBeVisible();
  expect(button('Load more').query()).toBeNull();
  await button('Stop').click();
  expect(onCancelLoadAll).toHaveBeenCalledOnce();

  // The limit bars Load all, but further single pages can still be loaded.
  await screen.rerender(footer({ ...all, loadedCount: 100_000 }));
  await expect.element(button('Load all…')).toBeDisabled();
  await expect.element(button('Load more')).toBeEnabled();
});

test('the switches tell what was chosen', async () => {
  const onModeChange = vi.fn();
  const onViewModeChange = vi.fn();
  await render(footer({ onModeChange, onViewModeChange }));
  await expect.element(button('List')).toHaveAttribute('aria-pressed', 'true');
  await button('Gallery').click();
  await button('Pages').click();
  // Either switch reports once, to its own callback, and passes on the chosen value.
  expect([onViewModeChange.mock.calls, onModeChange.mock.calls]).toEqual([[['gallery']], [['paged']]]);
});
