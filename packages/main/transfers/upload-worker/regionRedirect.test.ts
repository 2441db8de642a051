/*
 * Table test of decideRedirect: each row gives a failure, the current Region and whether the
 * upload has moved before, and the whole decision object is compared.
 */
import { expect, it } from 'vitest';
import { decideRedirect } from './regionRedirect.ts';

/**
 * The second-redirect row uses this error too: it names a Region other than us-east-1, so only
 * hasRedirected can make that answer "no-redirect".
 */
const inEurope = { name: 'PermanentRedirect', Region: 'eu-west-1' };
const toEurope = { kind: 'redirect', newRegion: 'eu-west-1' };
const stay = { kind: 'no-redirect' };

it.each([
  ['an error of another Region', inEurope, 'us-east-1', false, toEurope],
  ['no Region so far', inEurope, '', false, toEurope],
  [
    'the Region in a header',
    { $response: { headers: { 'x-amz-bucket-region': 'eu-west-1' } } },
    'us-east-1',
    false,
    toEurope,
  ],
  ['the same Region in capitals', inEurope, 'EU-West-1', false, stay],
  ['an error without a Region', new Error('no'), 'us-east-1', false, stay],
  ['a second redirect', inEurope, 'us-east-1', true, stay],
])('decides on %s', (_, error, currentRegion, hasRedirected, decision) =>
  expect(decideRedirect({ error, currentRegion, hasRedirected })).toEqual(decision),
);
