/*
 * Checks the price of each operation for 1e6 objects, whose own fee then is 1 dollar, and that an
 * unknown number leaves the total unknown.
 */
import { expect, test } from 'vitest';
import { estimateBatchJobCost } from './estimateBatchJobCost.ts';

test.each([
  ['S3PutObjectTagging', 5, 6.25],
  ['S3DeleteObjectTagging', 0, 1.25],
  ['S3PutObjectCopy', 5, 6.25],
  ['S3InitiateRestoreObject', null, 1.25],
  ['LambdaInvoke', 0.2, 1.45],
] as const)('%s of a million objects', (type, operationUsd, totalUsd) => {
  const estimate = estimateBatchJobCost(type, 1e6);
  expect(estimate).toMatchObject({ jobUsd: 0.25, objectsUsd: 1, totalUsd: expect.closeTo(totalUsd, 9) });
  // 0 and null are falsy and so compared as they are; other prices may be off by rounding.
  expect(estimate.operationUsd).toEqual(operationUsd && expect.closeTo(operationUsd, 9));
  expect(estimateBatchJobCost(type, null)).toMatchObject({
    jobUsd: 0.25,
    operationUsd: null,
    totalUsd: null,
  });
});
