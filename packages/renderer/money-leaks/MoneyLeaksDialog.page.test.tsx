/*
 * Drives the money leaks dialog through its host, from a request to scan up to an added lifecycle
 * rule. The api is stubbed before each test, and the stubs read shared variables at the time they
 * are called, so a test can change the report, hold a scan open or alter the rules midway. Scan
 * and fix requests are recorded in arrays for the checks at the end.
 */
import type { MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import type { MoneyLeaksReport } from '@corvane/bridge/money-leaks/report.ts';
import type { MoneyLeaksProgress, MoneyLeaksScanRequest } from '@corvane/bridge/money-leaks/requests.ts';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../connections/index.ts';
import { openMoneyLeaks } from '../cost/index.ts';
import { answerApi, expectAccessible, inWindow, readOnlyProfile, review } from '../testing/index.ts';
import { MoneyLeaksHost } from './index.ts';

/**
 * Has a monthly figure that is only a lower bound, which is why the totals are expected with a '≥'
 * sign.
 */
const finding: MoneyLeakFinding = {
  id: 'incomplete-multipart:inbox',
  category: 'incomplete-multipart',
  bucket: 'inbox',
  region: 'us-east-1',
  title: 'Abandoned multipart uploads in inbox',
  summary: '1.7 TiB of invisible upload parts.',
  severity: 'medium',
  monthlyUsd: 40,
  amountKind: 'savings',
  basis: 'estimate',
  lowerBound: true,
  dataQuality: 'sampled',
  costBasis: 'Measured part bytes × list price.',
  evidence: ['3 upload(s) older than 7 days'],
  recommendation: 'Add a lifecycle rule.',
  fix: { kind: 'abort-mpu', days: 7 },
  fixLabel: 'Abort incomplete uploads after 7 days',
};
/**
 * Shares everything else with the first finding but has null for its figure, so it must show as
 * lacking data and not as costing nothing.
 */
const unknown: MoneyLeakFinding = {
  ...finding,
  id: 'log-no-expiration:logs:',
  bucket: 'logs',
  title: 'Logs kept forever',
  monthlyUsd: null,
  fix: { kind: 'log-expiration', days: 90, prefix: '' },
  fixLabel: 'Expire "(entire bucket)" after 90 days',
};
const noTotals = { byCategory: {} } as MoneyLeaksReport['totals'];
/**
 * The totals are written by hand and must fit the findings: 40 from the first, and one counted as
 * insufficient for the second.
 */
const report: MoneyLeaksReport = {
  scanId: '1',
  generatedAt: '2027-01-02T06:00:00.000Z',
  profileLabel: 'work',
  scope: 'account',
  options: {} as MoneyLeaksReport['options'],
  cancelled: false,
  budget: { requestBudget: 2000, requestsUsed: 56, byService: {}, exhausted: false },
  buckets: [{ name: 'inbox', region: 'us-east-1', status: 'scanned', notes: [], dataSources: [] }],
  accountChecks: [{ name: 'CloudFront', status: 'ok', detail: '1 distribution(s).' }],
  findings: [finding, unknown],
  totals: {
    ...noTotals,
    savingsUsd: 40,
    costAtRiskUsd: 0,
    lowerBound: true,
    findingCount: 2,
    insufficientCount: 1,
  },
  priceSource: '',
};

let scans: MoneyLeaksScanRequest[];
/**
 * Read when a scan answers, not when it starts, so it can still be replaced while the scan is
 * held.
 */
let found: MoneyLeaksReport;
/** Holds the scans until it is settled. */
let held: PromiseWithResolvers<void> | undefined;
/**
 * Set once the rendered host subscribes; calling it plays a progress message to the dialog.
 */
let tell: (progress: MoneyLeaksProgress) => void;
let applied: object[];
/**
 * Stands for the number of rules on the bucket and serves as the fingerprint too, so raising it
 * looks like a change made elsewhere.
 */
let rules: number;

// Sets everything anew, since the variables are shared by all tests, and renders the host only
// after the answers are in place.
beforeEach(async () => {
  scans = [];
  applied = [];
  found = report;
  held = undefined;
  rules = 2;
  // Reviews are accepted, so a scan that asks for one goes ahead.
  review.mockResolvedValue(true);
  credentialsStore.setState({ endpointUrl: undefined });
  answerApi({
    onMoneyLeaksProgress(callback) {
      tell = callback;
      return () => {};
    },
    async moneyLeaksScan(request) {
      // Recorded before the wait, so a test can see the request while its scan is still running.
      scans.push(request);
      await held?.promise;
      return { success: true, report: found };
    },
    // Lets the held scan finish, as a stopped scan still answers with the report it has.
    async moneyLeaksHaltScan() {
      held?.resolve();
      return { success: true, running: true };
    },
    // Echoes the fix and its target, and puts the days into the diff text, so a test can tell that
    // a new preview has arrived.
    moneyLeaksPreviewFix: async ({ fix, ...target }) => ({
      success: true,
      preview: {
        ...target,
        fix,
        noop: false,
        ruleId: 'new',
        idCollision: false,
        existingRuleCount: rules,
        resultingRuleCount: rules + 1,
        beforeJson: '',
        afterJson: '',
        addedRuleJson: '',
        diff: [{ type: 'add', text: `after ${'days' in fix && fix.days} days` }],
        fingerprint: String(rules),
        warnings: [],
      },
    }),
    async moneyLeaksApplyFix(request) {
      // Recorded before the fingerprint is compared, so refused attempts appear in the list as
      // well.
      applied.push(request);
      // Refuses a rule previewed against another state: a preview made at 2 rules carries '2' and
      // fails once rules is 3.
      if (request.expectedFingerprint !== String(rules))
        return { success: false, code: 'LifecycleChanged', error: 'Changed' };
      return { success: true, bucketName: 'inbox', ruleId: 'new', noop: false, verified: true, warnings: [] };
    },
  });
  await render(inWindow(<MoneyLeaksHost />));
});

const dialog = page.getByRole('dialog', { name: 'Money leaks' });
const button = (name: string | RegExp) => page.getByRole('button', { name });
const totals = dialog.getByRole('region', { name: 'Totals' });

test('scans at once when asked to, and says what is known, estimated and missing', async () => {
  // Keeps the scan open so that progress and the stop button can be seen at all.
  held = Promise.withResolvers();
  openMoneyLeaks(undefined, { startWithReview: true });
  await expect
    .poll(() => scans)
    .toEqual([{ confirm: true, requestBudget: 2000, maxBuckets: 200, buckets: undefined }]);
  // The review has to name the same request budget that the scan is then sent with.
  expect(review.mock.lastCall?.[0]).toMatchObject({
    operation: 's3-cost-scan',
    usage: { requestCount: 2000, cloudWatchMetrics: 3400 },
  });
  const progress = { scanId: '1', requestsUsed: 12, requestBudget: 2000, bucketsDone: 1, bucketsTotal: 4 };
  tell({ ...progress, phase: 'buckets', currentBucket: 'inbox' });
  await expect.element(dialog.getByText('12 of 2,000 requests used')).toBeVisible();
  // Swapped in before the stop, because the click releases the scan and the answer takes whatever
  // report stands then.
  found = { ...report, cancelled: true };
  await button('Stop scan').click();

  await expect.element(totals).toHaveTextContent(/≥ \$40\.00 a month/);
  await expect.element(totals).toHaveTextContent(/1 finding without a figure/);
  await expect.element(dialog.getByText('The scan was stopped: there may be more to find.')).toBeVisible();
  const logs = dialog.getByRole('region', { name: 'logs' });
  await expect.element(logs.getByText('not enough data')).toBeVisible();
  await expectAccessible();

  // What was found stays while the same is asked for again.
  await userEvent.keyboard('{Escape}');
  // The same scope with a report at hand starts no second scan, even though a start is asked for;
  // hence the count stays at one.
  openMoneyLeaks(undefined, { startWithReview: true });
  await expect.element(totals).toBeVisible();
  expect(scans).toHaveLength(1);
  // Another bucket drops the old report. Without startWithReview nothing runs until the button is
  // clicked.
  openMoneyLeaks('photos');
  await expect.element(dialog.getByText('Not scanned yet')).toBeVisible();
  await page.getByRole('button', { name: 'Scan', exact: true }).click();
  // A scan of one bucket names it and lowers the bucket limit to 1.
  await expect.poll(() => scans[1]).toMatchObject({ buckets: ['photos'], maxBuckets: 1 });
});

// An empty list of findings must be worded with care when a check was skipped, and the skipped
// check has to be named.
test('what could not be read is no all-clear', async () => {
  const detail = 'Not owned by the active account.';
  found = {
    ...report,
    scope: 'buckets',
    findings: [],
    buckets: [],
    accountChecks: [{ name: 'Bucket photos', status: 'skipped', detail }],
  };
  openMoneyLeaks('photos', { startWithReview: true });
  await expect.element(dialog.getByText('Nothing found in what could be read')).toBeVisible();
  await expect.element(dialog.getByText(/Left out, .*: Bucket photos\.$/)).toBeVisible();
});

// The bill is read on request. One month is stubbed with 100 in total, of which 90 falls to a
// storage usage type, and both sums must appear apart.
test('shows beside the estimates what AWS has billed, once asked to', async () => {
  const exported: unknown[] = [];
  const period = { start: '2026-06-01', end: '2026-07-01' };
  const byUsageType = [{ usageType: 'TimedStorage-ByteHrs', amount: 90, unit: 'USD' }];
  // Adds to the answers given before each test; the scan still uses those.
  answerApi({
    costExplorer: {
      getS3MonthlyTrend: async () => ({
        success: true,
        scope: 'account-s3',
        months: [{ period, total: 100, unit: 'USD', byUsageType }],
        grandTotal: 100,
        unit: 'USD',
      }),
    } as typeof api.costExplorer,
    async moneyLeaksExportReport(request) {
      exported.push(request);
      return { success: true, filePath: '/home/ana/report.csv', bytes: 1 };
    },
  });
  openMoneyLeaks(undefined, { startWithReview: true });
  await button('Compare with the last bill').click();
  await expect
    .element(totals)
    .toHaveTextContent(/AWS billed \$100\.00 for S3 in June 2026.* \$90\.00 for storage/);
  await button('Export').click();
  await page.getByRole('menuitem', { name: 'Table (CSV)' }).click();
  await expect.element(page.getByText('/home/ana/report.csv')).toBeVisible();
  // The export carries the scan's id and the billed total, so the file can hold the comparison
  // that is on screen.
  expect(exported).toMatchObject([{ format: 'csv', scanId: '1', billed: { s3TotalUsd: 100 } }]);
});

// Follows one consent through two changes: the user alters the days, then the rules change between
// preview and apply. Each time the tick must be taken back, since it was given for a different
// rule or a different state.
test('adds only the rule that was read, and asks again when the others have changed', async () => {
  openMoneyLeaks(undefined, { startWithReview: true });
  await button(/^Abort incomplete uploads/).click();
  const fix = page.getByRole('dialog', { name: 'Add a lifecycle rule to inbox' });
  const tick = fix.getByRole('checkbox', { name: 'Acknowledge the new rule' });
  await tick.click();
  await expect.element(button('Add rule')).toBeEnabled();
  // New days mean a new preview, so the earlier acknowledgement no longer counts.
  await fix.getByRole('spinbutton', { name: 'Days' }).fill('14');
  await expect.element(fix.getByText('after 14 days')).toBeVisible();
  await expect.element(tick).not.toBeChecked();
  await expectAccessible();

  await tick.click();
  // Changes the rules behind the open preview, which still holds the fingerprint '2'.
  rules = 3;
  await button('Add rule').click();
  await expect.element(fix.getByText(/Somebody else has changed the rules/)).toBeVisible();
  // The dialog has read the rules again by itself and now shows the count of 3.
  await expect.element(fix.getByText(/keeps its 3 rules/)).toBeVisible();
  await expect.element(button('Add rule')).toBeDisabled();
  await tick.click();
  await button('Add rule').click();
  await expect.element(dialog.getByText(/^Rule added\. S3 applies it/)).toBeVisible();
  // Two requests went out: the first with '2' was refused, the second with '3' went through. Both
  // carry the 14 days.
  expect(applied).toMatchObject([
    { expectedFingerprint: '2', fix: { kind: 'abort-mpu', days: 14 }, confirm: true },
    { expectedFingerprint: '3', fix: { kind: 'abort-mpu', days: 14 }, confirm: true },
  ]);
});

test('a rule that deletes everything needs the name of the bucket', async () => {
  openMoneyLeaks(undefined, { startWithReview: true });
  await button(/^Expire "\(entire bucket\)"/).click();
  const fix = page.getByRole('dialog', { name: 'Add a lifecycle rule to logs' });
  await fix.getByRole('checkbox').click();
  // The tick alone is not enough here; the bucket's name must be typed as well and is sent along
  // as confirmWholeBucket.
  await expect.element(button('Add rule')).toBeDisabled();
  await fix.getByRole('textbox', { name: /^This deletes everything/ }).fill('logs');
  await button('Add rule').click();
  await expect.poll(() => applied).toMatchObject([{ confirmWholeBucket: 'logs' }]);
});

// Scanning still works and the fix can be opened, but its checkbox stays disabled.
test('on a read-only profile it finds, and changes nothing', async () => {
  answerApi(readOnlyProfile);
  openMoneyLeaks(undefined, { startWithReview: true });
  await button(/^Abort incomplete uploads/).click();
  await expect.element(page.getByText('Read-only profile: adding rules is disabled.')).toBeVisible();
  await expect.element(page.getByRole('checkbox', { name: 'Acknowledge the new rule' })).toBeDisabled();
});

test('asks nothing of a server of the user’s own', async () => {
  // A custom endpoint is enough to replace the report with a notice, and not even a requested scan
  // may be sent.
  credentialsStore.setState({ endpointUrl: 'https://minio.example.com' });
  openMoneyLeaks(undefined, { startWithReview: true });
  await expect.element(dialog.getByText('The money leaks report needs AWS')).toBeVisible();
  expect(scans).toEqual([]);
});
