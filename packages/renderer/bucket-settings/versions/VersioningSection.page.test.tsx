/*
 * Drives VersioningSection in a browser against mocked API calls. The mocks are shared by the
 * tests and set anew before each one; a test then queues its own answers and moves the timers on
 * by hand to get through the waits between read-backs. Covered are a confirmed change, one that S3
 * is slow to tell, leaving during a change, and the states in which the switch is locked.
 */
import type { VersioningStatus } from '@corvane/bridge/bucket-settings/versions.ts';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, holdTime, inWindow, readOnlyProfile } from '../../testing/index.ts';
import { VersioningSection } from './VersioningSection.tsx';

const getBucketVersioning = vi.fn<typeof api.getBucketVersioning>();
const putBucketVersioning = vi.fn<typeof api.putBucketVersioning>();
const listObjectVersions = vi.fn<typeof api.listObjectVersions>();
const tells = (status: VersioningStatus['status']) =>
  ({ success: true, status, mfaDelete: 'Disabled' }) as const;
const denied = { success: false, code: 'AccessDenied', error: 'Access Denied' } as const;

// mockReset also drops answers queued with the Once variants, which could otherwise leak into the
// next test. Suspended as the default gives a switch that is off with the version list in view.
beforeEach(() => {
  getBucketVersioning.mockReset().mockResolvedValue(tells('Suspended'));
  putBucketVersioning.mockReset().mockResolvedValue({ success: true });
  listObjectVersions
    .mockReset()
    .mockResolvedValue({ success: true, versions: [], deleteMarkers: [], isTruncated: false });
  answerApi({ getBucketVersioning, putBucketVersioning, listObjectVersions });
  holdTime();
});

/**
 * Locators look the element up when they are used, so they can be made before anything is
 * rendered.
 */
const versioning = page.getByRole('switch', { name: 'Bucket Versioning' });
const refresh = page.getByRole('button', { name: 'Refresh versioning status' });
const late = page.getByTestId('versioning-readback-warning');
/** The status was read for the first time after a change. */
const firstReadBack = () => expect.poll(() => getBucketVersioning.mock.calls.length).toBe(2);
const open = (bucketName = 'photos') => render(inWindow(<VersioningSection bucketName={bucketName} />));

test('a bucket that never kept versions begins to, and then shows them', async () => {
  // The first Disabled answers the initial load, the second the read-back that follows the change
  // without a wait. The next reading, a second later, gets the lasting answer set below.
  getBucketVersioning.mockResolvedValueOnce(tells('Disabled')).mockResolvedValueOnce(tells('Disabled'));
  await open();
  await expect.element(page.getByText('Disabled', { exact: true })).toBeVisible();
  expect(listObjectVersions).not.toHaveBeenCalled();

  getBucketVersioning.mockResolvedValue(tells('Enabled'));
  await versioning.click();
  await expect.element(page.getByText('Saving… waiting for S3 to report Enabled')).toBeVisible();
  await expect.element(refresh).toBeDisabled();
  // The timer for the second reading starts after the first has answered, so time may not be moved
  // on before that.
  await firstReadBack();
  await vi.advanceTimersByTimeAsync(2_000);
  await expect.element(page.getByText('Versioning enabled for photos')).toBeVisible();
  await expect.element(versioning).toBeChecked();
  await expect.element(page.getByText('MFA Delete: Disabled')).toBeVisible();
  await expect.element(page.getByText('No object versions found.')).toBeVisible();
  expect(putBucketVersioning).toHaveBeenCalledExactlyOnceWith({ bucketName: 'photos', status: 'Enabled' });
  await expectAccessible();
});

test('says when S3 does not tell a change yet, until it does', async () => {
  await open();
  await versioning.click();
  await firstReadBack();
  // The waits after the first reading are 1, 2, 3 and 4 seconds, 10 in all; 11 seconds lead past
  // the last one with Suspended still told.
  await vi.advanceTimersByTimeAsync(11_000);
  const message =
    'S3 accepted the change but still reports Suspended. AWS can take a few minutes; Refresh to check.';
  await expect.element(late).toHaveTextContent(message);
  await expect.element(page.getByText('Waiting for S3 to report Enabled')).toBeVisible();
  await expectAccessible();
  getBucketVersioning.mockResolvedValue(tells('Enabled'));
  await refresh.click();
  await expect.element(versioning).toBeChecked();
  // The warning text is still in state, but it is hidden as soon as the status equals the
  // requested one.
  expect(late.query()).toBeNull();
});

test('tells nothing of a change once another bucket is shown', async () => {
  const { rerender } = await open();
  await versioning.click();
  await firstReadBack();
  // The new bucket name changes the key inside VersioningSection, so the old component unmounts
  // and its wait is aborted.
  await rerender(inWindow(<VersioningSection bucketName="films" />));
  await expect.element(versioning).toBeEnabled();
  // As long as it took the warning to appear in the test before, so its absence here means
  // something.
  await vi.advanceTimersByTimeAsync(11_000);
  expect(late.query()).toBeNull();
  expect(page.getByText('Waiting for S3').query()).toBeNull();
});

/**
 * Unmounts and remounts the section within the same inWindow wrapper, as switching tabs would.
 */
function Tab() {
  const [isShown, setShown] = useState(true);
  return (
    <>
      <button type="button" onClick={() => setShown(!isShown)}>
        {isShown ? 'Leave' : 'Come back'}
      </button>
      {isShown && <VersioningSection bucketName="photos" />}
    </>
  );
}

test('shows what has become of a change that was still sent when the user came back', async () => {
  await render(inWindow(<Tab />));
  // Held open so that the change is still being sent while the section is gone. Leaving aborts the
  // read-back, not the request itself.
  const sent = Promise.withResolvers<{ success: true }>();
  putBucketVersioning.mockReturnValueOnce(sent.promise);
  await versioning.click();
  await expect.poll(() => putBucketVersioning.mock.calls.length).toBe(1);
  await page.getByRole('button', { name: 'Leave' }).click();
  await page.getByRole('button', { name: 'Come back' }).click();
  await expect.element(versioning).toBeEnabled();
  // Set after the section has read the old status again. Enabled can then be seen only through the
  // refetch that follows the finished request.
  getBucketVersioning.mockResolvedValue(tells('Enabled'));
  sent.resolve({ success: true });
  await expect.element(versioning).toBeChecked();
});

test('nothing can be changed while nobody knows the status, or on a read-only profile', async () => {
  getBucketVersioning.mockResolvedValueOnce(denied);
  await open();
  await expect.element(page.getByText('s3:GetBucketVersioning')).toBeVisible();
  expect(versioning.query()).toBeNull();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(versioning).toBeEnabled();

  // This denial comes when a status is already known: the switch stays in view but is disabled,
  // whereas the first denial left no switch at all.
  getBucketVersioning.mockResolvedValueOnce(denied);
  await refresh.click();
  await expect.element(page.getByText('The versioning status could not be read again')).toBeVisible();
  await expect.element(versioning).toBeDisabled();

  answerApi(readOnlyProfile);
  // One version is needed for a delete button to exist.
  const versions = [{ key: 'a', versionId: '1', isLatest: true }];
  listObjectVersions.mockResolvedValue({ success: true, versions, deleteMarkers: [] });
  await open('films');
  await expect.element(page.getByText(/^Read-only profile/)).toBeVisible();
  // The photos section is still rendered, so last() picks the one for films.
  await expect.element(versioning.last()).toBeDisabled();
  await expect.element(page.getByRole('button', { name: 'Delete this version' })).toBeDisabled();
  await expect.element(refresh.last()).toBeEnabled();
});
