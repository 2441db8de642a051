import { expect, test } from 'vitest';
import { withLineEndsOf, withPlainLineEnds } from './lineEnds.ts';

test.each([
  ['a\nb\n', 'a\nB\nc\n', 'a\nB\nc\n'],
  ['a\r\nb\r\n', 'a\nB\nc\n', 'a\r\nB\r\nc\r\n'],
  ['a\rb', 'a\nb\nc', 'a\rb\rc'],
  ['a', 'a\nb', 'a\nb'],
  ['', '\n', '\n'],
  // Of several kinds, each line keeps its own, wherever it has gone and whatever has become of it.
  ['a\r\nb\nc\r\nd', 'new\na\nb\nc\nd\nlast', 'new\r\na\r\nb\nc\r\nd\r\nlast'],
  ['a\r\nb\nc\r\nd\n', 'b\nd', 'b\nd'],
  ['a\r\nb\nc\r\n', 'a\nB\nnew\nc\n', 'a\r\nB\nnew\r\nc\r\n'],
  ['a\r\n\n\nb\r\n\r\n', 'a\n\n\nB\n\n', 'a\r\n\n\nB\r\n\r\n'],
])('writes %j, edited to %j, as %j', (before, edited, expected) => {
  expect(withLineEndsOf(before, edited)).toBe(expected);
  expect(withLineEndsOf(before, withPlainLineEnds(before))).toBe(before);
});
