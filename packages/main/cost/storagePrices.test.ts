/*
 * Checks that a region's own price goes before the default and that unknown types have none.
 * Regions are matched by exact case, so 'US-WEST-1' gets the default 0.023 and not 0.026.
 */
import { expect, test } from 'vitest';
import { getPricePerGB } from './storagePrices.ts';

test.each([
  ['us-west-1', 'StandardStorage', 0.026],
  ['us-west-1', 'IntelligentTieringFAStorage', 0.023],
  ['sa-east-1', 'DeepArchiveStorage', 0.002],
  ['sa-east-1', 'GlacierInstantRetrievalStorage', 0.004],
  ['eu-north-1', 'StandardStorage', 0.023],
  ['US-WEST-1', 'StandardStorage', 0.023],
  [undefined, 'IntelligentTieringAIAStorage', 0.004],
  [undefined, 'IntelligentTieringDAAStorage', 0.00099],
  ['us-west-1', 'STANDARD', undefined],
  ['constructor', 'constructor', undefined],
])('in %s a gigabyte of %s costs %s', (region, type, price) => {
  expect(getPricePerGB(region, type)).toBe(price);
});
