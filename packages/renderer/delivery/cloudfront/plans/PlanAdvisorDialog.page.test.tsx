/*
 * Renders the plan advisor in a browser against a faked API and follows one user through it: the
 * explanation, a failed analysis, then a successful one. The figures are chosen so that the table
 * shows a plan that is exceeded, one that fits with caveats and one that is recommended.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { ComparedPlan, PlanAnalysis } from '@corvane/bridge/delivery/plans.ts';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../../testing/index.ts';
import { PlanAdvisorDialog } from './PlanAdvisorDialog.tsx';

/**
 * 2,500,000 requests against 1,000,000 are a utilization of 2.5, and 0.4 GB against 100 are 0.004;
 * the rows show them as 250% and 0.4%.
 */
const free: ComparedPlan = {
  id: 'free',
  name: 'Free',
  monthlyUsd: 0,
  requestAllowance: 1_000_000,
  transferAllowanceGb: 100,
  requestUtilization: 2.5,
  transferUtilization: 0.004,
  fitsUsage: false,
  caveats: [],
};
const pro = { ...free, id: 'pro', name: 'Pro', monthlyUsd: 15, requestUtilization: 0.25, fitsUsage: true };
/**
 * The two totals, 0 with the free allowance and 2.534 without, become the range '$0.00 – $2.53'.
 * The window runs from December 3 to January 2, which is 30 days.
 */
const analysis: PlanAnalysis = {
  distributionId: 'E1',
  window: { start: '2026-12-03T00:00:00.000Z', end: '2027-01-02T00:00:00.000Z' },
  daily: [],
  advice: {
    usage: {
      requests: 2_500_000,
      bytesDownloaded: 0,
      windowDays: 30,
      daysWithData: 4,
      monthlyRequests: 2_500_000,
      monthlyTransferGb: 0.4,
    },
    payAsYouGo: { transferUsd: 0.034, requestsUsd: 2.5, totalUsd: 2.534, totalWithAlwaysFreeUsd: 0 },
    plans: [free, { ...pro, caveats: ['No VPC origins.'] }, { ...pro, id: 'business', name: 'Business' }],
    recommendedPlanId: 'business',
    summary: 'Business it is.',
    assumptions: ['A month has 30 days.'],
    sources: { plans: 'https://a.example', payAsYouGo: 'https://b.example', fetchedAt: '2027-01-02' },
  },
};

test('nothing is read before it is asked for; a failure is told, and the next try shows the plans', async () => {
  // The first call fails and later ones succeed, so the order of the two presses below matters.
  const cloudFrontPlanAdvisor = vi
    .fn<Api['cloudFrontPlanAdvisor']>()
    .mockResolvedValueOnce({ success: false, error: 'No right.', code: 'AccessDenied' })
    .mockResolvedValue({ success: true, ...analysis });
  answerApi({ cloudFrontPlanAdvisor });
  await render(inWindow(<PlanAdvisorDialog distributionId="E1" onClose={vi.fn()} />));
  const press = (name: string) => page.getByRole('button', { name }).click();
  await expect.element(page.getByText('Nothing is changed.')).toBeVisible();
  // Checked before the first press, since the metrics are billed and opening the dialog must not
  // fetch them.
  expect(cloudFrontPlanAdvisor).not.toHaveBeenCalled();
  await press('Analyze last 30 days');
  // Title and message run together because text content puts no space between elements; the same
  // holds for the cells below.
  await expect.element(page.getByRole('alert')).toHaveTextContent('Usage could not be analyzedNo right.');

  await press('Analyze again');
  const row = (name: string) => page.getByRole('row', { name });
  await expect.element(row('Free')).toHaveTextContent('250% of 1,000,0000.4% of 100 GBExceeds');
  await expect.element(row('Pro')).toHaveTextContent('Fits, with caveatsNo VPC origins.');
  // The mark follows `recommendedPlanId`, which is 'business' here, and not the first plan that
  // fits.
  await expect.element(row('Business')).toHaveAttribute('aria-current', 'true');
  const dialog = page.getByRole('dialog');
  await expect.element(dialog).toHaveTextContent('$0.00 – $2.53');
  await expect.element(dialog).toHaveTextContent('Window: 12/3/26 – 1/2/27 (UTC days, 4 with traffic).');
  await expectAccessible();
});
