/*
 * Drives the two-pane dialog in a real browser page against a mocked bridge API. Before each test
 * the saved workspaces are cleared and the mocks get default answers, which a test may replace for
 * one call or for all that follow. The tests find elements by role and accessible name, and wait
 * for what the page shows before they go on. Row texts and stored JSON are read at once instead,
 * so they come after such a wait.
 */
import type { ObjectListing } from '@corvane/bridge/objects/browsing.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, choose, expectAccessible, inWindow } from '../testing/index.ts';
import { TwoPaneCompareDialog } from './TwoPaneCompareDialog.tsx';

const pane = (side: 'left' | 'right') => page.getByRole('region', { name: `${side} pane` });
/**
 * Names match by substring here. The closing "in" marks where the file name ends, so that "Select
 * b in" does not also find a row such as "backup".
 */
const row = (side: 'left' | 'right', name: string) =>
  pane(side).getByRole('row', { name: `Select ${name} in` });
/**
 * Matched exactly, so that a button whose longer name merely contains this one is not found too.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Gives the whole text of each row, name and size run together, as in "of backup.txt1.5 KB". It
 * does not retry as `expect.element` does, so wait for the listing first.
 */
const names = (side: 'left' | 'right') =>
  Array.from(pane(side).element().querySelectorAll('tbody tr'), (one) => one.textContent);

/** Lists these keys; those that end in "/" are folders. */
function listed(...keys: string[]): ObjectListing {
  // A file has 1536 bytes, which is 1.5 × 1024 and shows as "1.5 KB".
  const objects = keys.map((key) => ({
    key,
    isFolder: key.endsWith('/'),
    size: key.endsWith('/') ? 0 : 1536,
  }));
  return { success: true, objects, isTruncated: false };
}

const listObjects = vi.fn<typeof api.listObjectsForBucket>();
const listFolder = vi.fn<typeof api.tier4ListLocalFolder>();
const chooseFolder = vi.fn<typeof api.tier4ShowFolderDialog>();

/**
 * Opens with "photos", so the left pane lists that bucket from the start while the right one has
 * none yet.
 */
const open = () =>
  render(inWindow(<TwoPaneCompareDialog open bucketName="photos" onOpenChange={() => {}} />));

// `mockReset` also drops one-time answers that an earlier test has left unused; without it they
// would leak into the next one.
beforeEach(() => {
  localStorage.removeItem('mirelo.two-pane.workspaces');
  // The bucket is not looked at, so each one lists the same: four entries at the root, two in "b/"
  // and none under another prefix.
  listObjects.mockReset().mockImplementation(async ({ prefix }) => {
    if (prefix === 'b/') return listed('b/inner/', 'b/x.txt');
    return prefix ? listed() : listed('a/', 'b/', 'c.txt', 'd.txt');
  });
  // Answers with whatever folder was asked for and the same single file in it. Its name holds a
  // backslash, which must stay part of the name and not split it. Only "/" has no parent.
  listFolder.mockReset().mockImplementation(async ({ folderPath }) => ({
    success: true,
    folderPath,
    parentPath: folderPath === '/' ? undefined : '/',
    objects: [
      { key: `/home/a\\b`, name: 'a\\b', size: 512, lastModified: '2026-07-01T10:00:00Z', isFolder: false },
    ],
  }));
  chooseFolder.mockReset().mockResolvedValue({ success: true, canceled: false, folderPath: '/home' });
  answerApi({
    tier4ListAllBuckets: async () => ({
      success: true,
      buckets: ['backup', 'photos'].map((name) => ({ name, creationDate: '' })),
    }),
    listObjectsForBucket: listObjects,
    tier4ListLocalFolder: listFolder,
    tier4ShowFolderDialog: chooseFolder,
  });
});

test('the keyboard goes through the folders of a pane and selects in them', async () => {
  await open();
  await expect.element(row('left', 'd.txt')).toHaveTextContent('1.5 KB');
  await expectAccessible();
  await page.getByRole('checkbox', { name: 'Select all objects in left pane' }).click();
  await expect.element(pane('left')).toHaveTextContent('4 selected');
  // The click left the focus on the checkbox, so the space clears all four again. Tab then enters
  // the rows at "a", the arrow goes on to "b", and Enter opens it: only "b/" contains "inner".
  await userEvent.keyboard(' {Tab}{ArrowDown}{Enter}');
  await expect.element(row('left', 'inner')).toHaveFocus();
  // "b/inner/" falls under the empty answer of the mock, which gives the pane without objects.
  await userEvent.keyboard('{Enter}');
  await expect.element(pane('left')).toHaveTextContent('No objects');
  // Going up puts the focus on the folder just left and not on the first row, so the keyboard user
  // keeps the place. The second Backspace checks the same one level higher.
  await userEvent.keyboard('{Backspace}');
  await expect.element(row('left', 'inner')).toHaveFocus();
  await userEvent.keyboard('{Backspace}');
  await expect.element(row('left', 'b')).toHaveFocus();
  // From "b" down to "c.txt", then with Shift on to "d.txt": the range holds two rows.
  await userEvent.keyboard('{ArrowDown}{Shift>}{ArrowDown}{/Shift}');
  await expect.element(pane('left')).toHaveTextContent('2 selected');
  // The space toggles only the focused row, "d.txt", and leaves "c.txt" selected.
  await userEvent.keyboard(' ');
  await expect.element(row('left', 'c.txt')).toHaveAttribute('aria-selected', 'true');
  await expect.element(row('left', 'd.txt')).toHaveAttribute('aria-selected', 'false');
  await page.getByRole('checkbox', { name: 'Select d.txt in left pane' }).click();
  await expect.element(pane('left')).toHaveTextContent('2 selected');
  // The focus is now on the checkbox of "d.txt", so this space unticks it once, from two selected
  // to one. Were the row to handle the key as well, the count would stay at two.
  await userEvent.keyboard(' ');
  await expect.element(pane('left')).toHaveTextContent('1 selected');
});

test('a listing that comes after the pane has moved on is dropped, and so is the selection', async () => {
  // Held open by hand, so that the test decides when the listing of "photos" arrives.
  const late = Promise.withResolvers<ObjectListing>();
  listObjects.mockImplementation(async ({ bucketName }) =>
    bucketName === 'photos' ? late.promise : listed('of backup.txt'),
  );
  await open();
  await expect.element(pane('left')).toHaveTextContent('Loading objects');
  // The left pane moves on while its first listing is still pending.
  await choose('Select bucket for left pane', 'backup');
  await row('left', 'of backup.txt').click();
  // The answer for "photos" comes only now, when the left pane already shows "backup" and has a
  // selection.
  late.resolve(listed('of photos.txt'));
  // The right pane waits for the same promise. Once it shows the row, the late answer has surely
  // arrived, and the left pane can be checked for not having taken it.
  await choose('Select bucket for right pane', 'photos');
  await expect.element(row('right', 'of photos.txt')).toBeVisible();
  expect(names('left')).toEqual(['of backup.txt1.5 KB']);
  await expect.element(pane('left')).toHaveTextContent('1 selected');
  // After a refresh the pane counts its items again in place of "1 selected": the selection went
  // with the old listing.
  await button('Refresh left bucket objects').click();
  await expect.element(pane('left')).toHaveTextContent('1 item');
});

test('says what it could not list, and that there is more than it lists', async () => {
  // `as const` keeps `success` the literal `false`, which the reply types need to tell a refusal
  // from a success.
  const refused = { success: false as const, error: 'Access denied', code: 'AccessDenied' };
  answerApi({ tier4ListAllBuckets: async () => refused });
  // Refuses the first listing only; the mock's default would answer the next one.
  listObjects.mockResolvedValueOnce({ ...refused, objects: [] });
  await open();
  await expect.element(pane('left').getByRole('alert')).toHaveTextContent('Failed to load objects');
  // A listing that failed must not look like an empty folder.
  await expect.element(pane('left')).not.toHaveTextContent('0 items');
  await expect.element(pane('right').getByRole('alert')).toHaveTextContent('The buckets could not be listed');
  listObjects.mockResolvedValue({ ...listed('a', 'b'), isTruncated: true } as ObjectListing);
  await pane('left').getByRole('button', { name: 'Try again' }).click();
  await expect.element(pane('left')).toHaveTextContent('2 items · only the first 2 are listed');
  // Without a list there is still the bucket that is known.
  await choose('Select bucket for right pane', 'photos');
  await expect.element(pane('right')).toHaveTextContent('2 items');
});

test('a pane shows a folder of this computer, up to the root', async () => {
  await open();
  // This one cancelled answer is used up by the click on "Local", which opens the folder dialog by
  // itself. The later click on "Choose local folder" gets the default answer, "/home".
  chooseFolder.mockResolvedValueOnce({ success: true, canceled: true });
  const kind = page.getByRole('group', { name: 'right pane location type' });
  await kind.getByRole('button', { name: 'Local' }).click();
  await expect.element(pane('right')).toHaveTextContent('Choose a local folder');
  await expect.element(button('Dry-run compare')).toBeDisabled();
  await button('Choose local folder').click();
  await expect.element(row('right', 'a\\b')).toHaveTextContent('512.0 B');
  // Leads from "/home" to "/", for which the mock gives no parent, so the button has to be
  // disabled afterwards.
  await button('Go to parent folder in right pane').click();
  await expect.element(button('Go to parent folder in right pane')).toBeDisabled();
  listFolder.mockResolvedValueOnce({ success: false, error: 'EACCES' });
  await button('Refresh right bucket objects').click();
  await expect.element(pane('right').getByRole('alert')).toHaveTextContent('Could not open local folder');
  // The rows listed before the failed refresh are gone too, and do not stay beside the alert.
  expect(names('right')).toEqual([]);
});

test('finds two places again that were saved, and leaves out what is broken of them', async () => {
  // An entry without a right place and with an empty left one. It must not be offered, and as it
  // is the only one, the picker is not shown at all.
  localStorage.setItem('mirelo.two-pane.workspaces', JSON.stringify([{ id: 'broken', left: {} }]));
  await open();
  const picker = page.getByRole('combobox', { name: 'Open saved two-pane workspace' });
  await expect.element(picker).not.toBeInTheDocument();
  // A click on a folder opens it, so the left place to be saved is "photos/b/".
  await row('left', 'b').click();
  await page.getByRole('group', { name: 'right pane location type' }).getByText('Local').click();
  await expect.element(row('right', 'a\\b')).toBeVisible();
  await button('Save workspace').click();
  // Saved twice on purpose: the same pair of places must give one entry and not two.
  await button('Save workspace').click();
  await expect.element(page.getByText('Workspace saved on this device.')).toBeVisible();

  // Both panes are taken elsewhere first, or opening the workspace would prove nothing.
  await choose('Select bucket for left pane', 'backup');
  await page.getByRole('group', { name: 'right pane location type' }).getByText('S3').click();
  await choose('Open saved two-pane workspace', 'photos/b/ ↔ home');
  await expect.element(row('left', 'inner')).toBeVisible();
  await expect.element(row('right', 'a\\b')).toBeVisible();
  // Exactly one entry: the second save has replaced the first, and the broken one is gone from the
  // storage as well. The id is made of both places.
  expect(JSON.parse(localStorage.getItem('mirelo.two-pane.workspaces')!)).toEqual([
    {
      id: 's3:photos/b/|local:/home//home/',
      left: { kind: 's3', bucket: 'photos', prefix: 'b/', localPath: '' },
      right: { kind: 'local', bucket: '', prefix: '/home/', localPath: '/home' },
      savedAt: expect.any(String),
    },
  ]);
});
