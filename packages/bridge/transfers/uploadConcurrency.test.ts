import { expect, it } from 'vitest';
import { determineUploadConcurrency } from './uploadConcurrency.ts';

it.each([
  [0, 5_242_880, 4],
  [5_242_881, 5_242_880, 4],
  [104_857_600, 5_242_880, 4],
  [104_857_601, 8_388_608, 6],
  [1_073_741_825, 16_777_216, 8],
  [5_368_709_121, 33_554_432, 8],
  [53_687_091_201, 67_108_864, 8],
  [671_088_640_000, 67_108_864, 8],
  [671_088_640_001, 67_108_865, 7],
  [1_099_511_627_776, 109_951_163, 4],
  [4_398_046_511_104, 439_804_652, 1],
  [6_000_000_000_000, 600_000_000, 1],
])('sends %i bytes in parts of %i, %i at once', (fileSize, partSize, queueSize) => {
  expect(determineUploadConcurrency(fileSize)).toEqual({ partSize, queueSize });
  expect(Math.ceil(fileSize / partSize)).toBeLessThanOrEqual(10_000);
});
