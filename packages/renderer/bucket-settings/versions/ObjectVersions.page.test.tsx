/*
 * Runs the version list in a browser against a faked API and a faked review, and follows
 * restoring, deleting and bringing back an object from the click to the message. One fixed listing
 * serves all tests, and they address its entries by row, so its order matters: four versions
 * first, then the delete marker. Both change requests and the review succeed unless a test queues
 * another answer for the next call.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { ObjectVersions } from './ObjectVersions.tsx';

const restoreObjectVersion = vi.fn<typeof api.restoreObjectVersion>();
const deleteObjectVersion = vi.fn<typeof api.deleteObjectVersion>();
/**
 * Months count from zero, so 6 is July. The time is local, which lets a test look for 10:01 in any
 * time zone.
 */
const at = (minute: number) => ({ lastModified: new Date(2026, 6, 31, 10, minute).toISOString() });
/**
 * Twenty folders make 140 characters before the file name, to see that the full key is still there
 * as a title.
 */
const longKey = `${'folder/'.repeat(20)}holiday.jpg`;
/**
 * The key of the deleted object holds U+202E, which turns the direction of the text after it, so
 * that "gpj.exe" would read as "exe.jpg". The page has to show a replacement character instead.
 */
const listing = {
  success: true,
  versions: [
    { key: 'a.txt', versionId: 'newest-of-a', isLatest: true, size: 0, ...at(2) },
    { key: 'a.txt', versionId: 'oldest-of-a', isLatest: false, size: 1536, ...at(1) },
    { key: 'gone\u202egpj.exe', versionId: 'null', isLatest: false, size: 1, ...at(1) },
    { key: longKey, versionId: 'only', isLatest: true, size: 1, ...at(1) },
  ],
  deleteMarkers: [{ key: 'gone\u202egpj.exe', versionId: 'marker', isLatest: true, ...at(2) }],
  isTruncated: true,
  nextKeyMarker: 'z',
} as const;

// The mocks are shared by all tests; the reset drops counted calls and answers still queued, so
// none leaks into the next test.
beforeEach(async () => {
  restoreObjectVersion.mockReset().mockResolvedValue({ success: true });
  deleteObjectVersion.mockReset().mockResolvedValue({ success: true });
  review.mockReset().mockResolvedValue(true);
  answerApi({
    // The listing is constant and its arrays are readonly, so the answer gets fresh copies.
    listObjectVersions: async () => ({
      ...listing,
      versions: [...listing.versions],
      deleteMarkers: [...listing.deleteMarkers],
    }),
    restoreObjectVersion,
    deleteObjectVersion,
  });
  await render(inWindow(<ObjectVersions bucketName="photos" />));
  await expect.element(page.getByRole('table')).toBeVisible();
});

const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * The first row holds the column heads, so index 0 is the newest version of a.txt.
 */
const row = (index: number) => page.getByRole('row').nth(index + 1);

test('lists versions and deletions with what can be done, and says that there are more', async () => {
  await expect.element(page.getByText(/^These are the first 5 versions/)).toBeVisible();
  await expect.element(row(0)).toHaveTextContent(/0 B.*Latest$/);
  await expect.element(row(1)).toHaveTextContent(/1\.50 KB.*No$/);
  // Two of the four versions are the latest of their object and offer no restore; all four can be
  // deleted. The marker has a button of its own.
  expect(button('Restore this version').elements()).toHaveLength(2);
  expect(button('Delete this version').elements()).toHaveLength(4);
  await expect.element(row(4)).toHaveTextContent(/^gone\ufffdgpj\.exeDelete Marker/);
  await expect.element(page.getByTitle(longKey)).toBeVisible();
  await expectAccessible();
});

test('restores a version after the review, and tells what it lacks', async () => {
  // Declines the first review only; the second click falls back to the approval set before each
  // test.
  review.mockResolvedValueOnce(false);
  await row(1).getByRole('button', { name: 'Restore' }).click();
  await expect
    .element(page.getByText('Version restore canceled during cost and permission review'))
    .toBeVisible();
  expect(restoreObjectVersion).not.toHaveBeenCalled();

  const warning = 'The version was restored without its tags.';
  restoreObjectVersion.mockResolvedValueOnce({ success: true, warning });
  await row(1).getByRole('button', { name: 'Restore' }).click();
  await expect.element(page.getByText(`Restored a.txt (oldest-o...). ${warning}`)).toBeVisible();
  const address = { bucketName: 'photos', key: 'a.txt', versionId: 'oldest-of-a' };
  // Exactly once in spite of two clicks, as the declined one never reached the API.
  expect(restoreObjectVersion).toHaveBeenCalledExactlyOnceWith(address);
});

// The number is both the row and the place in the listed versions. Row 0 falls back to the version
// of minute 1, hence 10:01 in its text.
test.each([
  ['the latest', 0, /The object becomes its earlier version of .*10:01.* again\./],
  ['an earlier one', 1, /The other versions of the object are not affected\./],
  ['the last one', 3, /There is no other one, so the object is lost with it\./],
])(
  'asks before a version is deleted for good, and says what becomes of the object: %s',
  async (_, index, text) => {
    await row(index).getByRole('button', { name: 'Delete' }).click();
    const question = page.getByRole('dialog', { name: 'Permanently delete this version?' });
    await expect.element(question).toHaveTextContent(text);
    await expect.element(question).toHaveTextContent('cannot be recovered');
    await button('Cancel').click();
    await expect.element(question).not.toBeInTheDocument();
    expect(deleteObjectVersion).not.toHaveBeenCalled();

    // Opens the question anew, to show that a cancelled one does not stand in the way of a later
    // deletion.
    await row(index).getByRole('button', { name: 'Delete' }).click();
    await button('Delete version').click();
    await expect.element(page.getByText(/^Deleted version/)).toBeVisible();
    await expect.element(question).not.toBeInTheDocument();
    const { key, versionId } = listing.versions[index]!;
    expect(deleteObjectVersion).toHaveBeenCalledExactlyOnceWith({ bucketName: 'photos', key, versionId });
  },
);

test('brings a deleted object back, or says why not', async () => {
  const error = 'Access Denied';
  // Only the first removal fails. The marker stays listed, so the same button can be clicked again
  // and then succeeds.
  deleteObjectVersion.mockResolvedValueOnce({ success: false, error });
  await button('Remove delete marker').click();
  await expect.element(page.getByText(error)).toBeVisible();
  await button('Remove delete marker').click();
  await expect.element(page.getByText('gone\ufffdgpj.exe is back.')).toBeVisible();
  // The request must carry the key with its U+202E, though the message shows the replacement: a
  // cleaned key would name another object.
  const marker = { bucketName: 'photos', key: 'gone\u202egpj.exe', versionId: 'marker', eTag: null };
  expect(deleteObjectVersion).toHaveBeenLastCalledWith(marker);
});
