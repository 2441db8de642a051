/*
 * Drives the search control in a real browser against a faked API: typing, arrow keys, Enter,
 * Retry, Escape and presses elsewhere. What the user would see is read from the page, and what was
 * asked for from the mocks.
 */
import type { BucketSearchReply } from '@corvane/bridge/objects/bucketSearch.ts';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible } from '../../testing/index.ts';
import { SearchAcrossBuckets, type SearchAcrossBucketsProps } from './SearchAcrossBuckets.tsx';

/**
 * The part before the first slash is the bucket and the rest is the key:
 * "photos/2026/express-1.jpg" gives photos and "2026/express-1.jpg". The size reads "1.50 KB" and
 * the empty date "-".
 */
const found = (...paths: string[]): BucketSearchReply => ({
  success: true,
  results: paths.map((path) => {
    const [bucketName, ...key] = path.split('/');
    return { bucketName: bucketName!, key: key.join('/'), size: 1536, lastModified: '' };
  }),
  skippedBuckets: [],
  globalLimitReached: false,
});

const control = (props: Partial<SearchAcrossBucketsProps> = {}) => (
  <div className="flex justify-center">
    <SearchAcrossBuckets openRequest={undefined} onNavigate={() => {}} {...props} />
  </div>
);

/**
 * Leaves the focus in the search field, so a test can type straight away.
 */
async function open(props: Partial<SearchAcrossBucketsProps> = {}) {
  const onNavigate = vi.fn();
  const screen = await render(control({ onNavigate, ...props }));
  await page.getByRole('button', { name: 'Search across buckets' }).click();
  return { onNavigate, screen };
}
const field = page.getByRole('searchbox');

test('one request for what was typed, and the keys choose among what it found', async () => {
  const search = vi.fn(async () =>
    found('photos/2026/express-1.jpg', 'logs/express.log', 'photos/express-2.jpg'),
  );
  answerApi({ tier4SearchAcrossBuckets: search });
  const onOpenFeature = vi.fn();
  const { onNavigate } = await open({ onOpenFeature });
  await expect.element(page.getByText('Type to search for objects across all buckets')).toBeVisible();
  // On a busy machine the keys can come so slowly that each would be searched for.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The space in front must not reach the request, which is expected to carry "express".
  await userEvent.keyboard(' express');
  // Ends the wait after typing at once, so all the letters make one request.
  vi.runOnlyPendingTimers();
  vi.useRealTimers();
  await expect.element(page.getByText('3 results')).toBeVisible();
  await expect.element(page.getByText('across 2 buckets')).toBeVisible();
  expect(search.mock.calls).toEqual([[{ pattern: 'express', maxResultsPerBucket: 50 }]]);
  await expectAccessible();

  // The focus stays in the field while the highlight moves, so the row is found by the id that the
  // field points to.
  const highlighted = () => document.getElementById(field.element().getAttribute('aria-activedescendant')!);
  await userEvent.keyboard('{ArrowDown}');
  expect(highlighted()).toHaveTextContent('Browse S3 Express directory buckets');
  // The first feature, then both of the first bucket, then the other bucket's, and no further.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}{ArrowDown}');
  // One feature and three objects make rows 0 to 3. Five presses from -1 would reach 4 but stop at
  // 3, the object in logs. Its text is the key, size and date run together.
  expect(highlighted()).toHaveTextContent('express.log1.50 KB-');
  // Row 2 is the second object of photos: the rows follow the grouping by bucket, although the
  // reply had logs in between.
  await userEvent.keyboard('{ArrowUp}{Enter}');
  expect(onNavigate.mock.calls).toEqual([['photos', 'express-2.jpg']]);
  expect(field.query()).toBeNull();

  // Closing gave the focus back to the button, so Enter opens the search again.
  await userEvent.keyboard('{Enter}');
  // Its letters are in the feature's title, among others.
  await userEvent.keyboard('report{Enter}');
  expect(onOpenFeature).not.toHaveBeenCalled();
  await field.fill('express');
  // No arrow key comes first: Enter takes the first feature by itself.
  await userEvent.keyboard('{Enter}');
  expect(onOpenFeature.mock.calls).toMatchObject([[{ id: 'operate-directory-browser' }]]);
});

test('a late reply does not replace what a newer search found', async () => {
  // Holds each reply back under its pattern, so the test decides the order in which they arrive.
  const replies = new Map<string, (reply: BucketSearchReply) => void>();
  answerApi({
    tier4SearchAcrossBuckets: ({ pattern }) =>
      new Promise((resolve) => {
        replies.set(pattern, resolve);
      }),
  });
  await open();
  // Enter need not wait.
  await userEvent.keyboard('a{Enter}');
  expect([...replies.keys()]).toEqual(['a']);
  await userEvent.keyboard('b');
  await expect.poll(() => replies.size).toBe(2);
  // The newer search is answered first. The older reply has two objects, so "1 result" can only
  // come from the newer one.
  replies.get('ab')!(found('new/ab'));
  replies.get('a')!(found('old/a', 'old/aa'));
  await expect.element(page.getByText('1 result', { exact: true })).toBeVisible();
  expect(page.getByRole('heading', { name: 'old' }).query()).toBeNull();
});

test('buckets that were skipped are named with the reason', async () => {
  // Both buckets share one reason, which must therefore appear once with both names. As nothing
  // was found, the section starts open and needs no click.
  const skippedBuckets = ['payroll', 'legal'].map((bucketName) => ({ bucketName, error: 'Access Denied' }));
  answerApi({ tier4SearchAcrossBuckets: async () => ({ ...found(), skippedBuckets }) as BucketSearchReply });
  await open();
  await userEvent.keyboard('tax{Enter}');
  await expect
    .element(page.getByText('No results found for "tax" in the buckets that could be searched'))
    .toBeVisible();
  await expect.element(page.getByText('2 buckets could not be searched')).toBeVisible();
  await expect.element(page.getByText('Access Denied')).toBeVisible();
  await expect.element(page.getByText('payroll, legal')).toBeVisible();
  await expectAccessible();
});

test('a search that found as much as it may says so, and closing it ends it', async () => {
  const end = vi.fn(async () => ({ success: true as const }));
  // Fifty objects in one bucket reach the limit per bucket, hence "first 50". The notice about
  // more results comes from `globalLimitReached` instead.
  const photos = found(...Array.from({ length: 50 }, (_, index) => `photos/${index}.jpg`));
  answerApi({
    tier4SearchAcrossBuckets: async () => ({ ...photos, globalLimitReached: true }) as BucketSearchReply,
    tier4EndSearch: end,
  });
  await open();
  await userEvent.keyboard('jpg{Enter}');
  await expect.element(page.getByText('There are more results than can be shown.')).toBeVisible();
  await expect.element(page.getByText('first 50')).toBeVisible();
  // A finished search does not send the end request; only the unmounting of the panel does.
  expect(end).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(end).toHaveBeenCalledOnce();
});

test('a failed search can be tried again', async () => {
  await open();
  answerApi({ tier4SearchAcrossBuckets: async () => ({ success: false, error: 'No credentials' }) });
  await userEvent.keyboard('taxes');
  await expect.element(page.getByRole('alert')).toHaveTextContent('No credentials');
  answerApi({ tier4SearchAcrossBuckets: async () => found('photos/taxes.pdf') });
  // The button disappears once the search starts anew, so the focus has to move to the field, as
  // the last line checks.
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect.element(page.getByRole('button', { name: 'taxes.pdf' })).toBeVisible();
  await expect.element(field).toHaveFocus();
});

test('Escape closes it and gives the focus back, a press elsewhere closes it', async () => {
  const { screen } = await open();
  await userEvent.keyboard('tax{Escape}');
  await expect.element(page.getByRole('button', { name: 'Search across buckets' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveValue('');
  // A press on the panel's text must leave the focus within the search, or the Escape that follows
  // would not close it.
  await page.getByText('Type to search').click();
  await userEvent.keyboard('{Escape}{Enter}');
  await expect.element(field).toHaveFocus();
  // A point near the left edge, outside the centred control and its panel.
  await userEvent.click(document.body, { position: { x: 5, y: 500 } });
  await expect.element(field).not.toBeInTheDocument();
  // A new `openRequest` opens the search without a click.
  await screen.rerender(control({ openRequest: 7 }));
  await expect.element(field).toHaveFocus();
});
