/*
 * Renders the versions section in a browser page against mocked API calls and checks what it
 * lists, what it asks for and what its buttons send. The mocks are shared by the tests and get
 * their default answers back before each one: versioning enabled, eight versions and one delete
 * marker. A test therefore has to change an answer before it renders. The wrapper component keeps
 * the bucket name in state, so that a test can move to another bucket while the section stays
 * mounted.
 */
import type { VersionPage } from '@corvane/bridge/bucket-settings/versions.ts';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { InspectorVersionsSection } from './InspectorVersionsSection.tsx';

const key = 'a/report.txt';
/**
 * Months count from 0, so 6 is July. The time is built as local time, which is why the tests can
 * expect 10:16 without naming a time zone.
 */
const at = (minute: number) => new Date(2026, 6, 31, 10, minute).toISOString();
/** Versions of the object, the newest first, with a deletion in between. */
const history = (length: number): VersionPage => ({
  versions: [
    ...Array.from({ length }, (_, index) => ({
      key,
      versionId: `v${length - index}`,
      isLatest: index === 0,
      size: 1536,
      lastModified: at(2 * (length - index)),
    })),
    { key: `${key}.bak`, versionId: 'other', isLatest: true, size: 1, lastModified: at(59) },
  ],
  deleteMarkers: [{ key, versionId: 'marker', isLatest: false, lastModified: at(2 * length - 1) }],
});

const getBucketVersioning = vi.fn<typeof api.getBucketVersioning>();
const listObjectVersions = vi.fn<typeof api.listObjectVersions>();
const openTimeTravel = vi.fn();
/**
 * Matched by its beginning only, because the heading also reads "Versions (off)".
 */
const heading = page.getByRole('button', { name: /^Versions/ });
/**
 * Without exact, "Delete version" would also match "Permanently delete version v7", as names are
 * otherwise matched by substring and without regard to case.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const line = (index: number) => page.getByRole('listitem').nth(index);

beforeEach(() => {
  openTimeTravel.mockReset();
  // By default the user accepts each review; a test that wants a refusal has to queue it.
  review.mockReset().mockResolvedValue(true);
  getBucketVersioning
    .mockReset()
    .mockResolvedValue({ success: true, status: 'Enabled', mfaDelete: 'Disabled' });
  listObjectVersions.mockReset().mockResolvedValue({ success: true, ...history(8) });
  answerApi({ getBucketVersioning, listObjectVersions });
});

/**
 * Set while the wrapper renders, so it can be called only after a render.
 */
let goTo: (bucketName: string) => void;

function InspectedBucket() {
  const [bucketName, setBucketName] = useState('photos');
  goTo = setBucketName;
  return (
    <InspectorVersionsSection
      bucketName={bucketName}
      objectKey={key}
      isGone={false}
      onOpenTimeTravel={openTimeTravel}
    />
  );
}

const section = () => inWindow(<InspectedBucket />);

/** The section stays as the user has left it for the last object. */
async function showOpen() {
  await render(section());
  // Clicks only a folded section: if an earlier test has left it open, a click would close it.
  if (heading.element().getAttribute('aria-expanded') === 'false') await heading.click();
}

test('asks for versions once they are wanted, and shows the newest with what each can do', async () => {
  await render(section());
  // The status of the bucket is read even while the section is folded; the listing has to wait
  // until it is opened.
  await expect.poll(() => getBucketVersioning.mock.calls.length).toBe(1);
  expect(listObjectVersions).not.toHaveBeenCalled();
  await heading.click();
  await expect.element(line(0)).toHaveTextContent(/10:16.*latestv81\.50 KB/);
  // The prefix also matches a/report.txt.bak, which is why the mocked page holds a version of that
  // key.
  expect(listObjectVersions).toHaveBeenCalledExactlyOnceWith({ bucketName: 'photos', prefix: key });
  // With eight versions, v8 is written at minute 2 * 8 = 16 and v7 at 14. The marker is at 2 * 8 -
  // 1 = 15, so it has to be merged between them although it arrives in a list of its own.
  await expect.element(line(1)).toHaveTextContent(/10:15.*delete markermarker$/);
  await expectAccessible();
  // The first six buttons belong to three lines: two to v8, which has no Restore because it is the
  // latest, one to the marker and three to v7.
  expect(
    page
      .getByRole('listitem')
      .getByRole('button')
      .elements()
      .slice(0, 6)
      .map((each) => each.getAttribute('aria-label')),
  ).toEqual([
    'Download version v8',
    'Permanently delete version v8',
    'Remove delete marker marker',
    'Download version v7',
    'Restore version v7',
    'Permanently delete version v7',
  ]);
  // Eight versions and one marker make nine rows. Five are shown and 9 - 5 = 4 are older; if the
  // .bak key were counted, it would be 5.
  expect(page.getByRole('listitem').elements()).toHaveLength(5);
  await button('…4 older — open Time Travel to see all').click();
  expect(openTimeTravel).toHaveBeenCalledOnce();
});

test('says that there may be more versions than were listed', async () => {
  // The page is cut off and the next one starts at the same key, so the four older rows are only a
  // lower bound.
  listObjectVersions.mockResolvedValue({
    success: true,
    ...history(8),
    isTruncated: true,
    nextKeyMarker: key,
  });
  await showOpen();
  await expect.element(button('…at least 4 older — open Time Travel to see all')).toBeVisible();
});

test('is off only where the bucket is known to keep no versions', async () => {
  getBucketVersioning.mockResolvedValue({ success: true, status: 'Disabled', mfaDelete: 'Disabled' });
  await showOpen();
  await expect.element(heading).toHaveTextContent('Versions (off)');
  await expect.element(page.getByText(/^Versioning is disabled on this bucket/)).toBeVisible();
  expect(listObjectVersions).not.toHaveBeenCalled();
});

test.each([
  ['suspended', { success: true, status: 'Suspended', mfaDelete: 'Disabled' }],
  ['unknown', { success: false, error: 'Access Denied', code: 'AccessDenied' }],
] as const)('lists the versions while versioning is %s', async (_, answer) => {
  // Neither answer says that versioning is disabled, so the listing goes ahead and the heading
  // stays without "(off)".
  getBucketVersioning.mockResolvedValue(answer);
  await showOpen();
  await expect.element(line(0)).toHaveTextContent('latest');
  await expect.element(heading).toHaveTextContent(/^Versions$/);
});

test('tells why versions could not be listed, and tries again', async () => {
  const error = 'Access Denied';
  listObjectVersions.mockResolvedValueOnce({ success: false, error, code: 'AccessDenied' });
  await showOpen();
  await expect.element(page.getByRole('alert')).toHaveTextContent(/^Couldn't list versions.*Access Denied/);
  // A failed listing must not look like an object without versions.
  expect(page.getByText(/^No versions yet/).elements()).toEqual([]);
  listObjectVersions.mockResolvedValueOnce({ success: true, versions: [], deleteMarkers: [] });
  await button('Try again').click();
  await expect.element(page.getByText('No versions yet — only the current write exists.')).toBeVisible();
});

test('downloads, restores and deletes the version that is meant, and lists them anew', async () => {
  const address = { bucketName: 'photos', key, versionId: 'v7' };
  const timeTravelDownloadAtVersion = vi.fn<typeof api.timeTravelDownloadAtVersion>(async () => ({
    success: true,
    filePath: '/tmp/report.txt',
    resumed: false,
  }));
  const restoreObjectVersion = vi.fn<typeof api.restoreObjectVersion>(async () => ({ success: true }));
  const deleteObjectVersion = vi.fn<typeof api.deleteObjectVersion>(async () => ({ success: true }));
  answerApi({ timeTravelDownloadAtVersion, restoreObjectVersion, deleteObjectVersion });
  await showOpen();
  await button('Download version v7').click();
  await expect.element(page.getByText('report.txt (historical version) saved.')).toBeVisible();
  expect(timeTravelDownloadAtVersion).toHaveBeenCalledExactlyOnceWith(address);

  await button('Restore version v7').click();
  await expect.element(page.getByText('Version restored')).toBeVisible();
  expect(restoreObjectVersion).toHaveBeenCalledExactlyOnceWith(address);
  // Restoring makes the section list again, from one call to two, and deleting below makes it
  // three. The calls are polled because the new listing may start after the message is shown.
  await expect.poll(() => listObjectVersions.mock.calls.length).toBe(2);

  await button('Permanently delete version v7').click();
  // The second click of the double click must not send another deletion, as the exact call count
  // below checks.
  await button('Delete version').dblClick();
  await expect.element(page.getByText('Version deleted', { exact: true })).toBeVisible();
  expect(deleteObjectVersion).toHaveBeenCalledExactlyOnceWith(address);
  await expect.poll(() => listObjectVersions.mock.calls.length).toBe(3);

  // Only a refusal is told, not that the user has declined.
  review.mockResolvedValueOnce(false);
  // This click uses up the one declined review. The next one is accepted again and so reaches the
  // refused request.
  await button('Restore version v7').click();
  restoreObjectVersion.mockResolvedValueOnce({ success: false, error: 'It is archived.' });
  await button('Restore version v7').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(/^Restore failed.*It is archived\./);
});

test('a question about a version goes with its bucket, also where the next one has an object of the same name', async () => {
  await showOpen();
  await expect.element(button('Permanently delete version v8')).toBeVisible();
  goTo('copies');
  // Waits until the second bucket is asked, so that the question below is about a version in
  // copies.
  await expect.poll(() => listObjectVersions.mock.lastCall?.[0].bucketName).toBe('copies');
  await button('Permanently delete version v8').click();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  goTo('photos');
  // Both buckets list the same key and version IDs, so neither can tell the questions apart; the
  // dialog has to go because the bucket has changed.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});
