/*
 * Runs the inventory section in a browser against a fake API that keeps its configurations in
 * `stored` and lists them one to a page. Every full reading therefore has to follow the
 * continuation tokens. The tests set `stored` first and then call `show`, since some need another
 * start than the two default configurations. They cover showing, deleting, adding, replacing and
 * failed readings.
 */
import type { InventoryConfiguration } from '@corvane/bridge/bucket-settings/inventory.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { InventorySection } from './InventorySection.tsx';

const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Looks inside the form, because the button that opens it bears the same name.
 */
const add = () => page.getByRole('form').getByRole('button', { name: 'Add Configuration' }).click();

/**
 * Has every part that a card can show, and six optional fields, one more than the card lists by
 * name.
 */
const weekly: InventoryConfiguration = {
  id: 'weekly',
  isEnabled: true,
  destination: { bucket: 'arn:aws-cn:s3:::lists', format: 'Parquet', prefix: 'of-photos' },
  schedule: { frequency: 'Weekly' },
  filter: { prefix: 'raw/' },
  includedObjectVersions: 'Current',
  optionalFields: [
    'Size',
    'LastModifiedDate',
    'StorageClass',
    'ETag',
    'IsMultipartUploaded',
    'EncryptionStatus',
  ],
};
/**
 * Shared by the fake requests, which replace the array instead of changing it, and laid down anew
 * before each test.
 */
let stored: InventoryConfiguration[];

/** One to a page. */
const list = vi.fn<typeof api.listBucketInventoryConfigurations>();
const put = vi.fn<typeof api.putBucketInventoryConfiguration>();
const remove = vi.fn<typeof api.deleteBucketInventoryConfiguration>();

beforeEach(async () => {
  // The first has no destination, schedule or versions, so its card shows what stands in for them.
  stored = [{ id: 'first', isEnabled: false }, weekly];
  review.mockReset().mockResolvedValue(true);
  list.mockReset().mockImplementation(async ({ continuationToken = '0' }) => {
    // The token is the index of the next configuration as text. With two stored, no token gives
    // the first and the token '1', and '1' gives the second and no token. An empty `stored` gives
    // one empty page that is the last.
    const next = Number(continuationToken) + 1;
    return {
      success: true,
      configurations: stored.slice(next - 1, next),
      isTruncated: next < stored.length,
      nextContinuationToken: next < stored.length ? `${next}` : undefined,
    };
  });
  put.mockReset().mockImplementation(async ({ id, configuration }) => {
    // One with the same id gives way to the new one, so a replacement does not raise the count.
    stored = [...stored.filter((each) => each.id !== id), { id, ...configuration }];
    return { success: true };
  });
  remove.mockReset().mockImplementation(async ({ id }) => {
    stored = stored.filter((each) => each.id !== id);
    return { success: true };
  });
  answerApi({
    listBucketInventoryConfigurations: list,
    putBucketInventoryConfiguration: put,
    deleteBucketInventoryConfiguration: remove,
  });
});

/**
 * Not part of `beforeEach`, so that a test can change `stored` or `list` before the first reading.
 * `QuestionHost` is rendered alongside for the question about replacing.
 */
const show = () =>
  render(
    inWindow(
      <>
        <InventorySection bucketName="photos" />
        <QuestionHost />
      </>,
    ),
  );

test('shows every configuration, and deletes one', async () => {
  await show();
  await expect.element(page.getByText('Inventory Configurations (2)')).toBeVisible();
  // The optional fields are list items too. Only the cards contain a button, which tells them
  // apart.
  const cards = page.getByRole('listitem').filter({ has: page.getByRole('button') });
  await expect
    .element(cards.first())
    .toHaveTextContent(/^firstDisabledDestination: —Format: CSVSchedule: —Versions: All$/);
  // The count of 2 and this last card show that the second page was read as well.
  await expect
    .element(cards.last())
    .toHaveTextContent(
      /^weeklyEnabledDestination: lists\/of-photosFormat: ParquetSchedule: WeeklyVersions: CurrentPrefix: raw\/Size.*\+1 more$/,
    );
  await expectAccessible();
  // Takes effect at once: no question is answered between this click and the deletion.
  await button('Delete inventory configuration weekly').click();
  await expect.element(page.getByText("Inventory configuration 'weekly' deleted")).toBeVisible();
  await expect.element(page.getByText('Inventory Configurations (1)')).toBeVisible();
  expect(remove).toHaveBeenCalledExactlyOnceWith({ bucketName: 'photos', id: 'weekly' });
});

test('adds one after the review, and keeps what was typed until then', async () => {
  // Has to come before `show`, or the first reading would find the two default configurations.
  stored = [];
  await show();
  await expect.element(page.getByText('No inventory configurations found.')).toBeVisible();
  await button('Add Configuration').click();
  // Submits the empty form, so that both required fields report their faults together.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Configuration ID is required')).toBeVisible();
  await expect.element(page.getByText('Destination bucket is required')).toBeVisible();
  await expectAccessible();
  // The first field that is wrong has the focus.
  await userEvent.keyboard(' daily ');
  // The blanks around this and around the ID are typed on purpose. The request further down must
  // have neither.
  await page.getByLabelText('Destination Bucket').fill(' lists ');
  // Nothing is typed again after this, so the later request proves that the draft outlived the
  // closed form.
  await button('Cancel').click();
  await button('Add Configuration').click();

  // Declines the first review only; the next one gets the default `true`.
  review.mockResolvedValueOnce(false);
  await add();
  const declined = 'Inventory configuration canceled during cost and permission review';
  await expect.element(page.getByText(declined).first()).toBeVisible();
  // A declined review must end the change before anything is sent. The form stays open, so it can
  // simply be submitted again.
  expect(put).not.toHaveBeenCalled();
  await add();
  await expect.element(page.getByText('Inventory configuration added')).toBeVisible();
  await expect.element(page.getByText('Inventory Configurations (1)')).toBeVisible();
  expect(page.getByRole('form').query()).toBeNull();
  // Once in all, although the form was submitted twice. The empty prefix is left out of the
  // destination, and the versions and optional fields are supplied without being asked for in the
  // form.
  expect(put).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'photos',
    id: 'daily',
    configuration: {
      destination: { bucket: 'lists', format: 'CSV' },
      isEnabled: true,
      includedObjectVersions: 'All',
      schedule: { frequency: 'Daily' },
      optionalFields: ['Size', 'LastModifiedDate', 'StorageClass', 'ETag'],
    },
  });
  // The last of two calls, as the declined attempt had a review too.
  expect(review).toHaveBeenLastCalledWith({
    operation: 's3-inventory',
    resource: 's3://photos inventory/daily',
    details: [
      'Frequency: Daily',
      'Included versions: All',
      'Charges recur until this inventory configuration is disabled or deleted.',
    ],
  });
});

test('asks before it replaces one, also one that was added meanwhile', async () => {
  const [first] = stored;
  // Only the first is there when the section is read, so the screen does not know of 'weekly' yet.
  stored = [first!];
  await show();
  await button('Add Configuration').click();
  await page.getByLabelText('Configuration ID').fill('weekly');
  await page.getByLabelText('Destination Bucket').fill('lists');
  // Set after the section was first read, so it is meant for the reading that submitting sets off.
  // When that fails, nothing can be said about the id being free, and the form shows the reason
  // instead of going on.
  list.mockResolvedValueOnce({ success: false, error: 'Not any more.', code: 'AccessDenied' });
  await add();
  await expect.element(page.getByRole('form').getByText('Not any more.')).toBeVisible();
  // Plays the part of someone else adding 'weekly' in the meantime. Only a fresh reading on submit
  // can notice it.
  stored = [first!, weekly];
  await add();
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('“weekly”');
  await button('Cancel').click();
  // Declining to replace leaves the form open with its text.
  await expect.element(page.getByLabelText('Configuration ID')).toHaveValue('weekly');
  // The question about replacing comes before the review, so neither the failed reading nor the
  // declined question may have reached it.
  expect(review).not.toHaveBeenCalled();
  await add();
  await button('Replace').click();
  await expect.element(page.getByText('Inventory configuration added')).toBeVisible();
  // Of the three attempts only the confirmed one sends anything.
  expect(put).toHaveBeenCalledOnce();
});

test('says why they could not be read, also when only some could', async () => {
  const [first] = stored;
  // The first page succeeds and promises more, and the second is refused.
  list.mockImplementation(async ({ continuationToken }) =>
    continuationToken
      ? { success: false, error: 'Not for you.', code: 'AccessDenied' }
      : { success: true, configurations: [first!], isTruncated: true, nextContinuationToken: 'more' },
  );
  await show();
  await expect.element(page.getByText('Not for you.')).toBeVisible();
  // A partly read list counts as unread. Adding is not offered then, since an id might already be
  // taken on the page that was refused.
  expect(button('Add Configuration').query()).toBeNull();
});
