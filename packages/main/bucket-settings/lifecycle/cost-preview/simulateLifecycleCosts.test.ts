/*
 * Tests the lifecycle cost plan from the rules to the finished figures and warnings. Most tests go
 * through plan, which puts an in-memory list of objects in the place of the local index and
 * filters it by the query that the code under test builds. A wrong query therefore shows up as a
 * wrong count or sum. Expected prices are written out as numbers, so a change of the price tables
 * has to be made here too.
 */
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { expect, it } from 'vitest';
import type { LifecycleCandidateQuery } from './lifecycleCandidates.ts';
import { simulateLifecycleCosts } from './simulateLifecycleCosts.ts';

/**
 * A group of equal objects, of which size is the bytes of one. What is left out is filled in by
 * plan: STANDARD, the key "key", 90 days old and current.
 */
interface Stored {
  count: number;
  size: number;
  storageClass?: string;
  key?: string;
  days?: number;
  isNoncurrent?: boolean;
}

/** The plan for a bucket whose index knows these objects. */
function plan(rules: LifecycleRule[], stored: Stored[], regionalMultiplier?: number, gap?: string) {
  // Follows the contract of LifecycleCandidates. Both size bounds are exclusive, and the fallback
  // of -1 lets empty objects through. The age is inclusive, so an object of 30 days matches a rule
  // of 30 days.
  const aggregate = async (query: LifecycleCandidateQuery) => {
    const matching = stored.filter(
      ({ size, storageClass = 'STANDARD', key = 'key', days = 90, isNoncurrent = false }) =>
        key.startsWith(query.prefix) &&
        size > (query.objectSizeGreaterThan ?? -1) &&
        size < (query.objectSizeLessThan ?? Number.POSITIVE_INFINITY) &&
        !query.exceptStorageClasses.includes(storageClass) &&
        days >= query.olderThanDays &&
        isNoncurrent === (query.versions === 'noncurrent'),
    );
    // The minimum applies to each object before the sizes are added up. With 0 it is the plain sum
    // of bytes.
    const sum = (atLeast: number) =>
      matching.reduce((total, { count, size }) => total + count * Math.max(size, atLeast), 0);
    return {
      objectCount: matching.reduce((total, { count }) => total + count, 0),
      bytes: sum(0),
      billedBytes40K: sum(40_960),
      billedBytes128K: sum(131_072),
      byStorageClass: matching.map(({ count, size, storageClass = 'STANDARD' }) => ({
        storageClass,
        objectCount: count,
        bytes: count * size,
      })),
    };
  };
  // Months count from 0 in Date.UTC, so this is the first of September. The totals have nothing to
  // do with the stored objects, which shows that the plan passes them on and does not count them
  // itself.
  const inventory = { completedAt: Date.UTC(2026, 8, 1), objectCount: 7, totalBytes: 700 };
  // The same gap is given for every query, so with one set there are no figures for any transition
  // or expiration.
  return simulateLifecycleCosts({
    bucket: 'media',
    rules,
    index: { inventory, provider: { aggregate, findGap: () => gap } },
    regionalMultiplier,
  });
}

const movingTo = (storageClass: string, days = 30): LifecycleRule => ({
  id: 'move',
  transitions: [{ days, storageClass }],
});
const mebibytes = { count: 1000, size: 1024 ** 2 };
const gibibyte = { count: 1, size: 1024 ** 3 };

it('tells what a transition costs, saves and binds', async () => {
  // 1000 MiB are 0.9765625 GiB, at 0.023 before and 0.0036 after. The fee for 1000 requests to
  // GLACIER is 0.03, and 90 days of the new storage make three months of its cost.
  expect(await plan([movingTo('GLACIER')], [mebibytes])).toEqual({
    source: 'inventory',
    inventoryAsOf: '2026-09-01T00:00:00.000Z',
    indexedObjects: 7,
    indexedBytes: 700,
    complete: true,
    actions: [
      {
        ruleId: 'move',
        action: 'transition',
        afterDays: 30,
        targetStorageClass: 'GLACIER',
        objectCount: 1000,
        sourceBytes: 1_048_576_000,
        transitionRequestCostUsd: 0.03,
        monthlyStorageBeforeUsd: expect.closeTo(0.0224609375, 10),
        monthlyStorageAfterUsd: expect.closeTo(0.003515625, 10),
        monthlySavingsUsd: expect.closeTo(0.0189453125, 10),
        breakEvenMonths: expect.closeTo(1.5835, 4),
        minimumStorageDurationDays: 90,
        maximumEarlyDeletionExposureUsd: expect.closeTo(0.010546875, 10),
        warnings: [],
      },
    ],
    warnings: [
      'Planning estimate only: taxes, credits, private pricing, retrieval, KMS, replication, and future access patterns are excluded.',
    ],
    priceCapturedAt: '2026-08-21',
  });
});

it('bills small objects as larger ones, and multiplies by what the Region costs', async () => {
  // 10,000 KiB are 0.0095 GiB in STANDARD, but count as 128 KiB each in STANDARD_IA. The move
  // makes storage dearer, so there is no month in which it pays.
  const small = [{ count: 10_000, size: 1024 }];
  const [action] = (await plan([movingTo('STANDARD_IA')], small)).actions;
  expect(action).toMatchObject({
    monthlyStorageBeforeUsd: expect.closeTo(0.00021935, 8),
    monthlyStorageAfterUsd: expect.closeTo(0.0152587890625, 10),
    breakEvenMonths: null,
  });
  // DEEP_ARCHIVE counts small objects as 40 KiB. A multiplier of -1 makes no sense and is taken as
  // 1, so the cost is not negative.
  const [archived] = (await plan([movingTo('DEEP_ARCHIVE')], small, -1)).actions;
  expect(archived?.monthlyStorageAfterUsd).toBeCloseTo(((40_960 * 10_000) / 1024 ** 3) * 0.00099, 10);
  const [dearer] = (await plan([movingTo('STANDARD_IA')], small, 2)).actions;
  // The fee is 10 times 0.01, doubled. Doubling is exact in floating point, so the other figures
  // can be compared without closeTo.
  expect(dearer).toMatchObject({
    transitionRequestCostUsd: 0.2,
    monthlyStorageBeforeUsd: 2 * action!.monthlyStorageBeforeUsd!,
    monthlySavingsUsd: 2 * action!.monthlySavingsUsd!,
  });
});

// One GiB lies in each class, and the target and the classes behind it are left out. For
// STANDARD_IA that leaves STANDARD and NEWEST, which has no price and counts as STANDARD: 2 times
// 0.023 is 0.046. A target outside the known order leaves out only itself, so 7 remain for NEWEST.
it.each([
  ['STANDARD_IA', 2, 0.046],
  ['INTELLIGENT_TIERING', 3, 0.0585],
  ['GLACIER_IR', 5, 0.0915],
  ['DEEP_ARCHIVE', 7, 0.0991],
  ['NEWEST', 7, 0.07709],
])('does not move to %s what is there or in a colder class', async (target, objectCount, before) => {
  const classes =
    'STANDARD STANDARD_IA INTELLIGENT_TIERING ONEZONE_IA GLACIER_IR GLACIER DEEP_ARCHIVE NEWEST'.split(' ');
  const stored = classes.map((storageClass) => ({ ...gibibyte, storageClass }));
  const { actions } = await plan([movingTo(target)], stored);
  expect(actions).toMatchObject([{ objectCount, monthlyStorageBeforeUsd: expect.closeTo(before, 10) }]);
});

it('takes money for each transition to INTELLIGENT_TIERING', async () => {
  // Storage costs the same 0.023 in both classes, so only the fee of 0.01 remains and is never
  // earned back. The 0 days are a valid age and must not be taken for a missing one.
  const { actions } = await plan([movingTo('INTELLIGENT_TIERING', 0)], [mebibytes]);
  expect(actions).toMatchObject([
    { transitionRequestCostUsd: 0.01, monthlySavingsUsd: 0, breakEvenMonths: null },
  ]);
});

it('says where a class has no price, and where nothing is old enough', async () => {
  // The stored object is 90 days old, so it matches the first rule with its 30 days but not the
  // second with 365. COLDEST has no price, hence the 0 after the move and savings of the full
  // 0.023.
  const { actions } = await plan([movingTo('COLDEST'), movingTo('GLACIER', 365)], [gibibyte]);
  expect(actions).toMatchObject([
    {
      transitionRequestCostUsd: 0,
      monthlyStorageAfterUsd: 0,
      monthlySavingsUsd: 0.023,
      maximumEarlyDeletionExposureUsd: 0,
      warnings: ['No verified storage rate is bundled for COLDEST.'],
    },
    {
      objectCount: 0,
      monthlySavingsUsd: 0,
      breakEvenMonths: null,
      warnings: ['No indexed objects are currently old enough to match this action.'],
    },
  ]);
});

it('goes through the actions of all enabled rules that count days', async () => {
  // The second rule has no id and is named by its place, with the disabled rule counted. Its
  // transition on a date and the one without a storage class yield no action. An expiration after
  // 0 days counts, while an abort after 0 days does not, so the third rule yields nothing.
  const rules: LifecycleRule[] = [
    { id: 'off', status: 'Disabled', expiration: { days: 1 } },
    {
      abortIncompleteMultipartUpload: { daysAfterInitiation: 7 },
      noncurrentVersionExpiration: { noncurrentDays: 60 },
      expiration: { days: 0 },
      noncurrentVersionTransitions: [{ noncurrentDays: 30, storageClass: 'GLACIER' }, { noncurrentDays: 30 }],
      transitions: [{ date: '2030-01-01T00:00:00.000Z', storageClass: 'GLACIER' }],
    },
    {
      expiration: { expiredObjectDeleteMarker: true },
      abortIncompleteMultipartUpload: { daysAfterInitiation: 0 },
    },
  ];
  const { actions } = await plan(rules, [gibibyte, { ...gibibyte, count: 2, isNoncurrent: true }]);
  // Actions come in a fixed order, whatever the order of the fields in the rule: transitions, then
  // expirations, and the abort last. The counts of 1 and 2 tell whether current or noncurrent
  // versions were asked for.
  expect(actions).toMatchObject([
    { ruleId: 'Rule 2', action: 'noncurrent-transition', afterDays: 30, objectCount: 2 },
    { ruleId: 'Rule 2', action: 'expiration', afterDays: 0, objectCount: 1, monthlySavingsUsd: 0.023 },
    { ruleId: 'Rule 2', action: 'noncurrent-expiration', afterDays: 60, objectCount: 2, breakEvenMonths: 0 },
    { ruleId: 'Rule 2', action: 'abort-multipart', afterDays: 7 },
  ]);
});

// The prefix inside the filter wins over the old one even when it is empty, so all 3 objects match
// there. Sizes are compared strictly: above 100 leaves out the object of 100 bytes, and below 101
// leaves out those of 101. A size that arrives as text is read as a number.
it.each<[string, Partial<LifecycleRule>, number]>([
  ['an old prefix', { prefix: 'logs/' }, 2],
  ['a prefix', { filter: { prefix: 'logs/' } }, 2],
  ['an empty prefix before an old one', { prefix: 'logs/', filter: { prefix: '' } }, 3],
  ['several conditions', { filter: { and: { prefix: 'logs/', objectSizeGreaterThan: 100 } } }, 1],
  ['a size', { filter: { objectSizeLessThan: 101 } }, 1],
  ['a size as text', { filter: { objectSizeLessThan: '101' as never } }, 1],
])('counts what the filter of a rule lets through: %s', async (_filter, scope, objectCount) => {
  const stored = [
    { count: 1, size: 100, key: 'logs/small' },
    { count: 1, size: 101, key: 'logs/large' },
    { count: 1, size: 101, key: 'other' },
  ];
  expect((await plan([{ ...scope, expiration: { days: 1 } }], stored)).actions).toMatchObject([
    { objectCount },
  ]);
});

it('says that counts are an upper bound where a rule asks for tags', async () => {
  // Only figures that come from counting objects can be too high because of tags. The abort has no
  // count, so its warning stays alone, and the rule without tags is not touched by its neighbour.
  const tagged: LifecycleRule = {
    filter: { and: { prefix: '', tags: [{ key: 'temporary', value: '' }] } },
    expiration: { days: 30 },
    abortIncompleteMultipartUpload: { daysAfterInitiation: 7 },
  };
  const { complete, actions, warnings } = await plan([tagged, movingTo('GLACIER')], [gibibyte]);
  const aboutTags = expect.stringMatching(/^Inventory object tags are unavailable/);
  expect(actions.map((action) => action.warnings)).toEqual([
    [aboutTags],
    [expect.stringMatching(/^Incomplete multipart size/)],
    [],
  ]);
  expect({ complete, last: warnings.at(-1) }).toEqual({
    complete: false,
    last: 'At least one rule uses tags, so matching counts are an upper bound until tag-aware S3 Metadata is available.',
  });
});

it('gives a reason in place of figures for what the report does not list', async () => {
  const { actions, complete } = await plan([movingTo('GLACIER')], [gibibyte], 1, 'No old versions');
  // The action itself stays in the plan, so the user sees which one has no figures. The exact
  // comparison makes sure that no figure, not even a 0, stands beside the reason.
  expect(actions).toEqual([
    {
      ruleId: 'move',
      action: 'transition',
      afterDays: 30,
      targetStorageClass: 'GLACIER',
      warnings: ['No old versions'],
    },
  ]);
  expect(complete).toBe(false);
});

it('has no figures without an index', async () => {
  // No index is different from an index without matches: there are no actions and no totals here,
  // not even zeros. The general warning still comes first.
  expect(await simulateLifecycleCosts({ bucket: 'media', rules: [movingTo('GLACIER')] })).toEqual({
    source: 'unavailable',
    complete: false,
    actions: [],
    warnings: [
      expect.stringMatching(/^Planning estimate only/),
      "Build or refresh the bucket's S3 Inventory Local Index to calculate object-level lifecycle impact.",
    ],
    priceCapturedAt: '2026-08-21',
  });
});
