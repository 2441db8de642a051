/*
 * Holds the default thresholds for finding leaks and turns unchecked input into a full set of
 * them. Each number falls back to its default or is rounded and kept within bounds. The transition
 * target is settled first, because the least age allowed depends on it.
 */
import type { DetectionOptions } from '@corvane/bridge/money-leaks/report.ts';
import { numberWithin } from '../../requests/inputs.ts';
import { GIB } from './prices.ts';

export const DEFAULT_DETECTION_OPTIONS: DetectionOptions = {
  standardAgeDays: 90,
  transitionTarget: 'INTELLIGENT_TIERING',
  abandonedMultipartDays: 7,
  noncurrentDays: 30,
  minNoncurrentBytes: GIB,
  minExpiredDeleteMarkers: 100,
  minStandardBytes: 10 * GIB,
  logExpirationDays: 90,
  minEgressBytes: 10 * GIB,
};

const tenYears = 3650;
const hundredYears = 36_500;

/** Makes what the window has sent into options within their bounds. What is no number gets its default. */
export function normalizeDetectionOptions(sent: unknown): DetectionOptions {
  // Null and undefined both become an empty object, so all options get their defaults.
  const input = (sent ?? {}) as Record<keyof DetectionOptions, unknown>;
  // Any other value, such as 'GLACIER', falls back without an error.
  const transitionTarget = input.transitionTarget === 'STANDARD_IA' ? 'STANDARD_IA' : 'INTELLIGENT_TIERING';
  // `Number.isFinite` converts nothing, so the text '5' and Infinity both give the default. A sent
  // 0.4 rounds to 0 and is then raised to a least value of 1.
  const read = (name: Exclude<keyof DetectionOptions, 'transitionTarget'>, least: number, most: number) =>
    numberWithin(
      least,
      most,
      Math.round,
    )(Number.isFinite(input[name]) ? input[name] : undefined, DEFAULT_DETECTION_OPTIONS[name]);
  return {
    // S3 takes nothing earlier into Standard-IA.
    standardAgeDays: read('standardAgeDays', transitionTarget === 'STANDARD_IA' ? 30 : 1, tenYears),
    transitionTarget,
    abandonedMultipartDays: read('abandonedMultipartDays', 1, tenYears),
    noncurrentDays: read('noncurrentDays', 1, hundredYears),
    minNoncurrentBytes: read('minNoncurrentBytes', 0, Number.MAX_SAFE_INTEGER),
    minExpiredDeleteMarkers: read('minExpiredDeleteMarkers', 1, 10_000_000),
    minStandardBytes: read('minStandardBytes', 0, Number.MAX_SAFE_INTEGER),
    logExpirationDays: read('logExpirationDays', 1, hundredYears),
    minEgressBytes: read('minEgressBytes', 0, Number.MAX_SAFE_INTEGER),
  };
}
