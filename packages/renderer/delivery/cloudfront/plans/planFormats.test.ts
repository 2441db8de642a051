/*
 * Pins the edges of the plan formats: amounts below a cent, the step from GB to TB and shares
 * below one percent.
 */
import { expect, test } from 'vitest';
import { formatPlanPercent, formatPlanTraffic, formatPlanUsd } from './planFormats.ts';

// The expected texts need a locale with comma grouping and decimal points, as the formatters take
// the runtime's own.
test.each([
  [formatPlanUsd(0), '$0.00'],
  [formatPlanUsd(0.01 / 3), '<$0.01'],
  [formatPlanUsd(2548.8), '$2,548.80'],
  [formatPlanTraffic(1536), '1.5 TB'],
  [formatPlanTraffic(1023.5), '1,023.5 GB'],
  [formatPlanPercent(0.004), '0.4%'],
  [formatPlanPercent(0.5), '50%'],
  [formatPlanPercent(2.5), '250%'],
])('%s is shown as %s', (shown, expected) => expect(shown).toBe(expected));
