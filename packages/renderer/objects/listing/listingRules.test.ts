import { expect, test } from 'vitest';
import { retryListing } from './listingRules.ts';

test.each([
  ['ECONNRESET', true],
  ['AccessDenied', false],
  // A request that times out has taken half a minute already.
  ['TimeoutError', false],
])('after %s a listing is tried again: %s', (code, isTried) => {
  const error = Object.assign(new Error('No.'), { code });
  expect([retryListing(0, error), retryListing(1, error)]).toEqual([isTried, false]);
});
