/*
 * Checks the bucket detectors together through detectBucketLeaks, and the CloudFront invalidation
 * detector by itself. Each bucket test hands partial evidence to find, which fills it up with
 * bucketInput and runs the whole chain, so an empty result means that no detector reported
 * anything. Amounts are compared with sums worked out by hand from list prices, and ages are
 * counted back from the shared now. Positions in the result matter, since several tests take a
 * finding by its place in the array.
 */
import type { LifecycleRule } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { DEFAULT_DETECTION_OPTIONS as options } from '../rules/detectionOptions.ts';
import type { InventoryEvidence, LogSource, VersionEvidence } from '../rules/evidence.ts';
import { summarizeFindings } from '../rules/totals.ts';
import { aggregate, bucketInput, day, GIB, now, oldLogs } from '../testLeakInput.ts';
import { detectCloudFrontInvalidations } from './cloudFrontInvalidations.ts';
import { detectBucketLeaks } from './detectBucketLeaks.ts';

/**
 * The second argument overrides single detection options; without it the defaults apply, and the
 * expected days and thresholds below rest on those.
 */
const find = (...[input, chosen]: [Parameters<typeof bucketInput>[0], Partial<typeof options>?]) =>
  detectBucketLeaks(bucketInput(input), { ...options, ...chosen });

// One GiB without a storage class at 0.023 and one in GLACIER at 0.004 make the expected 0.027 a
// month. The upload of exactly 7 days counts, as the cutoff is inclusive.
test('abandoned uploads cost what was measured of them, and an unknown size is not zero', () => {
  const upload = (days: number, more: object = {}) => ({ key: 'a', initiatedMs: now - days * day, ...more });
  const multipart = { listTruncated: false, ownedSkipped: 0 };
  const uploads = [upload(7, { bytes: GIB }), upload(30, { bytes: GIB, storageClass: 'GLACIER' })];
  // Neither may show up: one is just short of 7 days, and the other has no start time, so its age
  // cannot be judged.
  const young = [upload(6.9, { bytes: GIB }), upload(0, { initiatedMs: undefined })];
  // The multipart detector runs first, so its finding is the first element.
  const [whole] = find({ multipart: { ...multipart, uploads: [...uploads, ...young], ownedSkipped: 2 } });
  expect(whole).toMatchObject({
    id: 'incomplete-multipart:films',
    summary: expect.stringMatching(/^2\.0 GiB of invisible/),
    monthlyUsd: expect.closeTo(0.027),
    lowerBound: false,
    evidence: [
      '2 upload(s) older than 7 days not covered by an AbortIncompleteMultipartUpload rule; oldest started 30 days ago.',
      '2.0 GiB measured across 2 sized upload(s).',
      '2 upload(s) currently being written by Corvane were excluded.',
    ],
    fix: { kind: 'abort-mpu', days: 7 },
  });

  // Seven uploads without bytes join the two measured ones. The sum stays at 2.0 GiB but turns
  // into a lower bound, marked with a plus.
  const unsized = [...uploads, ...Array.from({ length: 7 }, () => upload(8))];
  expect(find({ multipart: { ...multipart, uploads: unsized } })).toMatchObject([
    {
      summary: expect.stringMatching(/^2\.0 GiB\+/),
      lowerBound: true,
      dataQuality: 'sampled',
      evidence: { 2: expect.stringMatching(/^7 upload\(s\) were not sized/) },
    },
  ]);
  // With no upload sized the amount must be null, not 0, or the finding would claim that the parts
  // cost nothing.
  const unreadable = upload(8, { isUnreadable: true });
  expect(find({ multipart: { ...multipart, uploads: [unreadable] } })).toMatchObject([
    { monthlyUsd: null, dataQuality: 'insufficient', severity: 'info' },
  ]);
  // The prefix matches the key of the uploads, so this rule already takes care of them.
  const abort: LifecycleRule = {
    Status: 'Enabled',
    Filter: { Prefix: 'a' },
    AbortIncompleteMultipartUpload: { DaysAfterInitiation: 7 },
  };
  const found = { ...multipart, uploads };
  // A rule that covers the uploads silences the finding, and so does evidence that could not be
  // read: without the lifecycle nobody can say that a rule is absent.
  expect(find({ multipart: found, lifecycle: { rules: [abort] } })).toEqual([]);
  expect(find({ multipart: found, lifecycle: { error: 'denied' } })).toEqual([]);
  expect(find({ multipart: { error: 'denied' } })).toEqual([]);
});

/**
 * An index that was read but holds nothing old. This differs from having no inventory at all,
 * where some detectors fall back on other evidence.
 */
const inventory = (more: Partial<InventoryEvidence> = {}): InventoryEvidence => ({
  asOf: '2027-01-10T00:00:00.000Z',
  standardOlder: aggregate(0),
  standardOlderEligibleForTiering: aggregate(0),
  noncurrentOlder: undefined,
  logPrefixOlder: new Map(),
  ...more,
});

test('old versions count from 1 GiB on, and cost what has been old for long', () => {
  const versioned = { versioning: 'Suspended' } as const;
  // Half a GiB has been noncurrent for 31 days and the rest for 29, on either side of the 30-day
  // limit. All of it counts towards the minimum size, but only the first half GiB is priced: 0.5 ×
  // 0.023 = 0.0115.
  const sample = (gibibytes: number, truncated = false): VersionEvidence => ({
    versionsScanned: 5000,
    truncated,
    noncurrent: [
      { key: 'a', size: 0.5 * GIB, noncurrentSinceMs: now - 31 * day },
      { key: 'a', size: (gibibytes - 0.5) * GIB, noncurrentSinceMs: now - 29 * day },
    ],
    expiredDeleteMarkers: [],
  });
  expect(find({ ...versioned, versions: sample(2) })).toMatchObject([
    {
      summary: expect.stringContaining('2.0 GiB of noncurrent'),
      monthlyUsd: expect.closeTo(0.0115),
      severity: 'low',
      dataQuality: 'complete',
    },
  ]);
  // 0.9 GiB in total stays below the minimum of 1 GiB.
  expect(find({ ...versioned, versions: sample(0.9) })).toEqual([]);
  // The same versions are ignored when the input does not say that the bucket keeps versions.
  expect(find({ versions: sample(2) })).toEqual([]);

  // 1000 GiB at the DEEP_ARCHIVE price of 0.00099 make 0.99 a month; at the Standard price it
  // would be 23.
  const indexed = { inventory: inventory({ noncurrentOlder: aggregate(1000, 'DEEP_ARCHIVE') }) };
  const expiring = (Prefix: string): LifecycleRule => ({
    Status: 'Enabled',
    Filter: { Prefix },
    NoncurrentVersionExpiration: { NoncurrentDays: 5 },
  });
  // What lies in an archive costs little.
  const cheap = { monthlyUsd: expect.closeTo(0.99), lowerBound: false, dataQuality: 'complete' };
  // The truncated sample holds only 0.5 GiB that is old enough, so the larger index replaces its
  // amount and the result is no longer a lower bound. Three evidence lines come from the sample,
  // which puts the line of the index at position 3.
  expect(find({ ...versioned, ...indexed, versions: sample(2, true) })).toMatchObject([
    { ...cheap, evidence: { 3: expect.stringMatching(/days ago \(priced by storage class\)\.$/) } },
  ]);
  // A rule for one prefix leaves the rest of the bucket uncovered, so the index still counts.
  expect(find({ ...versioned, ...indexed, lifecycle: { rules: [expiring('logs/')] } })).toMatchObject([
    cheap,
  ]);
  // An empty prefix covers the whole bucket, and nothing is left to report.
  expect(find({ ...versioned, ...indexed, lifecycle: { rules: [expiring('')] } })).toEqual([]);
  expect(find({ ...versioned, versions: sample(2, true) })).toMatchObject([{ lowerBound: true }]);
});

// The key é is one character but two bytes in UTF-8, so 100 markers are billed as 200 bytes.
// Counting characters would halve the amount.
test('delete markers count from a hundred on', () => {
  const markers = (length: number) => ({
    versioning: 'Enabled' as const,
    versions: {
      versionsScanned: length,
      truncated: false,
      noncurrent: [],
      expiredDeleteMarkers: Array.from({ length }, () => ({ key: 'é' })),
    },
  });
  expect(find(markers(99))).toEqual([]);
  expect(find(markers(100))).toMatchObject([
    { severity: 'low', monthlyUsd: (200 / GIB) * 0.023, fix: { kind: 'expired-delete-markers' } },
  ]);
});

// CloudWatch knows how much is stored but not how old it is. All 50 GiB moved at a gain of 0.023 −
// 0.0125 a GiB give the ceiling of 0.525, while the amount itself stays null.
test('old Standard data is known from the index alone, and otherwise there is only a ceiling', () => {
  const storage = {
    bytesByType: { StandardStorage: 50 * GIB },
    latestMetricMs: now,
    standardBytes30dAgo: undefined,
    daysBetween: undefined,
  };
  expect(find({ storage })).toMatchObject([
    { monthlyUsd: null, upperBoundUsd: expect.closeTo(0.525), severity: 'info', dataQuality: 'insufficient' },
  ]);
  // Once an index is there it decides: with nothing eligible there is no finding, although the
  // storage metrics alone would have given a ceiling.
  expect(find({ storage, inventory: inventory({ standardOlder: aggregate(9) }) })).toEqual([]);
  // Of 2000 GiB that are old only 1000 are eligible, and only these are priced: 1000 × 0.0105 =
  // 10.5, less a small monthly fee for the objects.
  const old = { standardOlder: aggregate(2000), standardOlderEligibleForTiering: aggregate(1000) };
  expect(find({ inventory: inventory(old) })).toMatchObject([
    {
      monthlyUsd: expect.closeTo(10.4975),
      severity: 'medium',
      fixLabel: expect.stringContaining('after 90 days'),
    },
  ]);
  // For STANDARD_IA that monthly fee does not arise; a one-time cost of about a cent is set
  // against the saving instead.
  expect(find({ inventory: inventory(old) }, { transitionTarget: 'STANDARD_IA' })).toMatchObject([
    {
      monthlyUsd: expect.closeTo(10.5),
      costBasis: expect.stringContaining('≈ $0.01, break-even 0.0 month(s).'),
    },
  ]);
  // The storage is the one that gave a ceiling above. A rule that expires objects under a single
  // prefix is enough to withhold it.
  const rules: LifecycleRule[] = [{ Status: 'Enabled', Filter: { Prefix: 'a' }, Expiration: { Days: 5 } }];
  expect(find({ storage, lifecycle: { rules } })).toEqual([]);
});

const logs = (prefix: string, source: LogSource['source'] = 'server-access-logs'): LogSource => ({
  source,
  origin: 'bucket shop',
  prefix,
});

// The bucket grew from 70 to 100 GiB in 30 days, which is 1 GiB a day. With 90 days of logs kept
// it would settle at 90 GiB, so 10 of the 100 GiB are excess: a tenth of 2.30 is 0.23.
test('a bucket of logs that grows evenly would level off', () => {
  const grown = {
    bytesByType: { StandardStorage: 100 * GIB },
    latestMetricMs: now,
    standardBytes30dAgo: 70 * GIB,
    daysBetween: 30,
  };
  // Two sources write under one prefix, which must give a single finding that names both.
  const both = [logs('logs/', 'cloudtrail'), logs('logs/', 'cloudfront')];
  // The first finding is the one about Standard data without a transition; the logs follow it.
  const [, found] = find({ logSources: both, storage: grown, versioning: 'Enabled' });
  expect(found).toMatchObject({
    id: 'log-no-expiration:films:logs/',
    title: 'CloudTrail, CloudFront standard logs kept forever in films',
    monthlyUsd: expect.closeTo(0.23),
    dataQuality: 'sampled',
    recommendation: expect.stringMatching(/a year or more\)\.$/),
    fix: { kind: 'log-expiration', days: 90, prefix: 'logs/', noncurrentDays: 7 },
  });
  // With two prefixes the growth of the bucket cannot be split between them, so each gets the cost
  // of the whole bucket, 2.30, as its ceiling and no amount.
  const apart = find({ logSources: [logs('a/'), logs('')], storage: grown }).slice(1);
  expect(apart).toMatchObject([
    { monthlyUsd: null, upperBoundUsd: expect.closeTo(2.3), severity: 'low' },
    { monthlyUsd: null, fix: { prefix: '' }, fixLabel: 'Expire "(entire bucket)" after 90 days' },
  ]);
  // Without storage metrics there is not even a ceiling, and this is the only finding.
  expect(find({ logSources: [logs('')] })).toMatchObject([
    { monthlyUsd: null, costBasis: expect.stringMatching(/^Insufficient data: neither/) },
  ]);
});

// The prefix logs/web/ lies within logs/, so its 2.30 is shared entirely. Moving all 1000 GiB
// would save about 10.49 and moving the 700 left after the logs about 7.35, so 3.15 is shared. The
// archived logs under audit/ take nothing from what could be moved.
test('counts old bytes once that stand in several findings', () => {
  const known = inventory({
    standardOlder: aggregate(1000),
    standardOlderEligibleForTiering: { objectCount: 3000, bytes: 1000 * GIB },
    logPrefixOlder: new Map([
      ['logs/', oldLogs(300)],
      ['logs/web/', oldLogs(100)],
      ['audit/', oldLogs(500, 'GLACIER')],
    ]),
  });
  const logSources = [logs('logs/'), logs('logs/web/'), logs('audit/')];
  const findings = find({ inventory: known, logSources });
  // 300 GiB of logs and 500 in an archive could go, and 700 of the rest be moved.
  const possible = 300 * 0.023 + 500 * 0.004 + 700 * (0.023 - 0.0125) - 2 * 0.0025;
  expect(summarizeFindings(findings).savingsUsd).toBeCloseTo(possible);
  // The note about sharing is appended last, hence at(-1).
  const shared = findings
    .filter(({ sharedUsd }) => sharedUsd)
    .map(({ id, evidence }) => [id, evidence.at(-1)]);
  expect(shared).toEqual([
    ['standard-no-transition:films', expect.stringMatching(/^\$3\.15 of this is for old logs/)],
    ['log-no-expiration:films:logs/web/', expect.stringMatching(/^\$2\.30 of this/)],
  ]);
});

// 10 GiB at 0.09 are 0.90. The amount is a cost at risk, not savings.
test('only what strangers download from an open bucket is at risk', () => {
  const exposure = { isPublic: true, website: true, cloudFrontOrigin: true };
  const requestMetrics = { configured: true, filterIds: ['a', 'b'], bytesDownloaded30d: 10 * GIB };
  expect(find({ exposure, requestMetrics })).toMatchObject([
    {
      monthlyUsd: expect.closeTo(0.9),
      amountKind: 'cost-at-risk',
      summary: '10.0 GiB downloaded in 30 days straight from a public, static-website bucket.',
      evidence: { length: 3 },
    },
  ]);
  // Downloads alone are no finding, and an undefined isPublic is not taken for public.
  const closed = { isPublic: undefined, website: false, cloudFrontOrigin: false };
  expect(find({ exposure: closed, requestMetrics })).toEqual([]);
  // Configured metrics without a figure for the bytes give no finding either.
  expect(find({ exposure, requestMetrics: { ...requestMetrics, bytesDownloaded30d: undefined } })).toEqual(
    [],
  );
});

// 800 paths in 10 days of a 31-day month project to 2480; less the 1000 free ones, 1480 × 0.005 =
// 7.40. The month so far is within the free paths and costs nothing. On the first day 32 paths
// project to 992, just under the free limit, whereas dividing by 0.1 days would give 9920.
test('projects the invalidations of a month', () => {
  const evidence = (pathsMonthToDate: number, daysGone: number) => ({
    monthStartMs: Date.UTC(2027, 0, 1),
    nowMs: Date.UTC(2027, 0, 1) + daysGone * day,
    pathsMonthToDate,
    invalidationsCounted: 6,
    capped: false,
    byDistribution: [1, 2, 3, 4, 5, 6].map((paths) => ({
      id: `E${paths}`,
      domain: undefined,
      paths,
      invalidations: 1,
    })),
  });
  const found = detectCloudFrontInvalidations(evidence(800, 10));
  expect(found).toMatchObject({
    monthlyUsd: expect.closeTo(7.4),
    severity: 'low',
    costBasis: expect.stringContaining(
      '(2,480 projected paths − 1,000 free) × $0.005/path. Month to date ≈ $0.00.',
    ),
    evidence: { length: 6, 1: 'E6: 6 path(s) in 1 request(s).' },
  });
  // The first day counts as a whole one.
  expect(detectCloudFrontInvalidations(evidence(32, 0.1))).toBeUndefined();
  expect(detectCloudFrontInvalidations(undefined)).toBeUndefined();
});
