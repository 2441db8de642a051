/*
 * Runs the review panel in a browser with mocked api calls, from the cost preview to the saved
 * change. The tests share the mocks, so each starts with fresh ones that answer with success, and
 * overrides only the answers it is about. `show` mounts the panel for a pair of rule lists. The
 * cases cover a save that is repeated after an error, the removal of the last rule, a failed
 * preview, and the order and text of the cost cards.
 */
import type { LifecycleCostPlan, LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../../testing/index.ts';
import { LifecycleReviewPanel } from './LifecycleReviewPanel.tsx';
import type { LifecycleChangeSet } from './lifecycleChangeSet.ts';

/**
 * The empty `transitions` and the `id` behind it are deliberate input for the diff, which drops
 * empty lists and puts `id` first. Neither may show up as a change.
 */
const logs: LifecycleRule = {
  transitions: [],
  id: 'logs',
  filter: { prefix: 'logs/' },
  status: 'Enabled',
  expiration: { days: 30 },
};
const films: LifecycleRule = { id: 'films', status: 'Disabled', filter: { prefix: '' } };
const noIndex: LifecycleCostPlan = {
  source: 'unavailable',
  complete: false,
  actions: [],
  warnings: ['Planning estimate only.', 'Build the Local Index.'],
  priceCapturedAt: '2026-07-01',
};

const confirm = page.getByRole('button', { name: 'Confirm exact change set' });
const acknowledge = page.getByRole('checkbox', { name: 'Acknowledge lifecycle cost estimate' });
const impact = page.getByRole('region', { name: 'Lifecycle cost impact' });

const previewLifecycleCost = vi.fn<typeof api.previewLifecycleCost>();
const putBucketLifecycleConfiguration = vi.fn<typeof api.putBucketLifecycleConfiguration>();
const deleteBucketLifecycle = vi.fn<typeof api.deleteBucketLifecycle>();
const onSaving = vi.fn();
const onSaved = vi.fn();
const onCancel = vi.fn();

// `mockReset` also clears recorded calls and unused one-time answers, so that counts such as
// `toHaveBeenCalledOnce` cover the current test alone.
beforeEach(() => {
  previewLifecycleCost.mockReset().mockResolvedValue({ success: true, plan: noIndex });
  putBucketLifecycleConfiguration.mockReset().mockResolvedValue({ success: true });
  deleteBucketLifecycle.mockReset().mockResolvedValue({ success: true });
  onSaving.mockReset();
  onSaved.mockReset();
  onCancel.mockReset();
  answerApi({ previewLifecycleCost, putBucketLifecycleConfiguration, deleteBucketLifecycle });
});

const show = (before: LifecycleRule[], after: LifecycleRule[], label = 'Update lifecycle rule logs') => {
  const changeSet: LifecycleChangeSet = { before, after, label };
  return render(
    inWindow(<LifecycleReviewPanel bucketName="photos" {...{ changeSet, onSaving, onSaved, onCancel }} />),
  );
};

test('shows what changes in a rule, and saves exactly that once it is acknowledged', async () => {
  // `films` is the same object in both lists, which is how the diff knows it as unchanged. The new
  // `logs` differs in its days and lacks the empty `transitions`.
  const after = [films, { id: 'logs', status: 'Enabled', filter: logs.filter, expiration: { days: 90 } }];
  await show([films, logs], after as LifecycleRule[]);
  await expect.element(page.getByRole('dialog', { name: 'Lifecycle dry-run diff' })).toHaveFocus();
  await expect.element(page.getByText('Build the Local Index.')).toBeVisible();
  await expect.element(impact.getByRole('alert')).toHaveTextContent('Object-level impact is unavailable.');
  // `element()` throws when several elements match, so this also proves that a single line is
  // removed. The five spaces are one after the mark and four of JSON indentation.
  expect(page.getByRole('deletion').element().textContent).toBe('−     "days": 30');
  expect(page.getByRole('insertion').element().textContent).toBe('+     "days": 90');
  await expectAccessible();

  await expect.element(confirm).toBeDisabled();
  await acknowledge.click();
  const error = 'S3 is busy.';
  // Fails the first save only; the second falls back to the success set in `beforeEach`.
  putBucketLifecycleConfiguration.mockResolvedValueOnce({ success: false, error });
  await confirm.click();
  await expect.element(page.getByText(error).first()).toBeVisible();
  expect(onSaved).not.toHaveBeenCalled();
  // No new tick is needed: the acknowledgement outlasts a failed save.
  await confirm.click();
  await expect.element(page.getByText('Lifecycle rules updated')).toBeVisible();
  expect(onSaved).toHaveBeenCalledOnce();
  // `seen` carries the rules the change was based on, next to those that replace them.
  expect(putBucketLifecycleConfiguration).toHaveBeenLastCalledWith({
    bucketName: 'photos',
    seen: [films, logs],
    rules: after,
  });
});

test('deletes the whole configuration with its last rule', async () => {
  await show([logs], [], 'Remove lifecycle rule logs');
  await acknowledge.click();
  await confirm.click();
  await expect.element(page.getByText('Lifecycle rules updated')).toBeVisible();
  // An empty list goes to the delete call, which gets the rules seen but no new ones.
  expect(deleteBucketLifecycle).toHaveBeenCalledExactlyOnceWith({ bucketName: 'photos', seen: [logs] });
});

test('cannot be confirmed before the costs are known', async () => {
  // Only the first preview fails, so the retry below receives the default plan.
  previewLifecycleCost.mockResolvedValueOnce({ success: false, error: 'The index cannot be read.' });
  await show([films], [films, logs]);
  await expect.element(impact.getByRole('alert')).toHaveTextContent('The index cannot be read.');
  await acknowledge.click();
  // The tick alone is not enough. It is kept, though, so the button becomes enabled as soon as the
  // retry succeeds.
  await expect.element(confirm).toBeDisabled();
  await impact.getByRole('button', { name: 'Try again' }).click();
  await expect.element(confirm).toBeEnabled();
});

test('tells what each action costs, those of changed rules first', async () => {
  // Storage goes from 2 to 2.5, hence savings of −0.5, and the null break-even reads as never. The
  // 1,536 bytes are 1.5 × 1,024 and show as 1.50 KB.
  const transition = {
    action: 'noncurrent-transition',
    afterDays: 30,
    targetStorageClass: 'GLACIER',
    objectCount: 1234,
    sourceBytes: 1536,
    monthlyStorageBeforeUsd: 2,
    monthlyStorageAfterUsd: 2.5,
    monthlySavingsUsd: -0.5,
    transitionRequestCostUsd: 0.005,
    breakEvenMonths: null,
    minimumStorageDurationDays: 90,
    maximumEarlyDeletionExposureUsd: 7.5,
    warnings: ['Many are small.'],
  } as const;
  // Has no figures at all, so its card is down to the name and the delay.
  const abort = { action: 'abort-multipart', afterDays: 7, warnings: [] } as const;
  previewLifecycleCost.mockResolvedValue({
    success: true,
    plan: {
      ...noIndex,
      source: 'inventory',
      inventoryAsOf: '2026-07-31T10:00:00.000Z',
      actions: [
        { ruleId: 'films', ...abort },
        { ruleId: 'Rule 2', ...transition, warnings: [...transition.warnings] },
      ].map((action) => ({ ...action, warnings: [...action.warnings] })),
    },
  });
  // The added rule has no ID and stands second, so the panel calls it `Rule 2`, just as the plan
  // does. That lifts its action above the one of `films`, which the plan lists first.
  await show([films], [films, { status: 'Enabled' }]);
  await expect.element(impact).toHaveTextContent(/Inventory .*2026/);
  await expectAccessible();
  const cards = impact.getByRole('listitem').elements();
  // The selector matches a paragraph as well as the spans in it, so the storage line appears once
  // as a whole and then in its three parts.
  expect(
    cards.map((card) => [...card.querySelectorAll('strong, span, p')].map(({ textContent }) => textContent)),
  ).toEqual([
    [
      'Rule 2 · noncurrent transition → GLACIER',
      'after 30d',
      '1,234 eligible object(s) · 1.50 KB',
      'Now $2.00/moAfter $2.50/moSavings −$0.50/mo',
      'Now $2.00/mo',
      'After $2.50/mo',
      'Savings −$0.50/mo',
      'One-time transition requests: $0.0050 · break-even: never at current estimate',
      'Maximum minimum-duration exposure: $7.50 across 90 days.',
      'Many are small.',
    ],
    ['films · abort multipart', 'after 7d'],
  ]);
});
