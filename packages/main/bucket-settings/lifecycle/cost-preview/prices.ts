/** The day of the prices below: AWS's list prices in US East (N. Virginia), in dollars. */
export const PRICE_CAPTURE_DATE = '2026-08-21';

/** What AWS counts as a gigabyte of storage. */
export const GIB = 1024 ** 3;

export const STORAGE_GB_MONTH_US_EAST = new Map([
  ['STANDARD', 0.023],
  ['STANDARD_IA', 0.0125],
  ['INTELLIGENT_TIERING', 0.023],
  ['ONEZONE_IA', 0.01],
  ['GLACIER_IR', 0.004],
  ['GLACIER', 0.0036],
  ['DEEP_ARCHIVE', 0.00099],
]);

export const TRANSITION_PER_1000_US_EAST = new Map([
  ['STANDARD_IA', 0.01],
  ['INTELLIGENT_TIERING', 0.01],
  ['ONEZONE_IA', 0.01],
  ['GLACIER_IR', 0.02],
  ['GLACIER', 0.03],
  ['DEEP_ARCHIVE', 0.05],
]);

/** For how many days an object is paid for, even when it goes earlier. */
export const MINIMUM_DURATION_DAYS = new Map([
  ['STANDARD_IA', 30],
  ['ONEZONE_IA', 30],
  ['GLACIER_IR', 90],
  ['GLACIER', 90],
  ['DEEP_ARCHIVE', 180],
]);
