/*
 * Checks that formatting changes nothing but whitespace, against `JSON.stringify` where that loses
 * nothing and against a literal where it would.
 */
import { expect, test } from 'vitest';
import { prettyJson } from './prettyJson.ts';

test('only the blanks between the parts change', () => {
  const value = { a: ['x: [1, 2]', ' {\\"} ', [], {}, [{ b: null }]], c: { d: -1.5, e: true }, f: '' };
  const pretty = JSON.stringify(value, null, 2);
  expect(prettyJson(JSON.stringify(value))).toBe(pretty);
  expect(prettyJson(`\n${JSON.stringify(value, null, '\t ').replace('[]', '[ \n]')} `)).toBe(pretty);
  // Parsing and writing this anew would round the long number, merge the two `n` and undo the
  // escapes.
  expect(prettyJson('{"n":12345678901234567890,"n":1.0,"\\u0041":"\\/"}')).toBe(
    '{\n  "n": 12345678901234567890,\n  "n": 1.0,\n  "\\u0041": "\\/"\n}',
  );
  expect(prettyJson(' {"a": ')).toBe(' {"a": ');
});
