/*
 * Runs the drives dialog in a browser through NativeDrivesHost, with the API answered by mocks, so
 * that the tests cover the way from the window event through the hook to the texts on screen. The
 * mocks and `status` are shared by the whole file and set afresh before each test. Mocks that
 * change a drive also write to `status`, so that the next read shows the result. A test therefore
 * prepares its replies first, then calls `open`, and then acts and waits for the text.
 */
import type { DriveSummary } from '@corvane/bridge/native-drive/drive.ts';
import type { NativeDriveStatus } from '@corvane/bridge/native-drive/requests.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, review } from '../testing/index.ts';
import { sendWindowEvent } from '../window/index.ts';
import { NativeDrivesHost } from './index.ts';

/**
 * Typing the mocks after the global `api` makes a changed signature show up in the type check,
 * instead of leaving a mock that answers in the old shape.
 */
type Api = typeof api;
const add = vi.fn<Api['nativeDriveAdd']>();
const remove = vi.fn<Api['nativeDriveRemove']>();
const setReadOnly = vi.fn<Api['nativeDriveSetReadOnly']>();
const refresh = vi.fn<Api['nativeDriveRefresh']>();

/**
 * The title is built from the label in the status, so this locator fits only tests whose label is
 * Explorer.
 */
const dialog = page.getByRole('dialog', { name: 'Explorer drives' });
/**
 * Exact, because “Remove” would otherwise also match “Remove from Explorer” and “Remove and
 * discard”.
 */
const button = (name: string) => dialog.getByRole('button', { name, exact: true });
/**
 * Finds a card by its aria-label, which is the name of the drive.
 */
const card = (name: string) => dialog.getByRole('listitem', { name, exact: true });
/**
 * Counts back from the real clock, because the dialog compares issues with Date.now().
 */
const ago = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();

/**
 * The drive that the other fixtures spread and vary. Its counters, 1536 bytes down and one list
 * request, give “1.5 KB down · 0 B up · 1 request this session”.
 */
const photos: DriveSummary = {
  ...{ id: '1', displayName: 'Photos', bucket: 'photos', prefix: 'holidays', region: 'eu-west-1' },
  ...{ readOnly: true, profile: 'work', endpoint: null, createdAt: '', location: '/drives/Photos' },
  ...{ active: true, connected: true },
  counters: {
    ...{ listRequests: 1, getRequests: 0, putRequests: 0, deleteRequests: 0, headRequests: 0 },
    ...{ bytesDownloaded: 1536, bytesUploaded: 0, since: '', watchedFolders: 1, issues: [], hiddenCount: 0 },
  },
};
/**
 * Inactive and with another profile, so that its badge asks for that sign-in.
 */
const others: DriveSummary = { ...photos, id: '2', displayName: 'Theirs', profile: 'other', active: false };

/**
 * What nativeDriveStatus answers. The handler spreads it at each call, so assigning a new object
 * is enough to change the next reply.
 */
let status: NativeDriveStatus;

beforeEach(() => {
  status = {
    ...{ platform: 'win32', supported: true, label: 'Explorer', identityAvailable: true },
    ...{ profileWritesBlocked: false, drives: [] },
  };
  // Reviews are accepted unless a test queues another answer.
  review.mockReset().mockResolvedValue(true);
  // Keeps the prefix without its trailing slash, so “holidays/” is stored as “holidays”, and the
  // dialog has to recognise the folder in spite of that difference.
  add.mockReset().mockImplementation(async ({ bucket, prefix = '', displayName = bucket }) => {
    const drive = { ...photos, bucket, prefix: prefix.replace(/\/$/, ''), displayName };
    status = { ...status, drives: [drive] };
    return { success: true, drive };
  });
  // Has no default reply: a test that removes a drive must queue an answer for each attempt.
  remove.mockReset();
  // Builds its answer on `photos` whatever id it is given, so it fits only tests that switch that
  // drive.
  setReadOnly.mockReset().mockImplementation(async ({ readOnly }) => {
    const drive = { ...photos, readOnly };
    status = { ...status, drives: [drive] };
    return { success: true, drive };
  });
  refresh.mockReset().mockResolvedValue({ success: true, checked: 1, changed: 2 });
  answerApi({
    nativeDriveStatus: async () => ({ success: true, ...status }),
    nativeDriveAdd: add,
    nativeDriveRemove: remove,
    nativeDriveSetReadOnly: setReadOnly,
    nativeDriveRefresh: refresh,
    nativeDriveReveal: async () => ({ success: false, error: 'Finder is busy.' }),
  });
});

/**
 * The host must be rendered before the event is sent, since it subscribes in an effect and an
 * earlier event would open nothing. Without a target the dialog shows only the list.
 */
async function open(target?: { bucket: string; prefix: string }) {
  await render(inWindow(<NativeDrivesHost />));
  sendWindowEvent('mirelo:open-native-drives', target);
}

test('a folder becomes a drive after the review, which says what that means', async () => {
  await open({ bucket: 'photos', prefix: 'holidays/' });
  await expect
    .element(dialog.getByLabelText('Drive name'))
    .toHaveAttribute('placeholder', 'photos – holidays');
  await expectAccessible(dialog.element());
  review.mockResolvedValueOnce(false);
  await button('Add to Explorer').click();
  // Waits for the review to be asked before looking at `add`; a look taken too early would pass
  // without proving anything.
  await expect.poll(() => review.mock.calls.length).toBe(1);
  expect(add).not.toHaveBeenCalled();

  // The blanks around the name are there to be trimmed: the request below has “Holidays”.
  await dialog.getByLabelText('Drive name').fill(' Holidays ');
  await dialog.getByRole('radio', { name: 'Read & write' }).click();
  await button('Add to Explorer').click();
  await expect.element(dialog.getByText('Already in Explorer as “Holidays”')).toBeVisible();
  await expect.element(card('Holidays')).toHaveTextContent('1.5 KB down · 0 B up · 1 request this session');
  // The request carries the prefix with its slash and no region, just as the event gave them.
  const wanted = { bucket: 'photos', prefix: 'holidays/', region: undefined, displayName: 'Holidays' };
  expect(add).toHaveBeenCalledExactlyOnceWith({ ...wanted, readOnly: false });
  // The resource has lost the trailing slash, and the permission to delete shows that Read & write
  // led to the longer list.
  expect(review.mock.lastCall).toMatchObject([
    {
      resource: 's3://photos/holidays',
      permissions: expect.arrayContaining(['s3:DeleteObject']),
      details: expect.arrayContaining([expect.stringContaining("Corvane's reviewed tools")]),
    },
  ]);
});

test('a card says what Explorer does not: refusals of late, files that it cannot show, and another sign-in', async () => {
  const issue = { action: 'Save', name: 'a.txt', code: 'READ_ONLY', message: 'This drive is read-only.' };
  // One issue lies a minute inside the 30 minute window and one a minute outside, so the title
  // speaks of “an action” and old.txt must be missing.
  const issues = [
    { ...issue, at: ago(29) },
    { ...issue, name: 'old.txt', at: ago(31) },
  ];
  const hiddenSample = { key: 'docs/con', reason: 'reserved Windows device name' };
  // 1200 shows the grouping of thousands, and the key “docs/con” shows that only its last part is
  // named.
  const counters = { ...photos.counters!, issues, hiddenCount: 1200, hiddenSample };
  status = { ...status, drives: [{ ...photos, counters, writesBlocked: true }, others] };
  await open();
  await expect.element(card('Photos')).toHaveTextContent("Explorer couldn't finish an action in this drive");
  // The time depends on the browser's locale and time zone, so the pattern takes whatever stands
  // between the parentheses.
  await expect.element(card('Photos')).toHaveTextContent(/Save “a\.txt” \(.+\): This drive is read-only\./);
  await expect.element(card('Photos')).not.toHaveTextContent('old.txt');
  await expect
    .element(card('Photos'))
    .toHaveTextContent(
      "1,200 items on S3 can't be shown in Explorer (e.g. “con”: reserved Windows device name). Use Corvane for them.",
    );
  await expect.element(card('Theirs')).toHaveTextContent('Sign in with “other” to use');
  await expect.element(card('Theirs').getByRole('button', { name: 'Check for changes' })).toBeDisabled();
  await expectAccessible(dialog.element());
});

test('changes are allowed after a review, and forbidden without one', async () => {
  status = { ...status, drives: [photos] };
  await open();
  const allowed = card('Photos').getByRole('switch', { name: 'Allow changes in Photos' });
  await allowed.click();
  await expect.element(card('Photos')).toHaveTextContent('Changes in Explorer now update S3.');
  await allowed.click();
  await expect.element(card('Photos')).toHaveTextContent('Read-only: nothing on S3 can change from here.');
  // The drive starts out read-only, so the first click allows changes and is reviewed, while the
  // second takes them back without a review.
  expect(review).toHaveBeenCalledOnce();
  await button('Check for changes').click();
  await expect.element(card('Photos')).toHaveTextContent('2 changes found on S3.');
  await button('Show in Explorer').click();
  // The reveal mock answers with a failure, whose text has to land on the card.
  await expect.element(card('Photos')).toHaveTextContent('Finder is busy.');
});

test('a drive goes once its user has given up what is not on S3', async () => {
  status = { ...status, drives: [photos] };
  // The first attempt removes nothing and names two files that are not on S3 yet, which leads the
  // card to offer to discard them.
  remove.mockResolvedValueOnce({ success: true, removed: false, unsynced: ['a.txt', 'b.txt'] });
  await open();
  await button('Remove').click();
  // Cancelling must send nothing: the two calls compared at the end both come from later clicks.
  await button('Cancel').click();
  await button('Remove').click();
  await button('Remove from Explorer').click();
  await expect.element(card('Photos')).toHaveTextContent("2 files haven't been uploaded yet");
  await expectAccessible(dialog.element());
  // The emptied status takes the card away, so the message about the removal has to stand in the
  // dialog itself.
  remove.mockImplementationOnce(async () => {
    status = { ...status, drives: [] };
    return { success: true, removed: true };
  });
  await button('Remove and discard').click();
  await expect
    .element(dialog)
    .toHaveTextContent('“Photos” was removed from Explorer. Nothing on S3 was changed.');
  await expect.element(dialog).toHaveTextContent('No drives yet');
  expect(remove.mock.calls).toEqual([[{ driveId: '1', force: false }], [{ driveId: '1', force: true }]]);
});

test('where there are no such drives, the dialog says what to use instead', async () => {
  // With a null label the title names both file managers, which is why this test needs a locator
  // of its own.
  status = { ...status, supported: false, label: null, reason: 'On Linux, use Virtual drive.' };
  await open({ bucket: 'photos', prefix: '' });
  const none = page.getByRole('dialog', { name: 'Finder or Explorer drives' });
  await expect.element(none).toHaveTextContent("Finder or Explorer drives aren't available here");
  await expect.element(none).toHaveTextContent('On Linux, use Virtual drive.');
  await expect.element(none).toHaveTextContent('Available on macOS and Windows.');
  // The event had a target, yet no form may appear, because the form needs a supported status.
  expect(none.getByRole('button', { name: /^Add/ }).elements()).toEqual([]);
});

test('why a drive cannot be added stands in the dialog', async () => {
  // A failed add has no card to report on, so its text is expected in an alert of the dialog.
  add.mockResolvedValueOnce({ success: false, code: 'EXISTS', error: '“Photos” already shows this folder.' });
  await open({ bucket: 'photos', prefix: '' });
  await button('Add to Explorer').click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('“Photos” already shows this folder.');
});
