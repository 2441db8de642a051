/*
 * Drives the multipart uploads dialog in a real browser page against two mocked bridge calls, one
 * that scans a bucket and one that aborts uploads. Each test sets the scan's answer before it
 * opens the dialog, then reads what is shown. The first goes on through the confirmation to the
 * abort request itself. The others cover unknown sizes, unknown ownership, missing prices and a
 * failed scan.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { ParkedUpload, ParkedUploads } from '@corvane/bridge/cost/multipartWaste.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { MultipartUploadsDialog } from './MultipartUploadsDialog.tsx';

/**
 * The id follows from the key, so 'old' gets 'id-old' and a test can name both. `more` is spread
 * last, so even an explicit undefined replaces a default, which is how a test makes a size
 * unknown.
 */
const upload = (key: string, ageDays: number, more: Partial<ParkedUpload> = {}): ParkedUpload => ({
  key,
  uploadId: `id-${key}`,
  ageDays,
  storageClass: 'STANDARD',
  bytesParked: 1024,
  partsCount: 1,
  partsTruncated: false,
  monthlyCostUSD: 1,
  ownedByThisApp: false,
  ...more,
});
const owned = { ownedByThisApp: true, ownedSource: 'manual', bytesParked: 0, monthlyCostUSD: 0 } as const;
/**
 * The totals are fixed and not summed from the uploads; only `totalUploads` and `ownedCount`
 * follow the list. The 2048 bytes are what a test later reads as "2.00 KB".
 */
const scanOf = (uploads: ParkedUpload[], more: Partial<ParkedUploads> = {}) => ({
  success: true as const,
  bucketName: 'photos',
  region: 'eu-west-1',
  uploads,
  totalBytesParked: 2048,
  totalMonthlyCostUSD: 2,
  totalUploads: uploads.length,
  ownedCount: uploads.filter(({ ownedByThisApp }) => ownedByThisApp).length,
  unsizedCount: 0,
  truncated: false,
  partsScanned: true,
  scannedAt: '2027-01-02T00:00:00Z',
  ...more,
});

const multipartScanBucket = vi.fn<Api['multipartScanBucket']>();
const multipartAbortMany = vi.fn<Api['multipartAbortMany']>();
beforeEach(() => {
  multipartScanBucket.mockReset();
  multipartAbortMany.mockReset();
  answerApi({ multipartScanBucket, multipartAbortMany });
  credentialsStore.setState({ ...credentialsStore.getInitialState(), accessKeyId: 'AKIA1' });
});
const show = () =>
  render(inWindow(<MultipartUploadsDialog isOpen onOpenChange={() => {}} bucketName="photos" />));
/**
 * Without the exact match, 'Abort' would also find 'Abort 2' and 'Abort selected (0)'.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const older = page.getByRole('spinbutton', { name: 'Abort all older than days' });

test('throws away what is old enough, and never what Corvane needs', async () => {
  multipartScanBucket.mockResolvedValue(
    scanOf([upload('new', 0), upload('old', 30), upload('older', 400), upload('mine', 90, owned)]),
  );
  multipartAbortMany.mockResolvedValue({
    success: true,
    successCount: 1,
    failedCount: 1,
    skippedOwnedCount: 0,
    results: [],
  });
  await show();
  await expect.element(page.getByText('Active uploads protected')).toBeVisible();
  await expect.element(page.getByRole('checkbox', { name: /protected from bulk abort/ })).toBeDisabled();
  await expectAccessible();

  // An emptied field is no 0, which would also take what colleagues are just uploading.
  await older.fill('');
  await expect.element(button('Abort 0')).toBeDisabled();
  await older.fill('7');
  await button('Abort 2').click();
  await expect
    .element(page.getByRole('dialog', { name: 'Abort multipart uploads?' }))
    .toHaveTextContent('Aborting 2 multipart uploads older than 7 days.');
  // The first click only opens the confirmation; the request may go out after the second.
  expect(multipartAbortMany).not.toHaveBeenCalled();
  await button('Abort').click();
  await expect.element(page.getByText('1 could not be aborted.')).toBeVisible();
  // Arrays must match in length here, so this also proves that 'new' (0 days) and 'mine' (owned,
  // though 90 days old) stayed out. The order is that of the table, oldest first: 400 days, then
  // 30.
  expect(multipartAbortMany.mock.calls[0]![0]).toMatchObject({
    bucketName: 'photos',
    targets: [
      { key: 'older', uploadId: 'id-older' },
      { key: 'old', uploadId: 'id-old' },
    ],
  });
});

test('a size that is not known is no 0, and nothing goes while it is not known what Corvane needs', async () => {
  const unsized = upload('film', 30, { bytesParked: undefined, monthlyCostUSD: undefined });
  multipartScanBucket.mockResolvedValue(
    scanOf([unsized], { unsizedCount: 1, unsizedReason: 'Access Denied', ownedUnknown: 'It is damaged.' }),
  );
  await show();
  await expect.element(page.getByText('The size of 1 upload is unknown')).toBeVisible();
  await expect.element(page.getByText('at least 2.00 KB')).toBeVisible();
  await expect.element(page.getByText('Nothing can be aborted now')).toBeVisible();
  // The upload is 30 days old and so is counted against the preset 7 days, but `ownedUnknown`
  // holds the button.
  await expect.element(button('Abort 1')).toBeDisabled();
});

test('a server of one’s own is told no prices, and a scan that failed its reason', async () => {
  multipartScanBucket.mockResolvedValue(
    scanOf([upload('film', 30, { monthlyCostUSD: undefined })], { totalMonthlyCostUSD: undefined }),
  );
  const { unmount } = await show();
  await expect.element(page.getByRole('row', { name: /film/ })).toBeVisible();
  await expect.element(page.getByText('$')).not.toBeInTheDocument();
  // The first dialog has to go before the second opens, or its content would still be on the page.
  await unmount();

  multipartScanBucket.mockResolvedValue({
    success: false,
    error: 'Bucket does not exist.',
    code: 'NoSuchBucket',
  });
  await show();
  await expect.element(page.getByText('Bucket does not exist.')).toBeVisible();
});
