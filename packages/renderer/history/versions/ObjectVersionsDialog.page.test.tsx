/*
 * Drives the versions dialog in a real browser page against a small fake of the versions API. The
 * fake serves pages from one shared array of ids, and deleting changes that array, so a list that
 * is read again shows the effect. Each test may replace the array before it opens the dialog, or
 * queue single answers that go ahead of the fake's own. The setup before each test restores array
 * and mocks, so no answer leaks into the next test.
 */
import type { ObjectVersion, VersionPage } from '@corvane/bridge/bucket-settings/versions.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, review, untilStill } from '../../testing/index.ts';
import { CompareVersionsDialog, GatedObjectVersionsDialog } from './ObjectVersionsDialog.tsx';

const listObjectVersions = vi.fn<typeof api.listObjectVersions>();
const deleteObjectVersion = vi.fn<typeof api.deleteObjectVersion>();
const getBucketVersioning = vi.fn<typeof api.getBucketVersioning>();
const openTool = vi.fn();
const onOpenChange = vi.fn();

/** The history of "a.txt", the newest first; the ids of delete markers begin with "x". */
let history: string[];

const at = (second: number) => new Date(2026, 6, 31, 10, 0, second).toISOString();
/**
 * The position in the array decides age: the first entry is the latest at second 59, and each
 * later one is a second older.
 */
const entryOf = (versionId: string, index: number): ObjectVersion => ({
  key: 'a.txt',
  versionId,
  isLatest: index === 0,
  lastModified: at(59 - index),
});
const isMarker = ({ versionId }: ObjectVersion) => versionId!.startsWith('x');

/** Lists four entries at a time, and those of a longer key at the end. */
const list: typeof api.listObjectVersions = async ({ versionIdMarker }) => {
  // The longer key shares the prefix "a.txt", as a listing by prefix would return it, and must not
  // show up as a version of the object.
  const all = [...history.map(entryOf), { key: 'a.txt.bak', versionId: 'other', isLatest: true }];
  // Goes on after the marked entry. For the default history, page one ends with v3 at index 3, so
  // page two starts at 4 with v2, v1 and the longer key; 4 + 4 is not below 7, so it is the last.
  const start = versionIdMarker ? all.findIndex(({ versionId }) => versionId === versionIdMarker) + 1 : 0;
  const entries = all.slice(start, start + 4);
  return {
    success: true,
    versions: entries.filter((entry) => !isMarker(entry)),
    deleteMarkers: entries.filter(isMarker),
    isTruncated: start + 4 < all.length,
    nextKeyMarker: entries.at(-1)!.key,
    nextVersionIdMarker: entries.at(-1)!.versionId,
  };
};

beforeEach(() => {
  history = ['v5', 'v4', 'x1', 'v3', 'v2', 'v1'];
  listObjectVersions.mockReset().mockImplementation(list);
  // Deleting takes the id out of the shared array, which the next listing then reflects.
  deleteObjectVersion.mockReset().mockImplementation(async ({ versionId }) => {
    history = history.filter((id) => id !== versionId);
    return { success: true };
  });
  getBucketVersioning
    .mockReset()
    .mockResolvedValue({ success: true, status: 'Enabled', mfaDelete: 'Disabled' });
  openTool.mockReset();
  onOpenChange.mockReset();
  review.mockReset().mockResolvedValue(true);
  answerApi({ listObjectVersions, deleteObjectVersion, getBucketVersioning });
});

const open = (Dialog = GatedObjectVersionsDialog) =>
  render(
    inWindow(
      <Dialog isOpen onOpenChange={onOpenChange} bucketName="photos" objectKey="a.txt" openTool={openTool} />,
    ),
  );
const button = (name: string) => page.getByRole('button', { name, exact: true });
const pick = (id: string) => page.getByRole('checkbox', { name: `Select version ${id} for compare` });
/**
 * Finds the id by its column, the fourth from the right, so adding or moving columns on that side
 * breaks this selector.
 */
const shownIds = () =>
  [...document.querySelectorAll('[role=grid] tbody tr td:nth-last-child(4)')].map((cell) => cell.textContent);
/**
 * The id is the last word of each button's label.
 */
const restorable = () =>
  page
    .getByRole('button', { name: /^Restore version/ })
    .elements()
    .map((one) => one.getAttribute('aria-label')!.split(' ').at(-1));

test('a change has all loaded pages read again, and leaves the picks and the keyboard where they are', async () => {
  await open();
  await expect.element(page.getByText('4 versions loaded — more available')).toBeVisible();
  await expectAccessible();
  await button('Load more').click();
  await expect.element(page.getByText('6 versions loaded', { exact: true })).toBeVisible();
  expect(button('Load more').query()).toBeNull();
  // Equality also proves that the longer key on the second page was left out.
  expect(shownIds()).toEqual(history);
  // Load more had the focus and is gone after the last page, so the grid has to take it over.
  await expect.element(page.getByRole('grid')).toHaveFocus();
  // Neither the latest version v5 nor the delete marker x1 offers a restore.
  expect(restorable()).toEqual(['v4', 'v3', 'v2', 'v1']);

  await pick('v5').click();
  await pick('v1').click();
  // A third pick pushes out the earliest one, v5, and leaves v1 and v2.
  await pick('v2').click();
  await expect.element(pick('v5')).not.toBeChecked();
  await expect.element(button('Compare')).toBeEnabled();

  // The focus is on the checkbox of v2, so this goes up to v3, on to the last cell of its row, and
  // presses the delete button there.
  await userEvent.keyboard('{ArrowUp}{End}{Enter}');
  await untilStill();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(page.getByText('Version permanently deleted from S3.')).toBeVisible();
  await expect.poll(shownIds).toEqual(['v5', 'v4', 'x1', 'v2', 'v1']);
  // The row of v2 has moved into the place of the deleted v3, and the focus stays at that place.
  await expect.element(button('Permanently delete version v2')).toHaveFocus();
  await expect.element(button('Compare')).toBeEnabled();

  await button('Permanently delete version v1').click();
  await button('Delete version').click();
  // The deleted v1 was one of the two picks, so only v2 still counts.
  await expect.element(page.getByText('Select two versions to compare (1/2)')).toBeVisible();
  await expect.element(button('Compare')).toBeDisabled();
});

test.each([
  ['the latest entry brings the object back', ['x1', 'v1'], 'Object is restored to the previous version.'],
  ['an older entry changes nothing else', ['v2', 'x1', 'v1'], 'The object itself has not changed.'],
])('a removed delete marker that was %s', async (_, entries, text) => {
  // With x1 first it is the latest entry and hides the object; behind v2 it is only part of the
  // past.
  history = entries;
  await open();
  await button('Remove delete marker x1').click();
  await button('Remove marker').click();
  await expect.element(page.getByText(text)).toBeVisible();
  await expect.poll(shownIds).toEqual(entries.filter((id) => id !== 'x1'));
});

test.each<[what: string, pages: Partial<VersionPage>[], text: string]>([
  [
    'reads on until something of the object comes',
    [
      { isTruncated: true, nextKeyMarker: 'a.txt', nextVersionIdMarker: 'v9' },
      { versions: [entryOf('v1', 0)] },
    ],
    '1 version loaded',
  ],
  [
    'knows where longer keys begin',
    [{ versions: [{ key: 'a.txt.1', versionId: 'b' }], isTruncated: true, nextKeyMarker: 'a.txt.1' }],
    'No versions found for this key',
  ],
  [
    'says when a server does not get on',
    Array.from({ length: 2 }, () => ({ isTruncated: true, nextKeyMarker: 'a.txt' })),
    'The server sends the same page of versions again and again.',
  ],
])('%s', async (_, pages, text) => {
  // Each partial page is filled up with empty lists and queued for one call, in order.
  for (const listed of pages)
    listObjectVersions.mockResolvedValueOnce({ success: true, versions: [], deleteMarkers: [], ...listed });
  await open();
  await expect.element(page.getByText(text)).toBeVisible();
  // The exact count shows that reading stops in time: after one page when the next key marker is
  // already past "a.txt", and after two when the marker does not move.
  expect(listObjectVersions).toHaveBeenCalledTimes(pages.length);
});

test('keeps what it has when the next page cannot be read, and tries again', async () => {
  await open();
  await expect.element(page.getByText('4 versions loaded')).toBeVisible();
  // Only the next call fails; the retry gets the fake's regular second page.
  listObjectVersions.mockResolvedValueOnce({ success: false, error: 'Access Denied' });
  await button('Load more').click();
  const notice = page.getByRole('alert').filter({ hasText: "Couldn't list versions" });
  await expect.element(notice).toHaveTextContent('s3:ListBucketVersions');
  expect(shownIds()).toHaveLength(4);
  await button('Try again').click();
  await expect.element(page.getByText('6 versions loaded')).toBeVisible();
  await expect.element(notice).not.toBeInTheDocument();
});

test('loads more after what is read again just then', async () => {
  await open();
  await expect.element(page.getByText('4 versions loaded')).toBeVisible();
  // Holds the second reading open until the test resolves it, so that the click falls in the
  // middle of it.
  const again = Promise.withResolvers<void>();
  listObjectVersions.mockImplementationOnce(async (request) => {
    await again.promise;
    return await list(request);
  });
  // The new v6 appears only if the second reading is kept; had the next page replaced it, v6 would
  // be missing.
  history = ['v6', ...history];
  // As when the user comes back to the window with this click.
  globalThis.dispatchEvent(new Event('visibilitychange'));
  // The second reading has to be under way before the click, or there would be nothing to wait
  // for.
  await expect.poll(() => listObjectVersions.mock.calls.length).toBe(2);
  await button('Load more').click();
  again.resolve();
  await expect.poll(shownIds).toEqual(history);
});

test('opened for a comparison, it has the two newest versions picked', async () => {
  // The newest entry is a delete marker, which must be passed over: v3 and v2 are picked.
  history = ['x2', 'v3', 'v2', 'v1'];
  await open(CompareVersionsDialog);
  await expect.element(page.getByText('2 versions selected')).toBeVisible();
  await expect.element(pick('v3')).toBeChecked();
  await expect.element(pick('v2')).toBeChecked();
  await button('Compare').click();
  // The grid is only hidden, but a query by role ignores hidden elements.
  await expect.element(page.getByRole('grid')).not.toBeInTheDocument();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}');
  // Leaving the comparison by keyboard must return the focus to the button that opened it.
  await expect.element(button('Compare')).toHaveFocus();
});

test.each([
  [['x1', 'v1'], 'This object has only one version'],
  [['x2', 'x1'], 'No versions to compare'],
])('of %j there is nothing to compare', async (ids, title) => {
  history = ids;
  await open(CompareVersionsDialog);
  await expect.element(page.getByText(title)).toBeVisible();
  // With fewer than two versions the grid gets no pick handler, and so no checkboxes.
  expect(page.getByRole('checkbox').query()).toBeNull();
  await expectAccessible();
});

test('who may not ask for the status sees the versions all the same', async () => {
  // A refused status leaves open whether versions exist, so the list is still requested.
  getBucketVersioning.mockResolvedValue({ success: false, code: 'AccessDenied', error: 'Denied' });
  await open();
  await expect.element(page.getByText('4 versions loaded')).toBeVisible();
});

test('without a history it says why, and what helps', async () => {
  getBucketVersioning.mockResolvedValueOnce({ success: true, status: 'Disabled', mfaDelete: 'Disabled' });
  await open();
  await expect.element(page.getByText('This bucket keeps no versions')).toBeVisible();
  await button('Open versioning').click();
  expect(openTool).toHaveBeenCalledExactlyOnceWith('bucket-settings', {
    bucketName: 'photos',
    tab: 'versioning',
  });
  // A bucket known to keep no versions is not asked for them.
  expect(listObjectVersions).not.toHaveBeenCalled();
});
