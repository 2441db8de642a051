/*
 * Checks the helpers for options, prices, rule coverage, version history, totals and texts on
 * plain values, without calling AWS. Prices come from the real bundled tables for us-east-1, so a
 * change there can break the expected amounts. Small builders make lifecycle rules, versions and
 * findings, and the cases sit close to the limits where an answer changes.
 */
import type { LifecycleRule } from '@aws-sdk/client-s3';
import type { MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import { expect, test } from 'vitest';
import { day, GIB } from '../testLeakInput.ts';
import { DEFAULT_DETECTION_OPTIONS, normalizeDetectionOptions } from './detectionOptions.ts';
import {
  egressMonthlyUsd,
  intelligentTieringMonthlySavingsUsd,
  invalidationMonthlyUsd,
  monthlyStorageUsd,
  standardIaTransitionEstimate,
} from './prices.ts';
import { hasAbortAction, hasDeleteMarkerCleanup, ruleCovers } from './ruleCoverage.ts';
import { formatBytesShort, usd } from './texts.ts';
import { severityFor, sortFindings, summarizeFindings } from './totals.ts';
import { buildVersionEvidence, type VersionEntry } from './versionEvidence.ts';

test('brings options into their bounds, and takes the default for what is no number', () => {
  expect(normalizeDetectionOptions(undefined)).toEqual(DEFAULT_DETECTION_OPTIONS);
  // The age of 10 is raised to 30 because of Standard-IA, 0.4 rounds to 0 and is raised to 1, and
  // 1e9 is cut to 3650. The text '5' and Infinity give defaults, which is why the expected object
  // does not list them.
  expect(
    normalizeDetectionOptions({
      transitionTarget: 'STANDARD_IA',
      standardAgeDays: 10,
      noncurrentDays: 0.4,
      logExpirationDays: '5',
      minStandardBytes: Number.POSITIVE_INFINITY,
      abandonedMultipartDays: 1e9,
    }),
  ).toEqual({
    ...DEFAULT_DETECTION_OPTIONS,
    transitionTarget: 'STANDARD_IA',
    standardAgeDays: 30,
    noncurrentDays: 1,
    abandonedMultipartDays: 3650,
  });
  // An unknown target falls back to Intelligent-Tiering, where the least age is 1, so the same 10
  // now stays.
  expect(normalizeDetectionOptions({ transitionTarget: 'GLACIER', standardAgeDays: 10 })).toMatchObject({
    transitionTarget: 'INTELLIGENT_TIERING',
    standardAgeDays: 10,
  });
});

test('prices what is stored, moved, downloaded and invalidated', () => {
  // The price difference is $0.0105 per GB for both targets, so 100 GiB save $1.05 before fees.
  const objects = { bytes: 100 * GIB, objectCount: 1000 };
  expect(intelligentTieringMonthlySavingsUsd(objects, 'us-east-1')).toBeCloseTo(1.0475);
  const { monthlySavingsUsd, breakEvenMonths, ...estimate } = standardIaTransitionEstimate(
    objects,
    'us-east-1',
  );
  expect([monthlySavingsUsd, breakEvenMonths]).toEqual([expect.closeTo(1.05), expect.closeTo(0.0095, 4)]);
  expect(estimate.transitionRequestCostUsd).toBeCloseTo(0.01);
  expect(egressMonthlyUsd(10 * GIB)).toBeCloseTo(0.9);
  expect([1000, 1500].map(invalidationMonthlyUsd)).toEqual([0, 2.5]);
  expect(monthlyStorageUsd(GIB, 'us-east-1', 'deep_archive')).toBe(0.00099);
  // The arrow function matters: passed directly, `map` would hand over the index as the region.
  expect([Number.NaN, -5].map((bytes) => monthlyStorageUsd(bytes, 'us-east-1'))).toEqual([0, 0]);
});

// The prefix of a rule must be the start of the key asked about, so a rule for 'logs/' does not
// cover the whole bucket. A rule with tags or sizes gives 'unknown' on its own, but 'yes' as soon
// as an unconditional rule covers the key too. The old top-level `Prefix` counts only where the
// filter has none.
test.each<[LifecycleRule[], string, string]>([
  [[], 'logs/a', 'no'],
  [[abortUnder('logs/')], 'logs/a', 'yes'],
  [[abortUnder('logs/')], '', 'no'],
  [[{ ...abortUnder('logs/'), Status: 'Disabled' }], 'logs/a', 'no'],
  [[{ ...abortUnder(''), AbortIncompleteMultipartUpload: {} }], 'a', 'no'],
  [[{ ...abortUnder('logs/'), Filter: undefined, Prefix: 'old/' }], 'old/a', 'yes'],
  [[tagged('logs/')], 'logs/a', 'unknown'],
  [[tagged('logs/'), abortUnder('')], 'logs/a', 'yes'],
  [[{ ...abortUnder(''), Filter: { ObjectSizeLessThan: 5 } }], 'a', 'unknown'],
])('rules %j cover "%s": %s', (rules, key, answer) => {
  expect(ruleCovers(rules, key, hasAbortAction)).toBe(answer);
});

test('an expiration also removes delete markers', () => {
  expect(hasDeleteMarkerCleanup({ Status: 'Enabled', Expiration: { Days: 5 } })).toBe(true);
  // An empty expiration has no days, no date and no marker flag, so it removes nothing.
  expect(hasDeleteMarkerCleanup({ Status: 'Enabled', Expiration: {} })).toBe(false);
});

/**
 * Has to stay a function declaration, as `tagged` does: the table above calls both while the
 * module loads, before this line is reached.
 */
function abortUnder(Prefix: string): LifecycleRule {
  const AbortIncompleteMultipartUpload = { DaysAfterInitiation: 7 };
  return { Status: 'Enabled', Filter: { Prefix }, AbortIncompleteMultipartUpload };
}

function tagged(Prefix: string): LifecycleRule {
  // Replaces the filter altogether, so the prefix is found under `And`, where S3 puts it when a
  // rule combines it with tags.
  return { ...abortUnder(''), Filter: { And: { Prefix, Tags: [{ Key: 'kind', Value: 'a' }] } } };
}

test('tells old versions and useless delete markers, but nothing of a history that is cut off', () => {
  const entry = (key: string, days: number, more: Partial<VersionEntry> = {}): VersionEntry => ({
    key,
    isLatest: false,
    lastModifiedMs: days * day,
    size: 5,
    deleteMarker: false,
    ...more,
  });
  const marker = { size: 0, deleteMarker: true };
  // Key 'a' is out of order on purpose of the check: its versions of days 3 and 7 must be put in
  // order of time first. 'b' is a lone marker and so expired. 'c' has an older marker beneath the
  // latest one, so it is not expired, and that older marker is no old version either. 'd' has one
  // plain old version.
  const entries = [
    entry('a', 9, { ...marker, isLatest: true }),
    entry('a', 3, { storageClass: 'GLACIER' }),
    entry('a', 7),
    entry('b', 4, { ...marker, isLatest: true }),
    entry('c', 4, { ...marker, isLatest: true }),
    entry('c', 2, marker),
    entry('d', 8, { isLatest: true }),
    entry('d', 1),
  ];
  const old = (key: string, since: number, storageClass?: string) => ({
    key,
    size: 5,
    noncurrentSinceMs: since * day,
    storageClass,
  });
  // A version becomes noncurrent when its successor is written. The one of day 7 is so since day
  // 9, when the marker came, and the GLACIER one of day 3 since day 7.
  const ofA = [old('a', 9), old('a', 7, 'GLACIER')];
  expect(buildVersionEvidence(entries, false, 'd')).toEqual({
    versionsScanned: 8,
    truncated: false,
    noncurrent: [...ofA, old('d', 8)],
    expiredDeleteMarkers: [{ key: 'b' }],
  });
  // The listing now breaks off at 'd', whose history may be incomplete, so its old version is left
  // out though all 8 entries still count. `toMatchObject` compares arrays in full length, so this
  // does prove that 'd' is gone.
  expect(buildVersionEvidence(entries, true, 'd')).toMatchObject({ versionsScanned: 8, noncurrent: ofA });
});

test('puts what matters most first, and sums up what is known', () => {
  // Fills in just the fields that sorting and summing need here, hence the cast. Severity follows
  // from the amount unless a case overrides it.
  const finding = (id: string, monthlyUsd: number | null, more: Partial<MoneyLeakFinding> = {}) =>
    ({
      id,
      monthlyUsd,
      category: 'log-no-expiration',
      severity: severityFor(monthlyUsd),
      amountKind: 'savings',
      lowerBound: false,
      ...more,
    }) as MoneyLeakFinding;
  const findings = [
    finding('unknown', null, { upperBoundUsd: 500, lowerBound: true }),
    finding('low', 9.99),
    finding('high', 120),
    finding('higher', 150, { sharedUsd: 50 }),
    finding('medium', 10, { amountKind: 'cost-at-risk', category: 'public-egress' }),
  ];
  // An unknown amount goes last, even with an upper bound of 500.
  expect(sortFindings(findings).map(({ id }) => id)).toEqual(['higher', 'high', 'medium', 'low', 'unknown']);
  const totals = summarizeFindings(findings);
  // Savings are 9.99 + 120 + 150 less the 50 shared with another finding, so 229.99. The cost at
  // risk is kept apart. The unknown finding is counted but adds no money, and its `lowerBound`
  // does not carry over to the total.
  expect(totals).toMatchObject({
    savingsUsd: 229.99,
    costAtRiskUsd: 10,
    lowerBound: false,
    findingCount: 5,
    insufficientCount: 1,
    byCategory: {
      'log-no-expiration': { count: 4, monthlyUsd: 229.99 },
      'public-egress': { count: 1, monthlyUsd: 10 },
      'noncurrent-versions': { count: 0, monthlyUsd: 0 },
    },
  });
});

test('writes sizes and amounts', () => {
  // Units are chosen before rounding. 1,048,575 is one byte short of a MiB, so it stays in KiB and
  // rounds to 1024. 99.96 KiB is below 100 and keeps its decimal, which rounds up to '100.0'.
  const sizes = [0, -1, Number.NaN, 512, 1536, 150 * GIB, 1_048_575, 99.96 * 1024];
  expect(sizes.map(formatBytesShort)).toEqual([
    '0 B',
    '0 B',
    '0 B',
    '512 B',
    '1.5 KiB',
    '150 GiB',
    '1024 KiB',
    '100.0 KiB',
  ]);
  // An amount above zero but below a cent must not read as free, while a true zero does.
  expect([0, 0.004, 1234.567].map(usd)).toEqual(['$0.00', '<$0.01', '$1234.57']);
});
