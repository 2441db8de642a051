/*
 * Drives the whole Time Travel dialog in a real browser page, with the bridge's calls answered by
 * mocks. Before each test the mocks are set to a bucket with versioning on, one change window and
 * a small listing, and a test then replaces just the answers it is about. Promises that a test
 * settles itself hold a request open, so that the state in between can be looked at. The checks go
 * by roles, names and focus, as a user would meet them.
 */
import type { ChangeWindow, Moment, PastFolderView } from '@corvane/bridge/history/timeTravel.ts';
import type { DownloadReply } from '@corvane/bridge/transfers/downloads.ts';
import { useReducer } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useVersionHistory } from '../../bucket-settings/index.ts';
import {
  answerApi,
  expectAccessible,
  inWindow,
  readOnlyProfile,
  review,
  untilStill,
} from '../../testing/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { testPlan } from '../restore/testPlan.ts';
import { TimeTravelDialog } from './TimeTravelDialog.tsx';

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * Matches a part of the row's text, so the name has to be one that no other row contains.
 */
const row = (name: string) => page.getByRole('row').filter({ hasText: name });
const field = page.getByLabelText('View bucket as it was at');
/**
 * The exact ISO text of the moment in the bar, or undefined while there is no bar.
 */
const shownMoment = () => document.querySelector('time')?.dateTime;

const listAt = vi.fn<typeof api.timeTravelListAtTimestamp>();
const openTool = vi.fn<ToolDialogProps['openTool']>();
const onOpenChange = vi.fn<ToolDialogProps['onOpenChange']>();

/**
 * The .999 at the end matters: the date field has whole seconds only, so a moment that went
 * through it would come back changed.
 */
const changed: ChangeWindow = {
  start: '2026-07-31T09:00:00.000Z',
  checkpointBefore: '2026-07-31T09:04:14.999Z',
  versionWrites: 1,
  deletions: 2,
  objectCount: 3,
  sampleKeys: ['2026/a.txt'],
};

/**
 * Builds a listing from bare keys. The counts follow the lists, but `more` is spread last, so a
 * test can claim more objects than it lists.
 */
function viewOf(folders: string[], keys: string[], more: Partial<PastFolderView> = {}): PastFolderView {
  // Takes the last part of the key with its slash, if any: '2026/07/' gives '07/' and '2026/a.txt'
  // gives 'a.txt'. The pattern can also match an empty text, so there is always a match.
  const named = (key: string) => ({ key, displayName: /[^/]*\/?$/.exec(key)![0] });
  return {
    folders: folders.map(named),
    folderCount: folders.length,
    objects: keys.map((key) => ({
      ...named(key),
      versionId: `v-${key}`,
      size: 1536,
      lastModified: '2026-07-30T10:00:00.000Z',
    })),
    objectCount: keys.length,
    totalScanned: 12,
    truncated: false,
    ...more,
  };
}

const open = (currentPath = '') =>
  render(
    inWindow(
      <TimeTravelDialog
        isOpen
        bucketName="photos"
        currentPath={currentPath}
        openTool={openTool}
        onOpenChange={onOpenChange}
      />,
    ),
  );

beforeEach(() => {
  review.mockResolvedValue(true);
  openTool.mockReset();
  onOpenChange.mockReset();
  // The root holds one folder and one object, and any other prefix holds an 'old.txt', so a test
  // can tell from the rows where it is. The reset also drops answers that an earlier test queued
  // but did not use.
  listAt.mockReset().mockImplementation(async ({ prefix }) => ({
    success: true,
    ...(prefix ? viewOf([], [`${prefix}old.txt`]) : viewOf(['2026/'], ['a.txt'])),
  }));
  answerApi({
    getBucketVersioning: async () => ({ success: true, status: 'Enabled', mfaDelete: 'Disabled' }),
    timeTravelListTimeline: async () => ({
      success: true,
      windows: [changed],
      totalScanned: 12,
      truncated: false,
    }),
    timeTravelListAtTimestamp: listAt,
  });
});

test('goes to the moment before a change, through its folders, and gives back what was there', async () => {
  const restoreObjectVersion = vi.fn<typeof api.restoreObjectVersion>(async () => ({ success: true }));
  // Stays open until the test resolves it, which leaves time to see the button busy.
  const saved = Promise.withResolvers<DownloadReply>();
  const download = vi.fn<typeof api.timeTravelDownloadAtVersion>(() => saved.promise);
  answerApi({ restoreObjectVersion, timeTravelDownloadAtVersion: download });
  await open();
  await expectAccessible();
  // No moment is picked yet, so there is nothing to go back to.
  await expect.element(button('Restore entire bucket to this point')).toBeDisabled();
  await button(/^Before .* 3 objects · 1 write · 2 deleted$/).click();
  await expect.element(row('a.txt')).toHaveTextContent('1.50 KB');
  const moment: Moment = { bucketName: 'photos', prefix: '', timestamp: changed.checkpointBefore };
  // The checkpoint reaches the bridge unchanged, with its milliseconds.
  expect(listAt).toHaveBeenLastCalledWith(moment);
  await expectAccessible();

  const address = { bucketName: 'photos', key: 'a.txt', versionId: 'v-a.txt' };
  await button('Download historical version of a.txt').click();
  // The button keeps the keyboard.
  await expect.element(button('Download historical version of a.txt')).toHaveAttribute('aria-busy', 'true');
  // Busy but not disabled: a disabled button would lose the focus.
  await expect.element(button('Download historical version of a.txt')).toBeEnabled();
  saved.resolve({ success: true, filePath: '/a.txt', resumed: false });
  await expect.element(page.getByText('a.txt (historical version) saved.')).toBeVisible();
  expect(download).toHaveBeenCalledExactlyOnceWith(address);
  await button('Restore historical version of a.txt').click();
  await expect.element(page.getByText('a.txt restored from this point in time.')).toBeVisible();
  // The restore must address the very version that was listed, the same as the download.
  expect(restoreObjectVersion).toHaveBeenCalledExactlyOnceWith(address);
  await expect.element(button('Restore historical version of a.txt')).toHaveFocus();

  // The folder before stays in sight, and nothing in it can be mistaken for what is in the next one.
  const next = Promise.withResolvers<{ success: true } & PastFolderView>();
  // Just the next listing is held back; later ones get the default answer again.
  listAt.mockReturnValueOnce(next.promise);
  row('2026/').element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Reading the version history…')).toBeVisible();
  // The old row is still drawn, but lies within the inert part.
  expect(row('a.txt').element().closest('[inert]')).not.toBeNull();
  // The button already names the new folder, but waits until that folder is read.
  await expect.element(button("Restore '2026/' to this point")).toBeDisabled();
  next.resolve({ success: true, ...viewOf([], ['2026/old.txt']) });
  // The row that was opened is gone, so the focus moves to the first row of the new folder instead
  // of being lost.
  await expect.element(row('old.txt')).toHaveFocus();
  expect(shownMoment()).toBe(changed.checkpointBefore);
  await button('Up').click();
  await expect.element(row('a.txt')).toBeVisible();
});

test.each([
  [900, 600],
  [1280, 800],
])('in a window of %i × %i, a toast leaves the buttons at the end where they are', async (width, height) => {
  await page.viewport(width, height);
  answerApi({ restoreObjectVersion: async () => ({ success: true }) });
  await open();
  await button('1 day ago').click();
  await expect.element(row('a.txt')).toBeVisible();
  await untilStill();
  // The corner of each footer button, rounded by nothing, so even a small shift would show.
  const places = () =>
    [...document.querySelectorAll('[data-slot=framed-dialog-footer] button')]
      .map((each) => each.getBoundingClientRect())
      .map(({ x, y }) => [x, y]);
  // Measured once all movement has ended, or the comparison would catch the dialog on its way.
  const before = places();
  await button('Restore historical version of a.txt').click();
  const toast = page.getByText('a.txt restored from this point in time.');
  await expect.element(toast).toBeVisible();
  // The window gives way with its next frame only.
  await expect
    .poll(() => document.documentElement.style.getPropertyValue('--spacing-toasts'))
    .not.toMatch(/^(0px)?$/);
  await untilStill();
  // Refresh, Close and Restore. An empty list would equal another empty list and prove nothing.
  expect(before).toHaveLength(3);
  expect(places()).toEqual(before);
  const edge = toast.element().closest('[role=status]')!.getBoundingClientRect().right;
  // The first button has to begin to the right of the toast, so that the toast covers none of
  // them.
  expect(before[0]![0]).toBeGreaterThan(edge);
});

test('the second click of a double click is not for what comes with the first: a folder, or a plan', async () => {
  // A `detail` of 2 marks the second click of a double click. It is sent by hand to the button
  // that has taken the first one's place.
  const clickAgain = (name: string) =>
    button(name)
      .element()
      .dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 2 }));
  // Never settles. It is there to show whether it was called at all.
  const executeRestore = vi.fn(async () => new Promise<never>(() => {}));
  answerApi({
    timeTravelPlanRestore: async () => ({ success: true, ...testPlan }),
    timeTravelExecuteRestore: executeRestore,
  });
  await open();
  await button('1 day ago').click();
  await expect.element(row('2026/')).toBeVisible();
  // From here on a folder always contains '2026/07/', so a second Open that counted would lead one
  // level deeper.
  listAt.mockResolvedValue({ success: true, ...viewOf(['2026/07/'], []) });
  await button('Open').click();
  await expect.element(row('07/')).toBeVisible();
  clickAgain('Open');
  // The path still ends in 2026, so the second click was ignored.
  await expect.element(page.getByRole('navigation')).toHaveTextContent(/2026$/);

  await button("Restore '2026/' to this point").click();
  await expect.element(button('Confirm restore')).toBeEnabled();
  clickAgain('Confirm restore');
  // Still enabled, so the restore has not begun. Going back to the folder works too.
  await expect.element(button('Confirm restore')).toBeEnabled();
  await button('Back').click();
  await expect.element(row('07/')).toBeVisible();
  expect(executeRestore).not.toHaveBeenCalled();
});

test('stays open and at its moment while a folder is brought back', async () => {
  // Keeps the restore running until the test rejects it.
  const outcome = Promise.withResolvers<never>();
  answerApi({
    timeTravelPlanRestore: async () => ({ success: true, ...testPlan }),
    timeTravelExecuteRestore: () => outcome.promise,
  });
  await open('2026/');
  await button(/^Before /).click();
  await button("Restore '2026/' to this point").click();
  await button('Confirm restore').click();
  // While the restore runs, the moment cannot be changed and Escape does not close the dialog.
  await expect.element(button('Travel')).toBeDisabled();
  await userEvent.keyboard('{Escape}');
  expect(onOpenChange).not.toHaveBeenCalled();
  outcome.reject(new Error('Connection lost'));
  await expect.element(page.getByText('Restore could not run')).toBeVisible();
  // The moment stays fixed after the failure as well, but Escape closes the dialog again.
  await expect.element(button('Travel')).toBeDisabled();
  await userEvent.keyboard('{Escape}');
  expect(onOpenChange).toHaveBeenCalledExactlyOnceWith(false);
});

/** Opens the dialog anew each time that it is closed. */
function Reopened() {
  // Escape calls `openAnew` in place of closing. The new count is a new key, so React discards the
  // dialog and mounts another one; the argument it is called with is ignored.
  const [opening, openAnew] = useReducer((count: number) => count + 1, 0);
  return (
    <TimeTravelDialog
      key={opening}
      isOpen
      bucketName="photos"
      currentPath=""
      openTool={openTool}
      onOpenChange={openAnew}
    />
  );
}

test('whoever comes back sees what has changed since, or that this could not be read', async () => {
  const listTimeline = vi.fn<typeof api.timeTravelListTimeline>();
  // Queues one answer for the next reading of the timeline. It has to be called before the dialog
  // that reads it opens.
  const tells = (...windows: ChangeWindow[]) =>
    listTimeline.mockResolvedValueOnce({ success: true, windows, totalScanned: 12, truncated: false });
  answerApi({ timeTravelListTimeline: listTimeline });
  tells();
  await render(inWindow(<Reopened />));
  await expect.element(page.getByText(/^No version writes or deletions found/)).toBeVisible();
  tells(changed);
  await userEvent.keyboard('{Escape}');
  await expect.element(button(/^Before /)).toBeVisible();
  // The third opening cannot read the timeline. It says so, and still shows the window from the
  // reading before.
  listTimeline.mockResolvedValueOnce({ success: false, error: 'Access Denied' });
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByText('The recent activity could not be read again')).toBeVisible();
  await expect.element(button(/^Before /)).toBeVisible();
});

test('takes a date and time, and keeps the moment as exact as it was picked', async () => {
  const { unmount } = await open('2026/');
  await button(/^Before /).click();
  await expect.element(row('old.txt')).toBeVisible();
  // Nothing was typed, so Travel must keep the moment with its milliseconds and not read it back
  // from the field.
  await button('Travel').click();
  expect(shownMoment()).toBe(changed.checkpointBefore);

  await field.fill('2026-07-30T08:00:07');
  // Typing alone does not travel.
  expect(shownMoment()).toBe(changed.checkpointBefore);
  await userEvent.keyboard('{Enter}');
  // Built from local parts, with 6 for July, because the field holds local time. So the test holds
  // in any time zone.
  const typed = new Date(2026, 6, 30, 8, 0, 7).toISOString();
  await expect.poll(shownMoment).toBe(typed);
  // Neither an empty field nor a future date moves the moment; a fault is shown instead.
  for (const [value, fault] of [
    ['', 'Pick a valid date and time.'],
    ['2099-01-01T00:00:00', 'This moment is still to come.'],
  ] as const) {
    await field.fill(value);
    await button('Travel').click();
    await expect.element(page.getByRole('alert')).toHaveTextContent(fault);
    expect(shownMoment()).toBe(typed);
  }

  const before = Date.now();
  await button('6 hours ago').click();
  await expect.poll(shownMoment).not.toBe(typed);
  // Six hours added to the shown moment give the time of the click, which is less than a minute
  // after `before`.
  expect(Date.parse(shownMoment()!) + 6 * 3_600_000 - before).toBeLessThan(60_000);
  // The field's text outlives the dialog, but the moment does not: the next opening fills in the
  // text and still asks for a pick.
  const value = (field.element() as HTMLInputElement).value;
  await unmount();
  await open();
  await expect.element(field).toHaveValue(value);
  await expect.element(page.getByText('Go back to an earlier moment')).toBeVisible();
});

test('thousands of rows are at hand, and only those in sight are drawn', async () => {
  // With the ten folders these make 2,000 rows, while the view claims 2,500 objects. So the notice
  // speaks of the objects and not of the folders.
  const keys = Array.from({ length: 1990 }, (_, index) => `${index}.txt`);
  const folders = Array.from({ length: 10 }, (_, index) => `folder-${index}/`);
  listAt.mockResolvedValue({
    success: true,
    ...viewOf(folders, keys, { objectCount: 2500, truncated: true }),
  });
  await open();
  await button('1 day ago').click();
  await expect.element(page.getByText('truncated — too many versions')).toBeVisible();
  await expect
    .element(
      page.getByText('Showing 1,990 of 2,500 objects in this folder. Drill into a subfolder to see more.'),
    )
    .toBeVisible();
  row('folder-0/').element().focus();
  // Leads to index 1,999, which was not mounted before the key was pressed.
  await userEvent.keyboard('{End}');
  await expect.element(row('1989.txt')).toHaveFocus();
  // The whole row has to be in view, not half hidden at the edge.
  await expect.element(row('1989.txt')).toBeInViewport({ ratio: 1 });
  // One row up, then Tab to the first button in that row, since only the current row's buttons can
  // be reached that way.
  await userEvent.keyboard('{ArrowUp}{Tab}');
  await expect.element(button('Download historical version of 1988.txt')).toHaveFocus();
  // Counts the heading too, and stays far below 2,000.
  expect(page.getByRole('row').elements().length).toBeLessThan(100);
});

test('says why there is nothing to see', async () => {
  // Used up by the first reading, so that Try again gets the next answer in the queue.
  listAt.mockResolvedValueOnce({ success: false, error: 'Connection changed', code: 'AccessDenied' });
  await open();
  await button('1 hour ago').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent(/Snapshot unavailable.*s3:ListBucketVersions/);
  await expect.element(button('Restore entire bucket to this point')).toBeDisabled();
  listAt.mockResolvedValueOnce({ success: true, ...viewOf([], []) });
  await button('Try again').click();
  await expect
    .element(page.getByText('No objects existed in this bucket at the chosen moment.'))
    .toBeVisible();
  // Empty but cut short: the dialog must not claim that nothing existed.
  listAt.mockResolvedValueOnce({ success: true, ...viewOf([], [], { truncated: true }) });
  await button('Refresh').click();
  await expect.element(page.getByText('Open Time Travel from inside a folder')).toBeVisible();
  expect(page.getByText('No objects existed').query()).toBeNull();
  await expectAccessible();
});

test('a read-only profile can save what was there, and is told that it cannot restore it', async () => {
  // Added to the answers from `beforeEach`, which still provide the listing.
  answerApi(readOnlyProfile);
  await open();
  await button('1 day ago').click();
  await expect.element(page.getByText('Read-only profile: restoring is disabled.')).toBeVisible();
  await expect.element(button('Download historical version of a.txt')).toBeEnabled();
  await expect.element(button('Restore historical version of a.txt')).toBeDisabled();
});

function OpenedLater() {
  const [isOpen, open] = useReducer(() => true, false);
  // Reads the versioning state before the dialog opens and shows it as the button's name, which is
  // 'off' while versioning is disabled.
  const state = useVersionHistory('photos');
  const dialog = { bucketName: 'photos', currentPath: '', openTool, onOpenChange };
  return isOpen ? (
    <TimeTravelDialog isOpen {...dialog} />
  ) : (
    <button type="button" onClick={open}>
      {state}
    </button>
  );
}

test('opens where versioning was off and has been turned on since', async () => {
  const getBucketVersioning = vi.fn<typeof api.getBucketVersioning>();
  // Disabled for the first reading and enabled for the second, as if it had been turned on in
  // between.
  for (const status of ['Disabled', 'Enabled'] as const)
    getBucketVersioning.mockResolvedValueOnce({ success: true, status, mfaDelete: 'Disabled' });
  answerApi({ getBucketVersioning });
  await render(inWindow(<OpenedLater />));
  await button('off').click();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // The dialog read the state again. Going by the earlier answer, it would have sent the user to
  // the settings.
  expect(openTool).not.toHaveBeenCalled();
});

test.each(['Suspended', 'Disabled'] as const)('tells what it means that versioning is %s', async (status) => {
  answerApi({ getBucketVersioning: async () => ({ success: true, status, mfaDelete: 'Disabled' }) });
  await open();
  if (status === 'Suspended') {
    await expect.element(page.getByText('Versioning is suspended')).toBeVisible();
    // A suspended bucket still has a history, so the dialog stays open, with the warning in it.
    return expectAccessible();
  }
  await expect
    .element(page.getByText('Time Travel needs version history. Enable versioning first.'))
    .toBeVisible();
  // Without versioning there is nothing to travel through: the versioning settings are opened in
  // place of the dialog.
  expect(openTool).toHaveBeenCalledWith('bucket-settings', { bucketName: 'photos', tab: 'versioning' });
  expect(page.getByRole('dialog').query()).toBeNull();
});
