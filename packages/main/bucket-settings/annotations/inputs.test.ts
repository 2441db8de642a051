/*
 * Puts tables of good and bad values through the annotation input checks, calling them directly,
 * with no client. `outcome` turns a refusal into its message, so the expected value of a row can
 * be either a result or the text of a failure.
 */
import { expect, test } from 'vitest';
import { conditionOf, nameOf, newNameOf, payloadOf, targetOf } from './inputs.ts';

/**
 * The rows below override fields of this request. The bucket name has to come back trimmed, but a
 * key of a single space names a real object and has to come back untouched.
 */
const object = { bucketName: ' photos ', key: ' ' };
const target = { Bucket: 'photos', Key: ' ' };
const noBucket = 'A valid bucket name is required';
const longKey = 'Object keys are limited to 1,024 bytes';
const blanks = 'Annotation names cannot start or end with whitespace';
const reserved = 'Annotation names cannot start with "aws" or "s3"';
const unseen = 'Annotation names cannot contain control characters';
const tooLarge = 'Annotation content is 1,048,577 bytes; the limit is 1,048,576 bytes (1 MiB) per annotation';

/** What a function gives, or why it refuses. */
function outcome(work: () => unknown): unknown {
  try {
    return work();
  } catch (error) {
    // An error without this code, such as a TypeError from a broken check, fails the test here and
    // does not pass for a refusal.
    expect(error).toMatchObject({ code: 'InvalidParameter' });
    return (error as Error).message;
  }
}

// The key limit counts UTF-8 bytes, not characters: 512 times "é" is 1,024 bytes and passes, while
// 342 times "€" is 1,026 and is refused.
test.each([
  [{}, target],
  [{ versionId: ' v1 ' }, { ...target, VersionId: 'v1' }],
  [{ versionId: ' ' }, target],
  [{ versionId: 'v'.repeat(1025) }, 'Version ID is too long'],
  [{ key: 'é'.repeat(512) }, { ...target, Key: 'é'.repeat(512) }],
  [{ key: '€'.repeat(342) }, longKey],
  [{ key: '' }, 'An object key is required'],
  [{ key: 7 }, 'An object key is required'],
  [{ bucketName: 'photos/a' }, noBucket],
  [{ bucketName: undefined }, noBucket],
])('takes the object of %j', (input, expected) => {
  expect(outcome(() => targetOf({ ...object, ...(input as object) }))).toEqual(expected);
});

// After the name come the refusal on reading and the refusal on writing; undefined means that the
// name is returned unchanged. 171 times "€" is 513 bytes, one too many.
test.each([
  ['n'.repeat(512), undefined, undefined],
  ['my-aws-notes', undefined, undefined],
  ['Aws', undefined, reserved],
  ['s3 review', undefined, reserved],
  [' a', undefined, blanks],
  ['a\u00a0', undefined, blanks],
  ['a\tb', undefined, unseen],
  ['€'.repeat(171), 'Annotation names are limited to 512 bytes', 'Annotation names are limited to 512 bytes'],
  ['\ud800', 'Annotation name is not valid UTF-8', 'Annotation name is not valid UTF-8'],
  ['', 'Annotation name is required', 'Annotation name is required'],
])('finds the annotation %j, and writes it where it may be new', (name, unreadable, unwritable) => {
  expect(outcome(() => nameOf({ name }))).toBe(unreadable ?? name);
  expect(outcome(() => newNameOf({ name }))).toBe(unwritable ?? name);
});

// The title shows the index of the case, since a payload here can be a mebibyte long.
test.each([
  [' ', ' '],
  ['x'.repeat(1024 ** 2), 'x'.repeat(1024 ** 2)],
  ['x'.repeat(1024 ** 2 + 1), tooLarge],
  ['', 'Annotation content cannot be empty'],
  [7, 'Annotation content must be text'],
  ['\ud800', 'Annotation content is not valid UTF-8. Encode binary data as Base64 first.'],
])('writes a text as it is, case %#', (payload, expected) => {
  expect(outcome(() => payloadOf({ payload }).toString())).toBe(expected);
});

// A bare tag gains quotes and a blank one sets no condition. The weak tag fails on its slash and
// inner quote, which the allowed characters leave out.
test.each([
  ['"0a-2"', { ObjectIfMatch: '"0a-2"' }],
  [' 0a ', { ObjectIfMatch: '"0a"' }],
  [' ', {}],
  ['W/"0a"', 'Object ETag is not valid'],
  ['""', 'Object ETag is not valid'],
])('takes %j for the ETag of the object on screen', (objectETag, expected) => {
  expect(outcome(() => conditionOf({ objectETag }))).toEqual(expected);
});
