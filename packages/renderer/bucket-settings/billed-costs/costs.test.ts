/*
 * Checks the forecast, the median, the advice and the formatting as plain functions, without a
 * page or requests. The autopilot gets a fixed date in each test, so its results do not depend on
 * the day of the run.
 */
import type { CostPoint } from '@corvane/bridge/cost/costExplorer.ts';
import { expect, test } from 'vitest';
import { computeCostAutopilot, medianOf } from './computeCostAutopilot.ts';
import { recommendationForUsageType } from './costRecommendations.ts';
import { formatCostAmount, formatCostMonthLabel } from './formatCosts.ts';

const month = (start: string, total: number, usages: Record<string, number> = {}): CostPoint => ({
  period: { start, end: '' },
  total,
  unit: 'USD',
  byUsageType: Object.entries(usages).map(([usageType, amount]) => ({ usageType, amount, unit: 'USD' })),
});
/**
 * January to May 2026, with a median of 250.
 */
const past = [200, 250, 300, 220, 260].map((total, index) => month(`2026-0${index + 1}-01`, total));

test('foretells the month by its days so far, and compares it with what a month usually costs', () => {
  // These add up to 100, so each amount is also its share in percent. Tiny, at 5, falls below the
  // tenth that is needed, and both storage types lead to the same title.
  const usages = { 'TimedStorage-ByteHrs': 60, 'EUW1-TimedStorage': 20, 'Requests-Tier1': 15, Tiny: 5 };
  // Three points must not count: January 2025 is a sixth past month, "soon" is no date, and -1 is
  // negative.
  const result = computeCostAutopilot(
    [
      ...past,
      month('2026-06-01', 100, usages),
      month('2025-01-01', 9999),
      month('soon', 1),
      month('2026-05-31', -1),
    ],
    new Date('2026-06-10T12:00Z'),
  );
  // 100 in 10 of 30 days makes 300, which is 20% above 250 and just enough for watch. Advice grows
  // by the same factor of 3: 60 becomes 180 and 15 becomes 45.
  expect(result).toMatchObject({
    currentSpend: 100,
    forecast: 300,
    baseline: 250,
    severity: 'watch',
    confidence: 'high',
    recommendations: [
      { title: 'Review storage lifecycle', monthlyCostAtRisk: 180 },
      { title: 'Reduce repeated S3 requests', monthlyCostAtRisk: 45 },
    ],
  });
  expect(result.changePercent).toBeCloseTo(20);
});

test('spend without a past is new, and a month without spend is none', () => {
  const now = new Date('2026-06-02T00:00Z');
  const fresh = computeCostAutopilot([month('2026-06-01', 2)], now);
  expect(fresh).toMatchObject({ severity: 'new-spend', changePercent: undefined, confidence: 'low' });
  // There is no point for June, so the forecast is 0; a fall, however deep, stays normal.
  expect(computeCostAutopilot(past, now)).toMatchObject({
    forecast: 0,
    changePercent: -100,
    severity: 'normal',
  });
});

test.each([
  [[], 0],
  [[3, 1, 2], 2],
  [[400, 100, 300, 200], 250],
])('the median of %j is %d', (numbers, median) => expect(medianOf(numbers)).toBe(median));

test.each([
  ['DataTransfer-Out-Bytes', 'Review data-transfer path'],
  ['EarlyDelete-GDA', 'Check lifecycle churn'],
  ['Other', undefined],
])('%s leads to %s', (usageType, title) =>
  expect(recommendationForUsageType(usageType, 1)?.title).toBe(title),
);

// "credits" is no currency code, so the formatter throws and the plain form with the unit behind
// it is used.
test('amounts and months are written as people read them', () => {
  expect(formatCostAmount(1234.5)).toBe('$1,234.50');
  expect(formatCostAmount(2, 'credits')).toBe('2.00 credits');
  expect(formatCostMonthLabel('2026-12-01')).toBe('Dec 2026');
  expect(formatCostMonthLabel('soon')).toBe('soon');
});
