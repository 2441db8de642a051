/*
 * Renders the costs section in a real browser page against mocked Cost Explorer requests, and
 * checks both what is shown and how often each request is made. The setup before each test clears
 * the mocks and gives them successful answers, which a test then overrides where it needs another
 * outcome. The first test keeps one query client over three renders, as it is about what the cache
 * hands on. The others take a fresh client, so nothing read earlier can answer for them.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { CostExplorerStatus } from '@corvane/bridge/cost/costExplorer.ts';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, regionStore } from '../../connections/index.ts';
import { answerApi, expectAccessible } from '../../testing/index.ts';
import { ToastProvider } from '../../ui/index.ts';
import { CostsSection } from './CostsSection.tsx';

type CostExplorer = Api['costExplorer'];
const ok: CostExplorerStatus = { success: true, enabled: true, reason: 'ok' };
/**
 * The month, its only usage row and the grand total share one number, so the same amount may stand
 * in several places on the page.
 */
const costs = (total: number) => ({
  success: true as const,
  months: [
    {
      period: { start: '2026-12-01', end: '2027-01-01' },
      total,
      unit: 'USD',
      byUsageType: [{ usageType: 'TimedStorage-ByteHrs', amount: total, unit: 'USD' }],
    },
  ],
  grandTotal: total,
  unit: 'USD',
});
const getStatus = vi.fn<CostExplorer['getStatus']>();
const getS3MonthlyTrend = vi.fn<CostExplorer['getS3MonthlyTrend']>();
const getBucketActualCost = vi.fn<CostExplorer['getBucketActualCost']>();
const listActiveCostAllocationTags = vi.fn<CostExplorer['listActiveCostAllocationTags']>();
/**
 * The order matters: the call counts compared below are listed in it.
 */
const asked = [getStatus, getS3MonthlyTrend, getBucketActualCost, listActiveCostAllocationTags];

beforeEach(() => {
  // A reset drops the recorded calls as well as the answers, so counts start at zero and the held
  // promise of the first test does not reach the next.
  for (const request of asked) request.mockReset();
  getStatus.mockResolvedValue(ok);
  getS3MonthlyTrend.mockResolvedValue({ ...costs(1234.5), scope: 'account-s3' });
  listActiveCostAllocationTags.mockResolvedValue({
    success: true,
    activeTags: ['team', 'Name'],
    hasNameTag: true,
  });
  // Repeats the bucket and tag it was asked about, so the answer fits the question.
  getBucketActualCost.mockImplementation(async ({ bucketName, tagKey }) => ({
    ...costs(12),
    scope: 'bucket-tag-filter',
    bucketName,
    tagKey,
    hasData: true,
  }));
  answerApi({
    costExplorer: { getStatus, getS3MonthlyTrend, getBucketActualCost, listActiveCostAllocationTags },
  });
  // Starting from the initial state undoes the other access key that the first test sets.
  credentialsStore.setState({ ...credentialsStore.getInitialState(), accessKeyId: 'AKIA1' });
});

test('costs are asked for once, whatever the Region of the bucket before, and another profile never sees them', async () => {
  // Shared by all three renders: with a client for each, every mount would have to ask again.
  const queryClient = new QueryClient();
  const open = (bucketName: string) =>
    render(
      <QueryClientProvider client={queryClient}>
        <ToastProvider>
          <CostsSection bucketName={bucketName} />
        </ToastProvider>
      </QueryClientProvider>,
    );
  const first = await open('photos');
  await expect.element(page.getByText('Total (period)')).toBeVisible();
  await expect.element(page.getByText('Total (last 6 months, scope: Name=photos)')).toBeVisible();
  await expectAccessible();
  await first.unmount();

  regionStore.setState({ region: 'eu-west-3' });
  const second = await open('photos');
  await expect.element(page.getByText('Total (last 6 months, scope: Name=photos)')).toBeVisible();
  // The second mount came well within the stale times of 6 and 24 hours, so it is served from the
  // cache in spite of the new Region.
  expect(asked.map((request) => request.mock.calls.length)).toEqual([1, 1, 1, 1]);
  await expect.element(page.getByText('$1,234.50').first()).toBeVisible();
  await second.unmount();

  // Held open by hand, so that the loading text stays long enough to be seen.
  const next = Promise.withResolvers<CostExplorerStatus>();
  getStatus.mockReturnValue(next.promise);
  getS3MonthlyTrend.mockResolvedValue({ ...costs(77), scope: 'account-s3' });
  credentialsStore.setState({ accessKeyId: 'AKIA2' });
  await open('photos');
  await expect.element(page.getByText('Checking Cost Explorer access…')).toBeVisible();
  next.resolve(ok);
  await expect.element(page.getByText('$77.00').first()).toBeVisible();
  // Looked for only after the new amount is there; during loading its absence would prove nothing.
  await expect.element(page.getByText('$1,234.50')).not.toBeInTheDocument();
  expect(asked.map((request) => request.mock.calls.length)).toEqual([2, 2, 2, 2]);
});

test('what could not be read says why, and leaves the rest', async () => {
  const error = 'User ada may not perform this.';
  // A refusal arrives as a resolved answer with success false, not as a rejected promise.
  getBucketActualCost.mockResolvedValue({ success: false, error, code: 'ThrottlingException' });
  await render(
    <QueryClientProvider client={new QueryClient()}>
      <ToastProvider>
        <CostsSection bucketName="photos" />
      </ToastProvider>
    </QueryClientProvider>,
  );
  await expect.element(page.getByText(error)).toBeVisible();
  await expect.element(page.getByText('Total (period)')).toBeVisible();
  // Paid questions have no retries, so even a throttled one is asked once.
  expect(getBucketActualCost).toHaveBeenCalledTimes(1);
});

test.each([
  ['access-denied', 'Cost Explorer access denied'],
  ['service-not-enabled', 'Cost Explorer not enabled'],
  ['unsupported', 'Costs need AWS'],
] as const)('%s: %s', async (reason, title) => {
  // The check itself succeeds here; it is enabled being false that leads to the notice.
  getStatus.mockResolvedValue({ success: true, enabled: false, reason });
  await render(
    <QueryClientProvider client={new QueryClient()}>
      <ToastProvider>
        <CostsSection bucketName="photos" />
      </ToastProvider>
    </QueryClientProvider>,
  );
  await expect.element(page.getByText(title)).toBeVisible();
  expect(getS3MonthlyTrend).not.toHaveBeenCalled();
});
