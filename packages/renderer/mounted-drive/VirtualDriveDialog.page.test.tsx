/*
 * Runs the virtual drive dialog in a browser against a faked bridge and follows what happens when
 * a request is refused at first. The mocks queue a refusal and then a later answer, the test
 * clicks through the dialog, and the recorded calls show which extra flag the second step sends. A
 * shared setup gives one mounted drive, one cache and one pin, so the parts of the dialog are all
 * filled.
 */
import type { DriveCache, DriveStatus, MountedDrive } from '@corvane/bridge/mounted-drive/drives.ts';
import type { PrerequisiteStatus } from '@corvane/bridge/mounted-drive/setup.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, review } from '../testing/index.ts';
import type { ToolDialogProps } from '../window/index.ts';
import { VirtualDriveDialog } from './VirtualDriveDialog.tsx';

type Api = typeof api;
const start = vi.fn<Api['virtualDriveStart']>();
const stop = vi.fn<Api['virtualDriveStop']>();
const upload = vi.fn<Api['virtualDriveUploadPending']>();
const clear = vi.fn<Api['virtualDriveClearCache']>();
const unpin = vi.fn<Api['virtualDriveUnpin']>();

/**
 * Two pending uploads, one with an error, and an expired sign-in, so that the warnings of the card
 * show.
 */
const mounted: MountedDrive = {
  ...{ bucket: 'photos', prefix: 'trip', region: 'eu-west-1', mountPath: '/drive', readOnly: false },
  ...{ startedAt: '2027-01-02T09:00:00.000Z', method: 'mount', state: 'mounted', cacheMode: 'writes' },
  ...{ persistCache: false, cacheMaxSizeMiB: 128, cacheMaxAgeHours: 1, logs: ['a line'], uploadErrors: 1 },
  ...{ pendingUploads: 2, credentialError: 'Your SSO session has expired.', canRefresh: true },
};
/**
 * Encrypted and with one unsent file, so an upload has to ask for passwords and clearing has
 * something to lose.
 */
const cache: DriveCache = {
  ...{ cacheId: 'c', bucket: 'photos', prefix: 'old', mountPath: '/drive', cacheMode: 'writes' },
  ...{ cacheMaxSizeMiB: 128, cacheMaxAgeHours: 1, updatedAt: '', encrypted: true, identityLabel: 'work' },
  ...{ fromEarlierVersion: false, sizeBytes: 2 ** 20, active: false, pendingUploads: 1 },
  unsent: [{ path: 'cut.txt', problem: 'It was cut off.' }],
};
const pin = {
  ...{ pinId: 'p', bucket: 'photos', prefix: 'here', region: '', localPath: '/copy', encrypted: false },
  ...{ status: 'ready' as const, createdAt: '', updatedAt: '' },
};
/**
 * Built anew before each test and read when the dialog asks for it.
 */
let status: DriveStatus;

beforeEach(() => {
  status = {
    ...{ success: true, mounted: true, mounts: [mounted], caches: [cache], pins: [pin], pinJobs: [] },
    ...{ nativeStatus: { supported: true, kind: 'finder-tag', label: 'Finder offline tag' }, events: [] },
  };
  // Drops queued answers and recorded calls, so that lastCall belongs to the running test.
  for (const request of [start, stop, upload, clear, unpin]) request.mockReset();
  // The user agrees to each review unless a test says otherwise.
  review.mockReset().mockResolvedValue(true);
  answerApi({
    virtualDrivePrerequisites: async () =>
      ({ success: true, ready: true, rclonePath: '/rclone' }) as PrerequisiteStatus,
    virtualDriveStatus: async () => status,
    virtualDriveStart: start,
    virtualDriveStop: stop,
    virtualDriveUploadPending: upload,
    virtualDriveClearCache: clear,
    virtualDriveUnpin: unpin,
  });
});

const dialog = page.getByRole('dialog');
/**
 * Without exact, a name would also match as part of a longer one and in other letter case.
 */
const button = (name: string) => dialog.getByRole('button', { name, exact: true });

async function show() {
  // Just the props this dialog needs here, hence the cast.
  const props = { isOpen: true, onOpenChange() {}, bucketName: 'photos', currentPath: 'trip/' };
  await render(inWindow(<VirtualDriveDialog {...(props as unknown as ToolDialogProps)} />));
  // The status arrives after the first render; waiting for this line makes sure the cards are
  // there before a test clicks.
  await expect.element(dialog.getByText('2 files uploading to S3 · 1 retrying after an error')).toBeVisible();
}

test('a drive whose files have not arrived is only unmounted when the user says so again', async () => {
  // The refusal carries the number that the notice shows, and its code is what turns a failure
  // into a question.
  stop.mockResolvedValueOnce({ success: false, error: 'Still', code: 'UPLOADS_PENDING', pendingUploads: 2 });
  stop.mockResolvedValueOnce({ success: true, pendingUploads: 2 });
  await show();
  await expectAccessible();
  await expect.element(dialog.getByText('Your SSO session has expired.')).toBeVisible();
  await button('Unmount /drive').click();
  await expect.element(dialog.getByText(/2 files are still being saved or uploading/)).toBeVisible();
  await button('Unmount now').click();
  await expect.element(dialog.getByText(/2 files are kept on this computer/)).toBeVisible();
  // The first try lets uploads go on for up to a minute; the forced one does not wait.
  expect(stop.mock.calls.map(([{ force, waitForUploadsMs }]) => [force, waitForUploadsMs])).toEqual([
    [false, 60_000],
    [true, 0],
  ]);
});

test('files that wait are sent with the passwords of their drive, and deleted only at the second word', async () => {
  const refusal = { success: false as const, error: 'Saved by “work”.', code: 'OTHER_SIGN_IN' };
  upload.mockResolvedValueOnce(refusal);
  // The second try gets past the sign-in but still fails for one file, so its error has to reach
  // the user too.
  upload.mockResolvedValueOnce({
    ...{ success: false, uploaded: 0, failed: [{ path: 'cut.txt', error: 'It was cut off.' }], besides: [] },
    ...{ remaining: 1, error: '1 file could not be uploaded: It was cut off.' },
  });
  clear.mockResolvedValueOnce({ success: false, error: '1 file has not arrived.', code: 'UPLOADS_PENDING' });
  clear.mockResolvedValueOnce({ success: true });
  await show();
  await button('Upload now').click();
  // The first click sent nothing and opened the password fields. They are empty, which is too
  // short, so the button waits.
  await expect.element(button('Upload now')).toBeDisabled();
  await dialog.getByLabelText('Encryption password for unsent files').fill('long enough');
  await button('Upload now').click();
  await expect.element(dialog.getByText('Saved by “work”.')).toBeVisible();
  // This button appears through the refusal. It sends the passwords that the card still holds, so
  // they need not be typed again.
  await button('Upload with the current sign-in').click();
  await expect.element(dialog.getByText('1 file could not be uploaded: It was cut off.')).toBeVisible();
  expect(upload.mock.lastCall).toEqual([
    {
      cacheId: 'c',
      confirm: true,
      useCurrentSignIn: true,
      cryptPassword: 'long enough',
      cryptSaltPassword: '',
    },
  ]);
  // The refusal renames the button, which now says how many files go with the cache. Just the
  // second call below carries discardPendingUploads.
  await button('Clear cache').click();
  await button('Delete cache and 1 unsent file').click();
  await expect.element(dialog.getByText('Retained virtual-drive cache removed.')).toBeVisible();
  expect(clear.mock.calls).toEqual([
    [{ cacheId: 'c', confirm: true }],
    [{ cacheId: 'c', confirm: true, discardPendingUploads: true }],
  ]);
});

test('edited files of an offline copy are named before they are deleted', async () => {
  unpin.mockResolvedValueOnce({ success: false, error: 'Edited here: a.txt', code: 'EDITED_FILES' });
  unpin.mockResolvedValueOnce({ success: true });
  await show();
  // The first click is refused with the names of the edited files. The button keeps its name, and
  // clicking it again is the consent that adds discardEdited.
  await button('Unpin').click();
  await expect.element(dialog.getByText('Edited here: a.txt')).toBeVisible();
  await button('Unpin').click();
  await expect.element(dialog.getByText('Offline copy removed from this device.')).toBeVisible();
  // The confirmation repeats the id of the pin.
  expect(unpin.mock.lastCall).toEqual([{ pinId: 'p', confirmation: 'p', discardEdited: true }]);
});

test('a writable drive is reviewed with what saving there loses', async () => {
  // The start fails after the review, so one run covers the review, the request and the error
  // shown.
  start.mockResolvedValue({ success: false, error: 'Mount target must be empty' });
  await show();
  await dialog.getByLabelText('Virtual drive mount directory').fill('/new');
  await dialog.getByRole('checkbox', { name: 'Allow writes and deletes' }).click();
  // The name joins bucket and current path, with the slash at the end kept.
  await button('Mount photos/trip/').click();
  await expect.element(dialog.getByText('Mount target must be empty')).toBeVisible();
  // The review has to warn of what is lost when files are saved to the drive. Other details may
  // stand beside it.
  expect(review.mock.lastCall![0]).toMatchObject({
    operation: 's3-virtual-drive',
    details: expect.arrayContaining([
      expect.stringContaining('loses the type, tags, metadata and access rights'),
    ]),
  });
  // Ticking the box for writes arrives as readOnly false.
  expect(start.mock.lastCall).toMatchObject([
    {
      bucket: 'photos',
      prefix: 'trip/',
      mountPath: '/new',
      readOnly: false,
      cacheMode: 'writes',
      confirm: true,
    },
  ]);
});
