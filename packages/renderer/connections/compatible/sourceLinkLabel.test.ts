/*
 * Checks that a documentation address shrinks to its host and last page name, and that text which
 * is no address stays unchanged.
 */
import { expect, test } from 'vitest';
import { sourceLinkLabel } from './sourceLinkLabel.ts';

test.each([
  ['https://docs.example.com/s3/compatibility.HTML?x=1', 'docs.example.com/…/compatibility'],
  ['https://docs.example.com/s3/compatibility/', 'docs.example.com/…/compatibility'],
  ['https://docs.example.com/', 'docs.example.com'],
  ['the manual', 'the manual'],
])('%s reads %s', (address, label) => {
  expect(sourceLinkLabel(address)).toBe(label);
});
