import { expect, test } from 'vitest';
import { corsFault } from './corsFault.ts';

test.each([
  [' \n', 'CORS configuration cannot be empty.'],
  ['[{]', expect.stringMatching(/^Invalid JSON: ./)],
  ['{"AllowedMethods":["GET"]}', 'CORS configuration must be an array of rules.'],
  ['null', 'CORS configuration must be an array of rules.'],
  ['[]', undefined],
  ['[{"AllowedMethods":["GET"],"AllowedOrigins":["*"]}]', undefined],
])('tells what is wrong with %j', (text, fault) => {
  expect(corsFault(text)).toEqual(fault);
});
