/*
 * Checks the age and status given to a metric, and the choice of its newest time. The present is a
 * fixed moment, so the results do not depend on the clock.
 */
import { expect, test } from 'vitest';
import { classifyMetricFreshness, pickLatestMs } from './metricFreshness.ts';

const now = Date.UTC(2026, 11, 25, 12);
const hour = 3_600_000;

// 90,900,000 ms are 25.25 hours, rounded to 25.3. One millisecond past 72 hours is already stale
// though it still shows as 72, since the status is decided before rounding. A time in the future
// counts as age 0.
test.each([
  [90_900_000, 25.3, 'fresh'],
  [72 * hour, 72, 'fresh'],
  [72 * hour + 1, 72, 'stale'],
  [-hour, 0, 'fresh'],
])('a figure that is %d ms old is %d hours old and %s', (age, metricAgeHours, metricStatus) => {
  const metricLatestAt = new Date(now - age).toISOString();
  expect(classifyMetricFreshness(now - age, now)).toEqual({ metricStatus, metricAgeHours, metricLatestAt });
});

test('the newest of all figures counts, and without any nothing is known', () => {
  const latest = pickLatestMs([
    {},
    { latestTs: 5 },
    { latestTs: Number.NaN },
    { latestTs: 7 },
    { latestTs: 6 },
  ]);
  expect(latest).toBe(7);
  const missing = { metricStatus: 'missing', metricLatestAt: null, metricAgeHours: null };
  expect(classifyMetricFreshness(pickLatestMs([{}, {}]), now)).toEqual(missing);
});
