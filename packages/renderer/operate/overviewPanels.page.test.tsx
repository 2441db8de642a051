/*
 * Tests the access grants panel and the storage topology in a real browser page, with the API
 * answered by stubs. A common setup answers the reading calls, and the tests add answers for what
 * they change or open. They work through visible labels and roles, and then check the exact
 * requests that reached the API.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, choose, expectAccessible, inWindow, review } from '../testing/index.ts';
import { QuestionHost } from '../ui/index.ts';
import { AccessGrantsPanel } from './access-grants/AccessGrantsPanel.tsx';
import { StorageTopology } from './topology/StorageTopology.tsx';

/**
 * The const assertion keeps the literal type true, so that the replies fit result types that are
 * told apart by this field.
 */
const success = true as const;
/**
 * Serves both as the grant already in the list and as the reply to creating one. Its id is what
 * the deletion is expected to send.
 */
const grant = {
  AccessGrantId: 'g1',
  Grantee: { GranteeType: 'IAM' as const, GranteeIdentifier: 'arn:aws:iam::123456789012:role/Editors' },
  Permission: 'READ' as const,
  GrantScope: 's3://films/drafts/*',
};

beforeEach(() => {
  // Approves reviewed changes, so that the tests get as far as the API calls.
  review.mockResolvedValue(true);
  // Answers for reading, set again before each test: one grant with one location, one directory
  // bucket and one access point. The guard is not read-only, so that changes are not refused.
  answerApi({
    zavuGuardGet: async () => ({ success, profile: 'work', guard: { readOnly: false } }),
    zavuAccessGrantsList: async () => ({
      success,
      accountId: '123456789012',
      instanceExists: true,
      grants: [grant],
      locations: [{ AccessGrantsLocationId: 'default', LocationScope: 's3://' }],
    }),
    listDirectoryBuckets: async () => ({
      success,
      region: 'us-east-1',
      buckets: [{ name: 'models--use1-az4--x-s3', zoneId: 'use1-az4', bucketRegion: 'us-east-1' }],
    }),
    listMultiRegionAccessPoints: async () => ({
      success,
      accountId: '123456789012',
      managementRegion: 'us-west-2',
      failoverControlRegions: [],
      accessPoints: [
        {
          name: 'photos',
          arn: 'arn:mrap',
          alias: 'x.mrap',
          status: 'READY',
          regions: [{ bucket: 'photos-eu', region: 'eu-west-1' }],
        },
      ],
    }),
  });
});

test('gives somebody a folder, and takes it back after a question', async () => {
  const create = vi.fn(async () => ({ success, grant }));
  const remove = vi.fn(async () => ({ success }));
  // Adds to the answers of the setup, which the panel still needs for its list.
  answerApi({ zavuAccessGrantsCreate: create, zavuAccessGrantsDelete: remove });
  // The host for questions is rendered beside the panel, because the deletion below has to be
  // confirmed in a question.
  await render(inWindow([<AccessGrantsPanel key="panel" />, <QuestionHost key="questions" />]));
  await page.getByRole('button', { name: 'New grant' }).click();
  // Pressed with the ARN still empty, to see the message that asks for it.
  await page.getByRole('button', { name: 'Give access' }).click();
  await expect.element(page.getByText('Say who gets it.')).toBeVisible();
  await expectAccessible();
  await page.getByLabelText('ARN', { exact: true }).fill('arn:aws:iam::123456789012:user/ana');
  await page.getByLabelText('Folder, from there on').fill('drafts/*');
  await choose('May', 'Read and write');
  await page.getByRole('button', { name: 'Give access' }).click();
  // Polls because the call follows the click asynchronously. Exactly one call is expected, which
  // also proves that the earlier attempt with an empty ARN sent nothing. The locationId is that of
  // the single location in the stubbed list.
  await expect
    .poll(() => create.mock.calls)
    .toEqual([
      [
        {
          region: 'us-east-1',
          locationId: 'default',
          subPrefix: 'drafts/*',
          scope: 'prefix',
          granteeType: 'IAM',
          granteeIdentifier: 'arn:aws:iam::123456789012:user/ana',
          permission: 'READWRITE',
          confirm: true,
        },
      ],
    ]);
  await page.getByRole('button', { name: /^Delete the grant for/ }).click();
  // The exact match matters: the row's button, "Delete the grant for" somebody, contains the same
  // words and would match as well.
  await page.getByRole('button', { name: 'Delete the grant', exact: true }).click();
  await expect
    .poll(() => remove.mock.calls)
    .toEqual([[{ region: 'us-east-1', grantId: 'g1', confirm: true }]]);
});

test('looks into a directory bucket, and leads requests elsewhere only after a typed word', async () => {
  // A spy, so that the test can count the changes of the routes and read what they sent.
  const update = vi.fn(async () => ({
    success,
    mode: 'ACTIVE_PASSIVE' as const,
    convergenceExpectedMinutes: 2,
    submittedAt: '',
  }));
  answerApi({
    // Plays a bucket with two levels: without a prefix it holds the folder "v1/", and with one it
    // holds the file "v1/weights.txt".
    listDirectoryBucketObjects: async ({ prefix = '' }) => ({
      success,
      prefixes: prefix ? [] : ['v1/'],
      objects: prefix ? [{ key: 'v1/weights.txt', size: 5 }] : [],
      isTruncated: false,
    }),
    readDirectoryBucketObject: async ({ key }) => ({
      success,
      key,
      content: 'hello',
      encoding: 'utf8',
      size: 5,
      bytesRead: 5,
      truncated: false,
    }),
    // Both routes start at 100 percent, so switching one off leaves a visible difference in the
    // request.
    getMultiRegionAccessPointRoutes: async ({ mrapArn }) => ({
      success,
      mrapArn,
      mode: 'ACTIVE_ACTIVE',
      failoverControlRegion: 'us-west-2',
      routes: [
        { bucket: 'photos-eu', region: 'eu-west-1', trafficDialPercentage: 100 },
        { bucket: 'photos-us', region: 'us-east-1', trafficDialPercentage: 100 },
      ],
    }),
    updateMultiRegionAccessPointRoutes: update,
  });
  await render(inWindow(<StorageTopology />));
  await page.getByRole('button', { name: 'Browse', exact: true }).click();
  await page.getByText('v1/').click();
  await page.getByText('weights.txt').click();
  await expect.element(page.getByText('hello')).toBeVisible();
  await expectAccessible();

  await page.getByRole('button', { name: 'Routes' }).click();
  // Turns the second route from 100 to 0, while the first is left alone.
  await page.getByRole('switch', { name: 'photos-us gets requests' }).click();
  await page.getByRole('button', { name: 'Change the routes…' }).click();
  // Looked up inside the dialog, since the panel's own button has nearly the same name.
  const confirm = page.getByRole('dialog').getByRole('button', { name: 'Change the routes' });
  // The confirming button has to stay disabled until the word is typed. This is checked before the
  // field is filled.
  await expect.element(confirm).toBeDisabled();
  await page.getByLabelText('Type “FAILOVER” to go on').fill('FAILOVER');
  await confirm.click();
  // Waits for the call first, as reading its arguments at once could find none.
  await expect.poll(() => update.mock.calls.length).toBe(1);
  // Compares a part of the request: further properties are allowed, but there must be two routes
  // in this order, with 100 for photos-eu and 0 for photos-us.
  expect(update.mock.calls[0]).toMatchObject([
    { mrapArn: 'arn:mrap', routes: [{ trafficDialPercentage: 100 }, { trafficDialPercentage: 0 }] },
  ]);
});
