/*
 * Feeds hand-made failure replies to the formatter and compares the whole message: first objects
 * that were refused one by one, then a request that failed as a whole.
 */
import { expect, test } from 'vitest';
import { formatDeleteObjectsError } from './formatDeleteObjectsError.ts';

const denied = (key: string) => ({ key, code: 'AccessDenied', message: 'Access Denied.' });
/**
 * Begins with a space because it follows directly on the period of the reason.
 */
const hint = (objects: string) =>
  ` The profile needs s3:DeleteObject on ${objects} (s3:DeleteObjectVersion for specific versions).`;

// Where `deleted` is undefined, the default applies: 5 requested less 2 errors makes 3 deleted,
// hence "2 of 5".
test.each([
  ['one object', [denied('a')], 1, undefined, `a: Access Denied (AccessDenied).${hint('this object')}`],
  [
    'two of five',
    [denied('a'), { key: 'b', code: 'InternalError' }],
    5,
    undefined,
    `2 of 5 objects weren't deleted. a (and 1 more): Access Denied (AccessDenied).${hint('these objects')}`,
  ],
  // The first thousand went, and the last five hundred were not tried.
  [
    'one in the second group',
    [{ key: 'x', message: 'Try later.' }],
    2_500,
    1_999,
    "501 of 2,500 objects weren't deleted. x: Try later.",
  ],
])('says why %s stayed', (_, errors, requested, deleted, message) => {
  expect(formatDeleteObjectsError({ success: false, errors }, requested, deleted)).toBe(message);
});

// With nothing deleted yet there is no progress to tell, so the server's words stand alone.
test('says how far it came before a request failed as a whole', () => {
  const reply = { success: false, error: 'The server is gone.' } as const;
  expect(formatDeleteObjectsError(reply, 2_500, 0)).toBe('The server is gone.');
  expect(formatDeleteObjectsError(reply, 2_500, 1_000)).toBe(
    'Stopped after 1,000 of 2,500 objects. The server is gone.',
  );
});
