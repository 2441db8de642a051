/*
 * Tests the whole sidebar in a browser, through clicks and keys, against stubbed API answers.
 * Signing in is played by writing to `credentialsStore`, which the mounted sidebar follows, so a
 * test can change the buckets while a request is still open. Results are read from roles, labels,
 * focus, callbacks and window events. Local storage and the stores outlive a test, so they are
 * reset before each one.
 */
import { flushSync } from 'react-dom';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, untilStill } from '../../testing/index.ts';
import { tools } from '../../tools.ts';
import {
  interfaceModeStore,
  sendWindowEvent,
  subscribeWindowEvent,
  type Tool,
  type ToolDialogProps,
  ToolsContext,
} from '../../window/index.ts';
import { type BucketSidebarProps, refreshBucketList } from '../index.ts';
import { TestSidebar } from './TestSidebar.tsx';

const names = Array.from({ length: 3000 }, (_, row) => `bucket-${row}`);
// The one name that starts with `pho`, so typing that can lead nowhere else, and long enough to
// need more than one line.
names[2000] = `photos-${'of-a-very-long-journey-'.repeat(2)}2026`;

const sidebar = (props: Partial<BucketSidebarProps> = {}, given: readonly Tool[] = tools) =>
  inWindow(
    <ToolsContext value={given}>
      <TestSidebar {...props} />
    </ToolsContext>,
  );
/**
 * Exact, as `bucket-2` would otherwise match `bucket-20` and many more.
 */
const row = (name: string) => page.getByRole('button', { name: `Select bucket: ${name}`, exact: true });
const focused = () => document.activeElement?.getAttribute('aria-label');
/**
 * `setState` merges, so the other fields of the store stay as they were. The key is the same in
 * each call; what differs between two sign-ins is the `buckets` array.
 */
const signIn = (buckets: string[]) => credentialsStore.setState({ accessKeyId: 'AKIA1', buckets });

beforeEach(() => {
  localStorage.clear();
  credentialsStore.setState(credentialsStore.getInitialState());
  interfaceModeStore.getState().showEverything();
  // An empty answer for the table buckets, which the sidebar can list too. Tests that refresh the
  // buckets give an answer of their own.
  answerApi({ zavuTablesListBuckets: async () => ({ success: true, buckets: [] }) });
});

test('the keys walk through thousands of buckets, of which few are mounted', async () => {
  signIn(names);
  const onSelectBucket = vi.fn();
  const screen = await render(sidebar({ onSelectBucket }));
  await row('bucket-0').click();
  expect(onSelectBucket).toHaveBeenLastCalledWith('bucket-0');
  // The sidebar reports a click but does not keep the selection, so the test passes it back as a
  // prop, as a parent would.
  await screen.rerender(sidebar({ onSelectBucket, selectedBucket: 'bucket-0' }));
  await expect.element(row('bucket-0')).toHaveAttribute('aria-current', 'page');

  // The click left the focus on `bucket-0`, so two steps down reach `bucket-2`. `End` then goes to
  // the last of the 3000 names, which has the index 2999.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  expect(focused()).toBe('Select bucket: bucket-2');
  await userEvent.keyboard('{End}');
  expect(focused()).toBe('Select bucket: bucket-2999');
  await userEvent.keyboard('pho');
  expect(focused()).toBe(`Select bucket: ${names[2000]}`);
  // A long name has lines of its own, and the next row stands below them.
  await expect.element(row('bucket-2001')).toBeVisible();
  const { bottom, height } = row(names[2000]!).element().getBoundingClientRect();
  // A row of one line starts from 28 pixels, so more than 40 shows that the name has wrapped.
  expect(height).toBeGreaterThan(40);
  // Polled, because the rows below move down only after the tall one was measured. The one pixel
  // allows for rounding.
  await expect
    .poll(() => row('bucket-2001').element().getBoundingClientRect().top)
    .toBeGreaterThanOrEqual(bottom - 1);
  // A loose bound: it leaves room for rows just out of view, yet breaks as soon as the list mounts
  // its 3000 rows at once.
  expect(document.querySelectorAll('li').length).toBeLessThan(70);

  // Scrolled out of sight, a bucket keeps the focus.
  const scrollToTop = () => {
    // For a moment the list still takes itself to the row that was typed for, whatever its scroll bar is told.
    document.querySelector('ul')!.parentElement!.scrollTop = 0;
    return row('bucket-0').query();
  };
  await expect.poll(scrollToTop).toBeVisible();
  // Enter acts on the focused element. That it still selects row 2000 with the list at its top
  // shows that the row stayed mounted and kept the focus.
  await userEvent.keyboard('{Enter}');
  expect(onSelectBucket).toHaveBeenLastCalledWith(names[2000]);
});

test('a bucket that was just made comes into sight', async () => {
  signIn(names);
  await render(sidebar());
  await expect.element(row('bucket-0')).toBeInViewport();
  // Index 2500 is far below what is in view, so the row can appear only if the list scrolls to it.
  // `toSpliced` returns a copy, which leaves `names` whole for the other tests.
  signIn(names.toSpliced(2500, 0, 'new'));
  await expect.element(row('new')).toBeInViewport();
});

test('anyone can use it, open and collapsed', async () => {
  signIn(['logs', 'photos']);
  const shown = { selectedBucket: 'photos', waitingSyncs: '2 conflicts to decide' };
  const screen = await render(sidebar(shown));
  await expectAccessible();
  await screen.rerender(sidebar({ ...shown, isOpen: false }));
  await expectAccessible();
  // The handle and the heading are rendered only while the sidebar is open, so the strip of icons
  // must have neither.
  expect(page.getByRole('separator').query()).toBeNull();
  expect(page.getByRole('heading').query()).toBeNull();
});

/** All tools, with a dialog that only names the bucket. */
const toolsWithDialog = tools.map(
  (tool): Tool => ({
    ...tool,
    // An `output` element has the role `status`, by which a later test finds the opened dialog.
    dialog: async () => (props: ToolDialogProps) => <output>{props.bucketName}</output>,
  }),
);

test('a bucket has a menu of its own, which leaves the row alone', async () => {
  signIn(['logs', 'photos']);
  // Narrows the interface to the files use case, which is why the menu below holds just four
  // entries.
  interfaceModeStore.getState().applySelection({ useCases: ['files'], showEverything: false });
  const asked = vi.fn();
  const end = subscribeWindowEvent('mirelo:sidebar-action', asked);
  const onSelectBucket = vi.fn();
  await render(sidebar({ onSelectBucket }, toolsWithDialog));
  await page.getByRole('button', { name: 'Actions for bucket photos' }).click();
  const items = page.getByRole('menuitem');
  await expect.element(items.first()).toBeVisible();
  await untilStill();
  expect(items.elements().map((item) => item.textContent)).toEqual([
    'Bucket properties',
    'Cost estimate',
    'Empty Bucket',
    'Delete Bucket',
  ]);
  // A menu opened with the pointer has no entry focused yet. The first arrow therefore reaches the
  // first entry and the second one `Cost estimate`, which Enter chooses.
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(items.first()).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(items.nth(1)).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  expect(asked).toHaveBeenLastCalledWith({ action: 'cost-estimate', bucket: 'photos' });
  // The menu's button lies beside the row's button, not inside it, so its click must not select
  // the bucket.
  expect(onSelectBucket).not.toHaveBeenCalled();
  end();
});

// Here `showEverything` from `beforeEach` still holds, so the menu offers `Access Control`, which
// the narrowed menu of the test before lacks. The choice leaves as a window event, and the dialog
// must come up with the same bucket's name.
test('a tool opens for the bucket of its menu', async () => {
  signIn(['logs', 'photos']);
  await render(sidebar({}, toolsWithDialog));
  await page.getByRole('button', { name: 'Actions for bucket photos' }).click();
  await page.getByRole('menuitem', { name: 'Access Control' }).click();
  await expect.element(page.getByRole('status').getByText('photos')).toBeInTheDocument();
});

test('several refreshes soon after each other send one request, and a failed one keeps the list', async () => {
  signIn(['old']);
  const refreshBuckets = vi.fn(async () => ({ success: true as const, buckets: ['new'] }));
  answerApi({ refreshBuckets });
  await render(sidebar());
  const button = page.getByRole('button', { name: 'Refresh Bucket List' });
  // A click on the DOM element runs its handlers at once, so the two presses and the event follow
  // each other without a wait. `flushSync` lets React render between them instead of batching all
  // three.
  const press = () => (button.element() as HTMLElement).click();
  const ask = () => sendWindowEvent('mirelo:sidebar-action', { action: 'refresh-buckets' });
  // From within the page, as a busy machine takes its time between two clicks of the mouse.
  for (const way of [press, press, ask]) flushSync(way);
  await expect.element(row('new')).toBeVisible();
  // Two presses and one window event came in, and a single request went out.
  expect(refreshBuckets).toHaveBeenCalledTimes(1);

  // From here on the stub refuses, so the row `new` can only be what the earlier success left in
  // the list.
  answerApi({ refreshBuckets: async () => ({ success: false, error: 'Access Denied' }) });
  await button.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Refresh Failed' + 'Access Denied');
  await expect.element(row('new')).toBeVisible();
});

test('a reply of the connection before does not replace the buckets of a new one', async () => {
  signIn(['first']);
  // Settled by hand, so that the sign-in can fall between the request and its reply.
  const { promise, resolve } = Promise.withResolvers<{ success: true; buckets: string[] }>();
  const refreshBuckets = vi.fn(() => promise);
  answerApi({ refreshBuckets });
  await render(sidebar());
  await page.getByRole('button', { name: 'Refresh Bucket List' }).click();
  // The request has to be under way before the buckets change; otherwise it would belong to the
  // second sign-in and prove nothing.
  await expect.poll(() => refreshBuckets.mock.calls.length).toBe(1);
  signIn(['second']);
  resolve({ success: true, buckets: ['first', 'first-too'] });
  await expect
    .element(page.getByRole('button', { name: 'Refresh Bucket List' }))
    .toHaveAttribute('aria-disabled', 'false');
  expect(credentialsStore.getState().buckets).toEqual(['second']);
});

test('of several refreshes the last counts, and one that hangs holds up no other account', async () => {
  signIn(['old']);
  const replies = [1, 2, 3].map(() => Promise.withResolvers<{ success: true; buckets: string[] }>());
  // The call being answered is already in `mock.calls`, hence the `- 1`: the first call sees a
  // length of 1 and takes `replies[0]`.
  const refreshBuckets = vi.fn(() => replies[refreshBuckets.mock.calls.length - 1]!.promise);
  answerApi({ refreshBuckets });
  await render(sidebar());
  // Called directly, both refreshes send a request, unlike quick presses of the button, which
  // share one.
  const ends = [refreshBucketList(), refreshBucketList()];
  await expect.poll(() => refreshBuckets.mock.calls.length).toBe(2);
  // The first list was asked for before the new bucket was made.
  replies[0]!.resolve({ success: true, buckets: ['old'] });
  // The second reply has the new bucket and the first does not, so the list shows `new` only if
  // the later request decides.
  replies[1]!.resolve({ success: true, buckets: ['new', 'old'] });
  await Promise.all(ends);
  await expect.element(row('new')).toBeVisible();

  // This third request is never answered. After the next sign-in the button must still become
  // free, which shows that a hanging request does not block it.
  void refreshBucketList();
  await expect.poll(() => refreshBuckets.mock.calls.length).toBe(3);
  signIn([]);
  await expect.element(page.getByRole('heading', { name: 'No buckets found' })).toBeVisible();
  await expect
    .element(page.getByRole('button', { name: 'Refresh Bucket List' }))
    .toHaveAttribute('aria-disabled', 'false');
});

test('it waits for the network, and lists the buckets once that is back', async () => {
  signIn([]);
  answerApi({ refreshBuckets: async () => ({ success: false, error: 'No way.', isOffline: true }) });
  await render(sidebar());
  // Faked after the first render, and just these two functions, so animation frames and the clock
  // go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Registered at once, so the real timers come back even when an assertion below fails.
  onTestFinished(() => void vi.useRealTimers());
  await refreshBucketList();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Waiting for the network…No way.');
  const answer = Promise.withResolvers<{ success: true; buckets: string[] }>();
  answerApi({ refreshBuckets: () => answer.promise });
  // Fires the retry that the offline reply has set up, without its real delay. The stub was
  // swapped beforehand, so the retry gets the pending answer and not another failure.
  vi.runOnlyPendingTimers();
  await expect
    .element(page.getByRole('button', { name: 'Refresh Bucket List' }))
    .toHaveAttribute('aria-disabled', 'true');
  // The alert must stay while the retry runs: nothing is known to be better until its answer
  // arrives.
  await expect.element(page.getByRole('alert')).toBeVisible();
  answer.resolve({ success: true, buckets: ['photos'] });
  await expect.element(row('photos')).toBeVisible();
});

test('it says why there are no buckets, and offers to sign in', async () => {
  const asked = vi.fn();
  const end = subscribeWindowEvent('aws-profile-authenticate', asked);
  const screen = await render(sidebar());
  await expect.element(page.getByRole('heading', { name: 'Welcome to Corvane' })).toBeVisible();
  await expectAccessible();
  for (const name of ['Use AWS SSO', 'Use Access Keys', 'Browser CLI Login'])
    await page.getByRole('button', { name }).click();
  end();
  // Each button sends the same event with another `method`, and the order follows the clicks
  // above.
  expect(asked.mock.calls.map(([{ method }]) => method)).toEqual(['sso', 'accessKey', 'cli']);

  // The connection is known, and its sign-in still runs.
  credentialsStore.setState({ accessKeyId: 'AKIA1', hasStoredSecret: true });
  await expect.element(page.getByText('Loading buckets...')).toBeVisible();
  signIn([]);
  await expect.element(page.getByRole('heading', { name: 'No buckets found' })).toBeVisible();

  answerApi({ refreshBuckets: async () => ({ success: false, error: 'The network is down.' }) });
  await page.getByRole('button', { name: 'Refresh Bucket List' }).click();
  const navigation = page.getByRole('navigation', { name: 'Navigation' });
  // Looked up within the navigation, so an alert elsewhere on the page would not satisfy the
  // check.
  await expect.element(navigation.getByRole('alert')).toHaveTextContent('The network is down.');

  await screen.rerender(sidebar({ isOpen: false }));
  // Collapsed, the note shrinks to an icon with the role `img`, and its tooltip becomes the label.
  await expect.element(page.getByRole('img', { name: 'Refresh Failed' })).toBeVisible();
});

test('the switcher shows the workspaces that the user works with', async () => {
  interfaceModeStore.getState().enableEssentials();
  const onViewModeChange = vi.fn();
  const screen = await render(sidebar({ onViewModeChange }));
  const switcher = page.getByRole('navigation', { name: 'Workspaces' });
  const shown = () => [...switcher.element().querySelectorAll('button')].map((button) => button.textContent);
  expect(shown()).toEqual(['Home', 'Browse']);
  await page.getByRole('button', { name: 'Home workspace' }).click();
  expect(onViewModeChange).toHaveBeenCalledWith('home');
  // The essentials leave Operate out, yet the workspace in use has to be listed, or the switcher
  // could not show where the user is.
  await screen.rerender(sidebar({ viewMode: 'operate' }));
  expect(shown()).toEqual(['Home', 'Browse', 'Operate']);
});

// Positive numbers are clamped: 1000 becomes the maximum of 420, and 100 the minimum of 240.
// Nothing stored, zero, a negative number or a word counts as no width at all and gives the
// default of 304, not the minimum.
test.each([
  [null, 304],
  ['1000', 420],
  ['100', 240],
  ['0', 304],
  ['-5', 304],
  ['wide', 304],
])('a stored width of %s gives %i pixels', async (stored, width) => {
  if (stored !== null) localStorage.setItem('mirelo:sidebar-width', stored);
  await render(sidebar());
  await expect.element(page.getByRole('separator')).toHaveAttribute('aria-valuenow', String(width));
});

test('its edge can be dragged and moved with the keys', async () => {
  await render(sidebar());
  const edge = page.getByRole('separator', { name: 'Resize bucket sidebar' });
  const width = () => Number(edge.element().getAttribute('aria-valuenow'));
  // The target lies inside the sidebar, left of its edge, so the drag makes it narrower. It also
  // leaves the focus on the handle for the keys that follow.
  await userEvent.dragAndDrop(edge, page.getByRole('button', { name: 'Build workspace' }));
  expect(width()).toBeLessThan(304);
  // `Home` gives 240; the arrow then asks for 224 and is held at the minimum.
  await userEvent.keyboard('{Home}{ArrowLeft}');
  expect(width()).toBe(240);
  await userEvent.keyboard('{ArrowRight}');
  // One step of 16 up from 240, written to local storage as text.
  expect(localStorage.getItem('mirelo:sidebar-width')).toBe('256');
  await edge.dblClick();
  expect(width()).toBe(304);
});
