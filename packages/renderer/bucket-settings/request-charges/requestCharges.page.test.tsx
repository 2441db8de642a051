/*
 * Browser tests for the sections that switch Transfer Acceleration and Requester Pays for a
 * bucket. `beforeEach` replaces the API with prepared answers and keeps consents in `accepted`, so
 * what one request stores, the next one reads. Three of the answers are mocks that a test can
 * override for one call or for the rest of it. The tests work the switches as a user would, then
 * check both the page and what reached the API.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, readOnlyProfile } from '../../testing/index.ts';
import { RequesterPaysSection } from './RequesterPaysSection.tsx';
import { TransferAccelerationSection } from './TransferAccelerationSection.tsx';

const toggle = (name: string) => page.getByRole('switch', { name, exact: true });
const consent = toggle('Accept requester charges in Corvane');
/**
 * `as const` keeps `success` the literal `false` instead of `boolean`, which a union told apart by
 * that field needs.
 */
const denied = { success: false, code: 'AccessDenied', error: 'Access Denied' } as const;

const putBucketAccelerateConfiguration = vi.fn<Api['putBucketAccelerateConfiguration']>();
const getBucketRequestPayment = vi.fn<Api['getBucketRequestPayment']>();
const putBucketRequestPayment = vi.fn<Api['putBucketRequestPayment']>();
/** The buckets whose charges are accepted. */
let accepted: Set<string>;

// `mockReset` drops recorded calls and queued one-time answers along with the implementation, so
// the defaults have to be set again after it. Without it, the exact call lists checked below would
// depend on the order of the tests.
beforeEach(() => {
  accepted = new Set();
  putBucketAccelerateConfiguration.mockReset().mockResolvedValue({ success: true });
  getBucketRequestPayment.mockReset().mockResolvedValue({ success: true, payer: 'Requester' });
  putBucketRequestPayment.mockReset().mockResolvedValue({ success: true });
  answerApi({
    // Stays `Suspended` even after a successful change, like a server that lags behind. The page
    // can show the endpoint only by using the status that was sent.
    getBucketAccelerateConfiguration: async () => ({ success: true, status: 'Suspended' }),
    putBucketAccelerateConfiguration,
    getBucketRequestPayment,
    putBucketRequestPayment,
    getRequesterPaysAcceptance: async ({ bucketName }) => ({
      success: true,
      accepted: accepted.has(bucketName),
    }),
    async setRequesterPaysAcceptance({ bucketName, accepted: isAccepted }) {
      // Picks the method of the set by name: `true` for `films` leaves `films` in it, `false`
      // takes it out. Repeating either changes nothing.
      accepted[isAccepted ? 'add' : 'delete'](bucketName);
      return { success: true, accepted: isAccepted };
    },
  });
});

const openPayer = () => render(inWindow(<RequesterPaysSection bucketName="films" />));

test('turns Transfer Acceleration on, and says why it stays off', async () => {
  await render(inWindow(<TransferAccelerationSection bucketName="films" />));
  const error = 'Transfer Acceleration is not supported for bucket names containing dots';
  // Refuses the first click only; the second one gets an answer of its own.
  putBucketAccelerateConfiguration.mockResolvedValueOnce({ success: false, error });
  await toggle('Transfer Acceleration').click();
  await expect.element(page.getByText(error)).toBeVisible();
  await expect.element(page.getByText('Suspended')).toBeVisible();
  expect(page.getByText('Accelerated Endpoint').query()).toBeNull();

  const { promise, resolve } = Promise.withResolvers<{ success: true }>();
  // The reply is held back until `resolve`, so that the time in between can be looked at: the
  // switch loses the focus while the request runs and has to get it back afterwards.
  putBucketAccelerateConfiguration.mockReturnValueOnce(promise);
  await toggle('Transfer Acceleration').click();
  await expect.element(toggle('Transfer Acceleration')).not.toHaveFocus();
  resolve({ success: true });
  await expect.element(toggle('Transfer Acceleration')).toHaveFocus();
  await expect.element(page.getByText('films.s3-accelerate.amazonaws.com')).toBeVisible();
  await expect.element(toggle('Transfer Acceleration')).toBeChecked();
  expect(putBucketAccelerateConfiguration).toHaveBeenLastCalledWith({
    bucketName: 'films',
    status: 'Enabled',
  });
  await expectAccessible();
});

test('a change of who pays takes back the consent to the charges', async () => {
  await openPayer();
  await consent.click();
  await expect.element(consent).toBeChecked();
  expect([...accepted]).toEqual(['films']);
  await expectAccessible();

  // The payer is read as `Requester`, so this click sends `BucketOwner` and hides the consent. The
  // next click brings the consent back, and it must be unchecked although it was given before.
  await toggle('Requester Pays').click();
  await expect.element(page.getByText('Before you enable this')).toBeVisible();
  expect(consent.query()).toBeNull();
  await toggle('Requester Pays').click();
  await expect.element(consent).toBeEnabled();
  await expect.element(consent).not.toBeChecked();
  expect(putBucketRequestPayment.mock.calls).toEqual([
    [{ bucketName: 'films', payer: 'BucketOwner' }],
    [{ bucketName: 'films', payer: 'Requester' }],
  ]);
});

test('the charges of somebody else’s bucket can be accepted without knowing who pays', async () => {
  // The one-time answer is used first, although it is set last: the first read finds no bucket,
  // and the one after "Try again" is denied.
  getBucketRequestPayment
    .mockResolvedValue(denied)
    .mockResolvedValueOnce({ success: false, code: 'NoSuchBucket', error: 'It is gone.' });
  await openPayer();
  await expect.element(page.getByText('It is gone.')).toBeVisible();
  expect(consent.query()).toBeNull();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect
    .element(page.getByText('You are not allowed to read the Requester Pays setting'))
    .toBeVisible();
  // A denied read must not pass for an answer about who pays.
  expect(page.getByText('Bucket owner pays').query()).toBeNull();
  await consent.click();
  await expect.element(consent).toBeChecked();
  expect([...accepted]).toEqual(['films']);
});

// The consent is not a setting of the bucket, so it stays open to a profile that may not write;
// the switch for the payer would change the bucket.
test('a read-only profile accepts charges, and changes no payer', async () => {
  answerApi(readOnlyProfile);
  await openPayer();
  await expect.element(toggle('Requester Pays')).toBeDisabled();
  await consent.click();
  await expect.element(consent).toBeChecked();
});
