/*
 * Checks that parseWholeJson returns what JSON.parse does, or throws where a repeated name or a
 * number's digits would get lost.
 */
import { expect, test } from 'vitest';
import { parseWholeJson } from './wholeJson.ts';

test.each([
  '{"a": {"a": "}", "b\\"": ["a", ":", "{\\"a\\":1,\\"a\\":2}"]}, "b": [{"a": -1.5e3}, {"a": 123456789012}]}',
  '["12345678901234567890"]',
  '[0.30000000000000004, -0.0, 1E-7, 1.50e3, 0.00000012, 12345678901234567000]',
  'null',
])('%s is read', (text) => {
  expect(parseWholeJson(text)).toEqual(JSON.parse(text));
});

// Names are compared once parsed, so the escaped one equals "b"; the nested "b" belongs to another
// object.
test.each([
  ['{"a": {"b": 1, "c": {"b": 2}, "\\u0062" : 3}}', '"\\u0062" stands twice in the same object.'],
  ['[12345678901234567890]', /^12345678901234567890 has too many digits\./],
  ['[0.12345678901234567890123]', /too many digits/],
  ['[1e999]', /too many digits/],
  ['{"a": }', /./],
])('%s is refused, as some of it would get lost', (text, message) => {
  expect(() => parseWholeJson(text)).toThrow(message);
});
