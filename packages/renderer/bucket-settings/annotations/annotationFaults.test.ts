/*
 * Pins the exact messages of the two validators and the byte counts at which they begin to refuse.
 */
import { expect, test } from 'vitest';
import { validateAnnotationContent, validateAnnotationName } from './annotationFaults.ts';

// Limits count bytes, not characters: 256 "é" of 2 bytes and 128 foxes of 4 both make 512, and one
// "x" more is refused.
test.each([
  ['', 'Enter a name.'],
  [' a', 'Names cannot start or end with spaces.'],
  ['AWS:x', 'Names cannot start with "aws" or "s3".'],
  ['S3', 'Names cannot start with "aws" or "s3".'],
  ['a\tb', 'Names cannot contain control characters.'],
  ['é'.repeat(256), undefined],
  [`${'é'.repeat(256)}x`, 'Names are limited to 512 bytes.'],
  ['notes', 'An annotation with this name exists. Edit it instead.'],
  ['edited', undefined],
  ['🦊'.repeat(128), undefined],
  [`${'🦊'.repeat(128)}x`, 'Names are limited to 512 bytes.'],
  ['__proto__', undefined],
])('the name %j: %s', (name, fault) =>
  expect(validateAnnotationName(name, ['notes', 'edited'], 'edited')).toBe(fault),
);

// 349,525 "€" of 3 bytes make 1,048,575, one below the limit; "xy" takes them one above it.
test.each([
  ['', 'Content cannot be empty.'],
  ['€'.repeat(349_525), undefined],
  [`${'€'.repeat(349_525)}xy`, 'Content is 1,048,577 bytes; the limit is 1,048,576 bytes (1 MiB).'],
])('the content of case %#', (content, fault) => expect(validateAnnotationContent(content)).toBe(fault));
