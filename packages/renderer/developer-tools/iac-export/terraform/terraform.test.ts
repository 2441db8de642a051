/*
 * Checks that `quote` escapes template marks, quotes, backslashes and control characters to the
 * exact spelling expected in a Terraform text.
 */
import { expect, it } from 'vitest';
import { quote } from './hcl.ts';

// Read back by Terraform itself.
it.each([
  ['${aws:username}', '"$${aws:username}"'],
  ['%{if}', '"%%{if}"'],
  ['$${a}', '"\\u0024$${a}"'],
  ['%${a}', '"\\u0025$${a}"'],
  ['$ and %', '"$ and %"'],
  ['"\\\n\b', '"\\"\\\\\\n\\u0008"'],
])('writes the text %j so that nothing in it is live', (text, written) => {
  expect(quote(text)).toBe(written);
});
