/*
 * Checks the label for an unknown Region, a compatible server and no usage, and the parts of the
 * cost for two storage classes together.
 */
import { expect, test } from 'vitest';
import { describeThumbnailUsage } from './describeThumbnailUsage.ts';
import { addThumbnailUsage, EMPTY_THUMBNAIL_USAGE } from './thumbnailUsage.ts';

const MiB = 1024 ** 2;

test('the usage is told with its price, by storage class', () => {
  const of = (storageClass: string, requests: number, bytes: number, usage = EMPTY_THUMBNAIL_USAGE) =>
    addThumbnailUsage(usage, storageClass, { thumbnails: 1, requests, bytes });
  const describe = (usage: typeof EMPTY_THUMBNAIL_USAGE, region: string) =>
    describeThumbnailUsage({ usage, region });

  expect(describe(of('', 2, MiB), 'nowhere-1').label).toBe('2 GETs · 1.0 MB · est price unavailable');
  expect(describe(of('', 2, MiB), '').label).toBe('2 GETs · 1.0 MB');
  expect(describe(EMPTY_THUMBNAIL_USAGE, 'us-east-1').label).toBe('0 GETs · 0 MB · est $0');
  const { label, ...cost } = describe(
    of('GLACIER_IR', 1000, 1024 * MiB, of('STANDARD', 1000, 1024 * MiB)),
    'us-east-1',
  );
  expect(label).toBe('2,000 GETs · 2,048 MB · est $0.23');
  // The 1,000 GLACIER_IR requests cost 25 times as much as the 1,000 STANDARD ones, which makes 26
  // parts. With 0.03 and 0.18 the sum is 0.2204, which the label rounds up to $0.23.
  expect(cost.requestsUsd).toBeCloseTo(0.0004 * 26);
  expect(cost.retrievalUsd).toBeCloseTo(0.03);
  expect(cost.transferUsd).toBeCloseTo(0.18);
});
