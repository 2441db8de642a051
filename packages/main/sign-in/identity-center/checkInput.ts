/*
 * Turns untyped input into trimmed strings that the sign-in can use, or throws a message for the
 * user. Anything but a string counts as empty, which each check refuses.
 */
import { checkAwsRegionName } from '../../connections/index.ts';

export function checkStartUrl(value: unknown): string {
  const startUrl = textOf(value);
  // `URL.parse` gives null for malformed text instead of throwing, so both cases end in one
  // message.
  if (URL.parse(startUrl)?.protocol !== 'https:') {
    throw new Error('Invalid SSO start URL. Must be a valid https:// URL.');
  }
  return startUrl;
}

export function checkRegion(value: unknown): string {
  const region = textOf(value);
  if (!region) throw new Error('Region is required');
  checkAwsRegionName(region);
  return region;
}

export function checkAccountId(value: unknown): string {
  const accountId = textOf(value);
  if (!/^\d{12}$/.test(accountId)) throw new Error('Invalid account ID. Must be a 12-digit string.');
  return accountId;
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}
