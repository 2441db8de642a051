/*
 * Checks which message `corsFault` gives for a text, with `undefined` for one that may be sent.
 */
import { expect, test } from 'vitest';
import { corsFault } from './corsFault.ts';

// For `[{]` only the prefix and some text after it are required.
test.each([
  [' \n', 'CORS configuration cannot be empty.'],
  ['[{]', expect.stringMatching(/^Invalid JSON: ./)],
  ['[{"ID":"a","ID":"b"}]', 'Invalid JSON: "ID" stands twice in the same object.'],
  ['{"AllowedMethods":["GET"]}', 'CORS configuration must be an array of rules.'],
  ['null', 'CORS configuration must be an array of rules.'],
  ['[]', undefined],
  ['[{"AllowedMethods":["GET"],"AllowedOrigins":["*"]}]', undefined],
])('tells what is wrong with %j', (text, fault) => {
  // `toBe` would compare the `stringMatching` matcher by identity and fail.
  expect(corsFault(text)).toEqual(fault);
});
