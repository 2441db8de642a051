/*
 * Drives the drop zones dialog in a real browser page, with the bridge to the main program
 * replaced by canned answers. The helper `open` installs default answers in which all checks pass,
 * lets a test override single calls, and then renders the dialog for the bucket `photos` in folder
 * `2027/`. The tests then work through roles, labels and visible text, so they cover the rows,
 * banners and form behind the dialog as well. They follow listing and inspecting, a pause that
 * half succeeds, and a creation that is refused once.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { ListedDropZone } from '@corvane/bridge/delivery/dropZones.ts';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { DropZonesDialog } from './DropZonesDialog.tsx';

/**
 * Times are relative to now, because the dialog compares them with the clock; 86,400,000 ms is one
 * day, and negative days lie in the past.
 */
const inDays = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString();
const url = 'http://nas.local:9000/photos/dropzones/1.html';
/**
 * The hosted page ends after one day but the zone after two, so its link counts as ending early.
 * Tests spread this object to vary it.
 */
const invoices: ListedDropZone = {
  id: '1',
  name: 'Invoices',
  bucketName: 'photos',
  prefix: 'incoming/',
  keyPrefix: 'incoming/abc-',
  region: 'eu-west-1',
  createdAt: inDays(-1),
  expiresAt: inDays(2),
  expired: false,
  maxSizeBytes: 100 * 2 ** 20,
  allowedContentTypes: ['image/'],
  maxFiles: null,
  template: 'minimal',
  accountIdentifier: 'work',
  hostedKeys: ['dropzones/1.html'],
  hostedPages: { 'dropzones/1.html': { url, endsAt: inDays(1) } },
};

const onOpenChange = vi.fn();
/**
 * Locators look up their element when used, so they can be built here before anything is rendered.
 */
const dialog = page.getByRole('dialog');
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

/**
 * The overrides are spread last and so win over the defaults. The answers must be in place before
 * rendering, because the dialog starts reading as soon as it mounts.
 */
async function open(members: Partial<Api> = {}, tab?: string): Promise<void> {
  answerApi({
    dropZonesList: async () => ({ success: true, zones: [invoices] }),
    dropZonesCheckCors: async () => ({ success: true, configured: true }),
    dropZonesCheckPublicAccess: async () => ({
      success: true,
      ok: true,
      blockers: [],
      bpa: null,
      hasDropZonesStatement: true,
    }),
    dropZonesListUploads: async () => ({
      success: true,
      truncated: true,
      uploads: [{ key: 'incoming/abc-x-photo.jpg', size: 1536, etag: '' }],
    }),
    ...members,
  });
  await render(
    inWindow(<DropZonesDialog isOpen {...{ onOpenChange, tab }} bucketName="photos" currentPath="2027/" />),
  );
}

test('shows the zones of the bucket, until when each link works, and what was uploaded', async () => {
  // The second zone lies in another bucket and expired 31 days ago. It must stay out of the tab's
  // count, yet still be counted among the old zones to remove.
  await open({
    dropZonesList: async () => ({
      success: true,
      zones: [
        invoices,
        { ...invoices, id: '2', name: 'Elsewhere', bucketName: 'other', expiresAt: inDays(-31) },
      ],
    }),
  });
  await expect.element(page.getByRole('tab', { name: 'Requests (1)' })).toBeVisible();
  // 100 * 2 ** 20 bytes is shown as 100 MB.
  await expect.element(dialog).toHaveTextContent('photos/incoming/ · max 100 MB · image/');
  // The keys that have signed it end before the zone.
  await expect.element(dialog).toHaveTextContent('This link takes files only until');
  await expect.element(dialog).toHaveTextContent('1 drop zone expired more than 30 days ago.');
  await button('Inspect uploads for Invoices').click();
  // The key is `incoming/abc-x-photo.jpg`; the cell shows what follows the zone's key prefix
  // `incoming/abc-`.
  await expect.element(page.getByRole('cell', { name: 'x-photo.jpg', exact: true })).toBeVisible();
  await expect.element(dialog).toHaveTextContent('Showing first 200 — more exist.');
  await expectAccessible(dialog.element());
});

test('tells of a page that S3 did not delete, and of what could not be read', async () => {
  await open({
    dropZonesCheckCors: async () => ({ success: false, code: 'AccessDenied', error: 'Access Denied' }),
    // The call as a whole succeeds, but the page's deletion is listed under `errors`, so the
    // message has to report both the pause and the page left behind.
    dropZonesSetEnabled: async () => ({
      success: true,
      zone: invoices,
      pagesDeleted: 0,
      errors: [{ key: 'dropzones/1.html', error: 'Access Denied' }],
    }),
  });
  await expect.element(page.getByText("Couldn't find out whether the bucket takes")).toBeVisible();
  await page.getByRole('switch', { name: 'Pause drop zone' }).click();
  await expect
    .element(page.getByText("'Invoices' paused, but S3 did not delete 1 hosted page"))
    .toBeVisible();
});

test('makes a zone in the open folder, and keeps what was typed when that is refused', async () => {
  // The first call is refused and later ones succeed, which lets one test cover the retry.
  const create = vi.fn<Api['dropZonesCreate']>().mockResolvedValueOnce({
    success: false,
    code: 'PublicPrefix',
    error: 'Everybody can read what is in 2027/.',
  });
  create.mockResolvedValue({ success: true, zone: invoices });
  await open({ dropZonesCreate: create }, 'create');
  await expect.element(button('Create Drop Zone')).toBeDisabled();
  await page.getByLabelText('Name', { exact: true }).fill('Invoices');
  await expectAccessible(dialog.element());
  await button('Create Drop Zone').click();
  await expect.element(page.getByText('Everybody can read what is in 2027/.')).toBeVisible();
  // The name is not typed again: the button works the second time because the refusal left the
  // form as it was.
  await page.getByLabelText('Destination prefix').fill('incoming/');
  await button('Create Drop Zone').click();
  await expect.element(page.getByText("'Invoices' is ready to share.")).toBeVisible();
  // The first prefix comes from the open folder, the second from the corrected field.
  expect(create.mock.calls.map(([{ prefix }]) => prefix)).toEqual(['2027/', 'incoming/']);
  await expect.element(page.getByRole('tab', { name: /^Requests/ })).toHaveAttribute('aria-selected', 'true');
});
