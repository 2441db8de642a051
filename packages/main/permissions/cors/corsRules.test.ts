/*
 * Makes sure that malformed CORS rules are refused with the code InvalidParameter and a message
 * that names what is wrong.
 */
import { expect, test } from 'vitest';
import { requireCorsRules } from './corsRules.ts';

const rule = { AllowedMethods: ['GET'], AllowedOrigins: ['*'] };

// A lone rule fails because it is in no list, and one null spoils a list whose other rule is
// sound.
test.each([
  [undefined, 'CORS rules must be a list of records.'],
  [rule, 'CORS rules must be a list of records.'],
  [[rule, null], 'CORS rules must be a list of records.'],
  [[rule, { ...rule, AllowedOrigins: '*' }], 'AllowedOrigins of a CORS rule must be a list of texts.'],
  [
    [{ ...rule, ExposedHeaders: ['etag'] }],
    'A CORS rule has no "ExposedHeaders". It consists of AllowedHeaders, AllowedMethods, AllowedOrigins, ExposeHeaders, ID, MaxAgeSeconds.',
  ],
])('the rules %j are refused, as parts of them would get lost', (rules, message) => {
  expect(() => requireCorsRules(rules)).toThrow(
    expect.objectContaining({ code: 'InvalidParameter', message }),
  );
});
