/*
 * Runs the section in a browser against a fake API that keeps its configurations in `stored`.
 * Before each test the mocks are reset, two configurations are laid down and the section is
 * rendered. Adding and deleting change `stored`, and the section shows the new count only if it
 * reads the list again afterwards. The tests follow both paths, including a form that is refused
 * and a deletion that fails at first.
 */
import type { IntelligentTieringConfiguration } from '@corvane/bridge/bucket-settings/intelligentTiering.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { IntelligentTieringSection } from './IntelligentTieringSection.tsx';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const archive = { accessTier: 'ARCHIVE_ACCESS', days: 90 } as const;
const put = vi.fn<typeof api.putBucketIntelligentTieringConfiguration>();
const remove = vi.fn<typeof api.deleteBucketIntelligentTieringConfiguration>();
/**
 * Shared by the three fake requests below, and filled anew before each test so that no test sees
 * what another has added or deleted.
 */
let stored: IntelligentTieringConfiguration[];

beforeEach(async () => {
  // The two configurations carry different shapes of filter, a prefix and tags under `and` and a
  // single `tag`, as both have to be shown.
  const and = { prefix: 'films/', tags: [{ key: 'kind', value: 'raw' }] };
  stored = [
    { id: 'rare', status: 'Enabled', filter: { and }, tierings: [archive] },
    { id: 'tagged', status: 'Disabled', filter: { tag: { key: 'done', value: '' } }, tierings: [archive] },
  ];
  review.mockReset().mockResolvedValue(true);
  // Drops calls and one-time answers left by the previous test before the default is set again.
  put.mockReset().mockImplementation(async ({ id, configuration }) => {
    stored = [...stored, { id, ...configuration, status: 'Enabled' }];
    return { success: true };
  });
  remove.mockReset().mockImplementation(async ({ id }) => {
    stored = stored.filter((each) => each.id !== id);
    return { success: true };
  });
  answerApi({
    // Reads `stored` at the time of the call, so a later reading gets the changed list.
    listBucketIntelligentTieringConfigurations: async () => ({ success: true, configurations: stored }),
    putBucketIntelligentTieringConfiguration: put,
    deleteBucketIntelligentTieringConfiguration: remove,
  });
  await render(inWindow(<IntelligentTieringSection bucketName="photos" />));
  // Waits for the first reading, so each test starts with both cards on the screen.
  await expect.element(page.getByText('Intelligent-Tiering Configurations (2)')).toBeVisible();
});

test('shows which objects each is for, and adds one after the review', async () => {
  const cards = page.getByRole('listitem');
  // Anchored at both ends, so that an additional or missing part of the card also fails the test.
  await expect
    .element(cards.first())
    .toHaveTextContent(/^rareEnabledPrefix: films\/Tags: kind=rawARCHIVE_ACCESS: 90d$/);
  await expect.element(cards.last()).toHaveTextContent(/^taggedDisabledTags: done=ARCHIVE_ACCESS: 90d$/);

  await button('Add').first().click();
  // Nothing is clicked first: this relies on the ID field having the focus once the form is open.
  await userEvent.keyboard('data');
  await page.getByLabelText('Prefix Filter').fill('data/');
  // One day below the fewest allowed, which must stop the form before the review.
  await page.getByLabelText('Archive Access (days)', { exact: true }).fill('89');
  await userEvent.keyboard('{Enter}');
  const fault = 'Archive Access requires a whole number between 90 and 730 days';
  await expect.element(page.getByText(fault, { exact: true })).toBeVisible();
  await expectAccessible();
  expect(review).not.toHaveBeenCalled();
  // An empty field turns this tier off. The deep archive keeps the 180 days it starts with, so it
  // is the only tier in the request below.
  await page.getByLabelText('Archive Access (days)', { exact: true }).fill('');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Intelligent-Tiering configuration added')).toBeVisible();
  await expect.element(page.getByText('Intelligent-Tiering Configurations (3)')).toBeVisible();
  expect(put).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'photos',
    id: 'data',
    configuration: {
      status: 'Enabled',
      filter: { prefix: 'data/' },
      tierings: [{ accessTier: 'DEEP_ARCHIVE_ACCESS', days: 180 }],
    },
  });
  expect(review).toHaveBeenCalledExactlyOnceWith({
    operation: 's3-intelligent-tiering',
    resource: 's3://photos intelligent-tiering/data',
    details: [
      'Status: Enabled',
      'Filter: {"prefix":"data/"}',
      'Monitoring and automation charges recur while the configuration is enabled.',
    ],
  });
});

test('deletes one once that is confirmed, and asks on when it was refused', async () => {
  await button('Delete Intelligent-Tiering configuration rare').click();
  const confirm = button('Confirm deletion of Intelligent-Tiering configuration rare');
  // Holds for one call only. The second click gets the default answer and really removes 'rare'
  // from `stored`.
  remove.mockResolvedValueOnce({ success: false, error: 'Not for you.' });
  await confirm.click();
  await expect.element(page.getByText('Not for you.')).toBeVisible();
  // Works without opening the dialog again, which shows that a refusal leaves it open.
  await confirm.click();
  await expect.element(page.getByText("Configuration 'rare' deleted")).toBeVisible();
  await expect.element(page.getByText('Intelligent-Tiering Configurations (1)')).toBeVisible();
  expect(confirm.query()).toBeNull();
  // The section passes only the bucket and the id; `confirm` is put in by the hook that sends the
  // request.
  expect(remove).toHaveBeenLastCalledWith({ bucketName: 'photos', id: 'rare', confirm: true });
});
