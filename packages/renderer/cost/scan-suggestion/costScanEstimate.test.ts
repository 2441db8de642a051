/*
 * Checks the wording of the scan estimate, from the default limits and from given maximums.
 */
import { expect, it } from 'vitest';
import { costScanEstimateText, estimateCostScan } from './costScanEstimate.ts';

/**
 * Groups digits by the locale of the machine, as the code does.
 */
const grouped = (count: number) => count.toLocaleString();

it('prices the scan that is suggested', () => {
  expect(costScanEstimateText(estimateCostScan())).toBe(
    `≈ ${grouped(2000)} requests and ${grouped(3400)} CloudWatch metrics, up to $0.09`,
  );
});

// Above a cent the price rounds up, so 0.011 becomes $0.02.
it.each([
  [undefined, 'cost shown in the review'],
  [0, '$0.00'],
  [0.009, 'under $0.01'],
  [0.011, 'up to $0.02'],
])('says of at most %s dollars "%s"', (maximumUsd, ending) => {
  expect(costScanEstimateText({ requests: 5, metrics: 0, maximumUsd })).toBe(`≈ 5 requests, ${ending}`);
});
