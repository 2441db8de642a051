/*
 * Checks the host for Regions with a hyphen and with a dot, and that each address built is
 * recognised again once parsed.
 */
import { expect, test } from 'vitest';
import { isWebsiteUrl, websiteUrl } from './websiteUrl.ts';

test.each([
  ['eu-west-1', 's3-website-eu-west-1.amazonaws.com'],
  ['us-gov-west-1', 's3-website-us-gov-west-1.amazonaws.com'],
  ['us-gov-east-1', 's3-website.us-gov-east-1.amazonaws.com'],
  ['us-east-2', 's3-website.us-east-2.amazonaws.com'],
])('a website in %s is at %s', (region, host) => {
  expect(websiteUrl('shop', region)).toBe(`http://shop.${host}`);
  expect(isWebsiteUrl(new URL(`http://shop.${host}`))).toBe(true);
});
