/*
 * Drives the dialog in a browser page against a stubbed API. Each test calls `open`, which answers
 * the two doctor calls and renders the dialog, and then finds buttons and rows by role, as a user
 * would. `review` is the mocked question that precedes a billed fix. The tests follow a fix
 * through its outcomes: applied, declined and out of date, and also cover a distribution with
 * nothing to check.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { SiteDiagnosis, SiteFix } from '@corvane/bridge/delivery/siteDoctor.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, review } from '../../../testing/index.ts';
import { SiteDoctorDialog } from './SiteDoctorDialog.tsx';

const fix: SiteFix = {
  id: 'set-root-object',
  title: 'Set the start page',
  summary: 'It is index.html.',
  changes: [{ resource: 'E1', path: 'DefaultRootObject', after: { name: 'index.html' } }],
  permissions: ['cloudfront:UpdateDistribution'],
  warnings: [],
  fingerprint: 'F1',
  steps: ['update-distribution'],
};
/**
 * The harmless finding stands first, so that the order on screen proves the sorting. Only the
 * second one names a fix, so "Review fix" matches a single button.
 */
const diagnosis: SiteDiagnosis = {
  distributionId: 'E1',
  domainName: 'e1.cloudfront.net',
  eTag: 'V1',
  s3OriginCount: 1,
  findings: [
    { id: '1', category: 'a', severity: 'ok', title: 'Fine', detail: '' },
    { id: '2', category: 'b', severity: 'error', title: 'No start page', detail: '', fixId: fix.id },
    { id: '3', category: 'c', severity: 'warning', title: 'Plain HTTP', detail: '' },
  ],
  fixes: [fix],
};

const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Needs the fix to be folded up, since its button is called "Review fix" only then. It also checks
 * that nothing can be applied before the box is ticked.
 */
const apply = async () => {
  await press('Review fix');
  await expect.element(page.getByRole('button', { name: 'Apply fix' })).toBeDisabled();
  await page.getByRole('checkbox', { name: 'I reviewed the changes for Set the start page' }).click();
  await press('Apply fix');
};

/**
 * `found` replaces parts of the diagnosis, and the answer is put together anew at each call. A
 * test can therefore change an array that it passed in and have the next diagnosis show it.
 */
async function open(found: Partial<SiteDiagnosis> = {}, applyFix?: Api['cloudFrontDoctorApplyFix']) {
  const diagnose = vi.fn<Api['cloudFrontDoctorDiagnose']>(async () => ({
    success: true,
    ...diagnosis,
    ...found,
  }));
  const onApply = vi.fn<Api['cloudFrontDoctorApplyFix']>(
    applyFix ?? (async () => ({ success: true, fixId: fix.id, eTag: 'V2' })),
  );
  answerApi({ cloudFrontDoctorDiagnose: diagnose, cloudFrontDoctorApplyFix: onApply });
  await render(inWindow(<SiteDoctorDialog distributionId="E1" onClose={vi.fn()} />));
  return { diagnose, onApply };
}

beforeEach(() => {
  // The reset drops calls and answers left by the test before, then consent becomes the default.
  review.mockReset().mockResolvedValue(true);
  credentialsStore.setState({ accessKeyId: 'AKIA1', endpointUrl: undefined });
});

test('the worst comes first, and a fix is applied as it was looked over', async () => {
  const { diagnose, onApply } = await open();
  const rows = page.getByRole('list', { name: 'Site doctor findings' }).getByRole('listitem');
  await expect.element(page.getByText('2 items need attention.')).toBeVisible();
  expect(rows.elements().map((row) => row.textContent)).toEqual([
    'ProblemNo start pageReview fix',
    'WarningPlain HTTP',
    'OKFine',
  ]);
  await expectAccessible();
  await press('Review fix');
  // Row 0 is the header. The change has no `before`, which shows as a dash.
  await expect
    .element(page.getByRole('row').nth(1))
    .toHaveTextContent('E1DefaultRootObject—{ "name": "index.html" }');
  // Folds the fix up again, because `apply` starts by pressing "Review fix".
  await press('Hide fix');
  await apply();
  await expect.element(page.getByText('Fix applied')).toBeVisible();
  // The ETag comes from the diagnosis and the fingerprint from the fix, so what is sent is tied to
  // what was shown.
  expect(onApply.mock.calls).toEqual([
    [{ distributionId: 'E1', fixId: fix.id, eTag: 'V1', fingerprint: 'F1', confirm: true }],
  ]);
  expect(review).not.toHaveBeenCalled();
  // The second diagnosis follows by itself once the fix is through, some time after the toast,
  // hence the polling.
  await expect.poll(() => diagnose.mock.calls.length).toBe(2);
});

test('a fix that AWS bills asks first, and one that was declined stays', async () => {
  review.mockResolvedValue(false);
  const billable = { ...fix, billable: 'cloudfront-function-change' as const };
  const { onApply } = await open({ fixes: [billable] });
  await apply();
  await expect.poll(() => review.mock.lastCall?.[0]).toMatchObject({ operation: billable.billable });
  // The button is enabled only while the box is ticked, so this also shows that the panel stayed
  // open with its tick.
  await expect.element(page.getByRole('button', { name: 'Apply fix' })).toBeEnabled();
  expect(onApply).not.toHaveBeenCalled();
});

test('what has changed since the preview is looked at anew', async () => {
  // `open` answers with this very array, so swapping its entry below gives the next diagnosis the
  // fingerprint F2.
  const fixes = [fix];
  await open({ fixes }, async () => {
    fixes[0] = { ...fix, fingerprint: 'F2' };
    return { success: false, code: 'STALE_PREVIEW', error: 'Run the doctor again.' };
  });
  await apply();
  await expect.element(page.getByText('Configuration changed')).toBeVisible();
  await press('Review fix');
  // The fix with the new fingerprint opens in a new panel, which must not inherit the tick given
  // to the old one.
  await expect.element(page.getByRole('checkbox')).not.toBeChecked();
});

test('without buckets there is nothing to check', async () => {
  await open({ s3OriginCount: 0, findings: [], fixes: [] });
  await expect.element(page.getByText('No S3 origins')).toBeVisible();
  // An empty list of findings must not pass for a good result when nothing was checked.
  expect(page.getByText('No problems found.').query()).toBeNull();
});
