/*
 * Tests the Markdown and CSV exports and the check of billed figures, without any AWS. Two small
 * builders make a finding and a report around it, and a test overrides only the fields it is
 * about. The totals come from the real summary of the findings, so the amounts expected in the
 * document are computed the way the program does it.
 */
import type { MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import type { BilledContext, MoneyLeaksReport } from '@corvane/bridge/money-leaks/report.ts';
import { expect, test } from 'vitest';
import { DEFAULT_DETECTION_OPTIONS } from '../rules/detectionOptions.ts';
import { summarizeFindings } from '../rules/totals.ts';
import { validateBilledContext } from './billedContext.ts';
import { buildMoneyLeaksCsv } from './csv.ts';
import { buildMoneyLeaksMarkdown } from './markdown.ts';

/**
 * Title and summary hold a pipe, line breaks and a would-be heading, and the cost basis holds
 * quotes, so that a lapse in escaping shows in either format.
 */
const finding = (more: Partial<MoneyLeakFinding>): MoneyLeakFinding => ({
  id: 'log-no-expiration:logs:a',
  category: 'log-no-expiration',
  bucket: 'logs',
  region: 'us-east-1',
  title: 'Logs | kept\r\nforever',
  summary: 'They grow.\n# Not a heading',
  severity: 'high',
  monthlyUsd: 1234.5,
  amountKind: 'savings',
  basis: 'estimate',
  lowerBound: true,
  dataQuality: 'sampled',
  costBasis: 'Measured, "roughly"',
  evidence: ['One line'],
  recommendation: 'Expire them.',
  fix: { kind: 'log-expiration', days: 90, prefix: 'a' },
  fixLabel: 'Expire "a" after 90 days',
  ...more,
});

const report = (...findings: MoneyLeakFinding[]): MoneyLeaksReport => ({
  scanId: '1',
  generatedAt: '2027-01-02T06:00:00.000Z',
  profileLabel: 'work',
  scope: 'account',
  options: DEFAULT_DETECTION_OPTIONS,
  cancelled: false,
  budget: { requestBudget: 2000, requestsUsed: 12, byService: {}, exhausted: false },
  buckets: [{ name: 'logs', region: 'us-east-1', status: 'scanned', notes: [], dataSources: [] }],
  accountChecks: [],
  findings,
  totals: summarizeFindings(findings),
  priceSource: 'List prices.',
});

/**
 * The four parts add up to the total: 70 + 20 + 9 + 1 = 100.
 */
const billed: BilledContext = {
  source: 'Cost Explorer',
  periodStart: '2026-12-01',
  periodEnd: '2027-01-01',
  unit: 'USD',
  s3TotalUsd: 100,
  storageUsd: 70,
  requestsUsd: 20,
  dataTransferUsd: 9,
  otherUsd: 1,
};

test('the document says what is estimated, billed and missing', () => {
  // Has a ceiling but no amount, so it is the one finding that needs more data; without a bucket
  // its row says account.
  const unknown = finding({ monthlyUsd: null, upperBoundUsd: 500, severity: 'info', bucket: undefined });
  const partial = { ...report(finding({}), unknown), cancelled: true };
  // The spread above copies the top level only, so this reaches into the budget of the report just
  // built, which no other test shares.
  partial.budget.exhausted = true;
  partial.buckets[0]!.notes = ['denied\nhere'];
  const text = buildMoneyLeaksMarkdown(partial, billed);
  // Each entry must equal a whole line, so a text split by a stray line break fails.
  for (const line of [
    '- AWS requests used: 12 of a 2,000 budget (budget reached — results are partial)',
    '- **Scan was cancelled; results are partial.**',
    '- Estimated monthly savings from fixes: **≥ $1,234.50** (estimate)',
    '- Findings: 2 (1 need more data for a dollar figure)',
    '- Billed S3 spend 2026-12-01 → 2027-01-01: **$100.00** (billed, Cost Explorer, account-wide) — storage $70.00, requests $20.00, data transfer $9.00, other $1.00',
    '| info | Log buckets without expiration | account | Insufficient data (ceiling $500.00/mo, estimate) | sampled | Expire "a" after 90 days |',
    '### Logs \\| kept forever',
    'They grow. # Not a heading',
    '- **Amount:** ≥ $1,234.50/mo savings (estimate)',
    '- logs (us-east-1): scanned — denied here',
    '_Price source: List prices._',
  ])
    expect(text.split('\n')).toContain(line);
  // One line break ends the document, with no blank line before it.
  expect(text).toMatch(/[^\n]\n$/);
});

test('what nobody knows the cost of is no saving of zero', () => {
  const text = buildMoneyLeaksMarkdown(report(finding({ monthlyUsd: null })));
  // The only possible saving has no known amount, so that sum is unknown. No finding is at risk,
  // so the other sum is a true zero.
  expect(text).toContain('savings from fixes: **unknown** (estimate)');
  expect(text).toContain('cost at risk (egress, invalidations): **$0.00**');
});

test('an empty report says so, and has no part on what is missing', () => {
  const text = buildMoneyLeaksMarkdown(report());
  expect(text).toContain('No money leaks were found in the scanned scope.\n\n| Severity |');
  expect(text).toContain('Billed amounts: not included');
  expect(text).not.toContain('Coverage');
  // The dot does not match line breaks, so the header has to be the only row.
  expect(buildMoneyLeaksCsv(report())).toMatch(/^"finding_id",.*"fix"\r\n$/);
});

test('the table keeps amounts as numbers and cells whole', () => {
  const tiny = finding({ monthlyUsd: 0.004, lowerBound: false });
  const unknown = finding({ monthlyUsd: null, upperBoundUsd: 500 });
  // Splits between rows only, since the break inside the title is followed by a letter and not a
  // quote. The split also takes the opening quote of each later row, which is why the last pattern
  // starts without one.
  const rows = buildMoneyLeaksCsv(report(tiny, unknown), billed).split('\r\n"');
  expect(rows[1]).toContain('"Logs | kept\r\nforever","0.0040","savings","estimate","no","","sampled"');
  expect(rows[1]).toContain('"Measured, ""roughly"""');
  expect(rows[2]).toContain('"","savings","estimate","yes","500.0000"');
  expect(rows[3]).toMatch(/^billed:s3-account".*"100\.0000","billed".* other 1\.00 USD\.","",""\r\n$/);
});

test.each<[string, object, boolean]>([
  ['a whole one with more', { more: 1 }, true],
  ['an impossible day', { periodStart: '2026-13-45' }, true],
  ['a negative amount', { otherUsd: -1 }, false],
  ['a small unit', { unit: 'usd' }, false],
  ['another source', { source: 'Me' }, false],
  ['a short date', { periodEnd: '2026-1-5' }, false],
  ['no number', { s3TotalUsd: Number.NaN }, false],
])('of what was billed it takes %s: %s', (_name, change, isTaken) => {
  const expected = { ...billed, ...change };
  // The extra property is accepted in the input but must be gone from the result.
  if ('more' in expected) delete expected.more;
  expect(validateBilledContext({ ...billed, ...change })).toEqual(isTaken ? expected : undefined);
});
