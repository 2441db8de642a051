/*
 * Checks the texts and sums that the money leak views show: amounts, groups of findings, lifecycle
 * fixes and the billed month. The functions under test are pure, so the cases need no setup and
 * pass the current time in where it matters. Tables of cases cover the fixes, with the expected
 * sentence or number of days in the row.
 */
import type { LifecycleFix } from '@corvane/bridge/bucket-settings/lifecycleFixes.ts';
import type { CostPoint } from '@corvane/bridge/cost/costExplorer.ts';
import { formatLeakUsd } from '@corvane/bridge/money-leaks/amounts.ts';
import type { MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import { expect, test } from 'vitest';
import { buildBilledContext, classifyS3UsageType } from './billedContext.ts';
import { formatFindingMonthly, groupFindingsByBucket } from './findingTexts.ts';
import {
  describeLifecycleFix,
  lifecycleFixDays,
  lifecycleFixDeletesData,
  withLifecycleFixDays,
} from './lifecycleFixTexts.ts';

// An unknown amount is a dash while a real 0 is "$0.00", and 0.004 is not rounded down to nothing.
test('writes amounts, and never a zero for what is not known', () => {
  const amounts = [null, Number.NaN, 0.004, 0, 1234.5];
  expect(amounts.map((amount) => formatLeakUsd(amount))).toEqual(['—', '—', '<$0.01', '$0.00', '$1,234.50']);
  expect([null, 0.004, 12].map((amount) => formatLeakUsd(amount, true))).toEqual([
    '—',
    '≥ <$0.01',
    '≥ $12.00',
  ]);
  // Without a monthly amount lowerBound plays no part: the upper bound is shown if there is one,
  // else the words for missing data.
  const unknown = { monthlyUsd: null, lowerBound: true };
  expect(formatFindingMonthly({ ...unknown, upperBoundUsd: 3 })).toBe('up to $3.00/mo');
  expect(formatFindingMonthly(unknown)).toBe('not enough data');
  expect(formatFindingMonthly({ monthlyUsd: 12, lowerBound: true })).toBe('≥ $12.00/mo');
});

test('groups findings by what their buckets cost', () => {
  // The cast lets a finding carry just the fields that grouping reads.
  const finding = (bucket: string | undefined, monthlyUsd: number | null, sharedUsd?: number) =>
    ({ bucket, monthlyUsd, sharedUsd }) as MoneyLeakFinding;
  // The input is out of order on purpose, with "c" split in two, so both grouping and sorting have
  // work to do.
  const groups = groupFindingsByBucket([
    finding('b', 5),
    finding('c', 50, 20),
    finding(undefined, null),
    finding('a', 5),
    finding('c', 2),
  ]);
  // For "c" the shared 20 is not counted: 50 - 20 + 2 = 32. "a" and "b" tie at 5 and go by name.
  // The finding without a bucket gets the account-wide name, and its unknown amount adds 0.
  expect(groups.map(({ bucket, findings, monthlyUsd }) => [bucket, findings.length, monthlyUsd])).toEqual([
    ['c', 2, 32],
    ['a', 1, 5],
    ['b', 1, 5],
    ['Account-wide', 1, 0],
  ]);
});

const transition = { kind: 'transition', days: 90, storageClass: 'STANDARD_IA' } as const;
/**
 * The empty prefix stands for the whole bucket and is written out as such.
 */
const logs = { kind: 'log-expiration', days: 30, prefix: '' } as const;

// A row holds the fix, its sentence and whether it deletes data. Aborting uploads counts as
// deleting, since the parts sent so far are lost.
test.each<[LifecycleFix, string, boolean]>([
  [{ kind: 'abort-mpu', days: 7 }, 'Abort incomplete multipart uploads 7 day(s) after they start', true],
  [
    { kind: 'noncurrent-expiration', noncurrentDays: 30, newerNoncurrentVersions: 2 },
    'Permanently delete versions 30 day(s) after they become noncurrent, always keeping the 2 newest',
    true,
  ],
  [{ kind: 'expired-delete-markers' }, 'Remove delete markers that have no versions left behind them', false],
  [transition, 'Transition current objects to Standard-IA 90 day(s) after creation', false],
  [logs, 'Expire objects under "(entire bucket)" 30 day(s) after creation', true],
  [
    { ...logs, prefix: 'a/', noncurrentDays: 7 },
    'Expire objects under "a/" 30 day(s) after creation and delete their noncurrent versions after 7 day(s)',
    true,
  ],
])('describes %j', (fix, sentence, deletes) => {
  expect([describeLifecycleFix(fix), lifecycleFixDeletesData(fix)]).toEqual([sentence, deletes]);
});

// A row holds the fix, the days asked for and the days it gets. Standard-IA lifts 10 to its least
// of 30, while Intelligent-Tiering may start at 0. Aborting uploads stops at 3650, 2.5 rounds up
// to 3, NaN gives the least, and removing delete markers has no days at all.
test.each<[LifecycleFix, unknown, number | undefined]>([
  [transition, 10, 30],
  [{ ...transition, storageClass: 'INTELLIGENT_TIERING' }, 0, 0],
  [{ kind: 'abort-mpu', days: 7 }, 5000, 3650],
  [{ kind: 'noncurrent-expiration', noncurrentDays: 7 }, 2.5, 3],
  [logs, Number.NaN, 1],
  [{ kind: 'expired-delete-markers' }, 5, undefined],
])('%j after %s days waits for %s', (fix, days, expected) => {
  expect(lifecycleFixDays(withLifecycleFixDays(fix, days))).toBe(expected);
});

test('tells what an entry of the bill is for', () => {
  const types = [
    'USE1-DataTransfer-Out-Bytes',
    'Requests-Tier1',
    'USW2-Requests-Tier2',
    'TimedStorage-ByteHrs',
    'EarlyDelete-SIA',
    'Total',
  ];
  expect(types.map(classifyS3UsageType)).toEqual([
    'dataTransfer',
    'requests',
    'requests',
    'storage',
    'storage',
    'other',
  ]);
});

test('takes the last month that is over', () => {
  const month = (start: string, more: Partial<CostPoint> = {}): CostPoint => ({
    period: { start, end: '2026-08-01' },
    total: 12,
    unit: '',
    byUsageType: [
      { usageType: 'TimedStorage-ByteHrs', amount: 9, unit: 'USD' },
      { usageType: 'Requests-Tier1', amount: Number.NaN, unit: 'USD' },
      { usageType: 'Total', amount: -3, unit: 'USD' },
    ],
    ...more,
  });
  const now = new Date('2026-07-15');
  // July is not over on the 15th and "2026-06" is no full date, so both drop out. Of May and June
  // the later wins, though it comes first in the list.
  const months = [
    month('2026-07-01'),
    month('2026-06-01', { unit: 'usd' }),
    month('2026-05-01'),
    month('2026-06'),
  ];
  // The unit "usd" fails the check for three capitals and becomes USD, not the default EUR. The
  // NaN request counts as 0, and the -3 of "Total" falls under other and is raised to 0.
  expect(buildBilledContext(months, 'EUR', now)).toEqual({
    source: 'Cost Explorer',
    periodStart: '2026-06-01',
    periodEnd: '2026-08-01',
    unit: 'USD',
    s3TotalUsd: 12,
    storageUsd: 9,
    requestsUsd: 0,
    dataTransferUsd: 0,
    otherUsd: 0,
  });
  // An empty unit does take the default, and a month in which credits outweigh costs shows 0.
  expect(buildBilledContext([month('2026-05-01', { total: -5 })], 'EUR', now)).toMatchObject({
    unit: 'EUR',
    s3TotalUsd: 0,
  });
  expect(buildBilledContext([month('2026-07-01')], 'USD', now)).toBeUndefined();
  expect(buildBilledContext(undefined)).toBeUndefined();
});
