/*
 * Checks how an unchecked patch is tidied into the form used for a metadata rewrite, which input
 * is refused and with what message, and where the size limit lies.
 */
import { expect, test } from 'vitest';
import { normalizeMetadataPatch } from './metadataPatch.ts';

test('brings a patch into the form that S3 takes', () => {
  const patch = {
    mode: 'merge',
    userMetadata: { 'X-Team ': 7, note: ' as is ', list: ['a', { b: true }], none: null, TWICE: 1, twice: 2 },
    contentType: ' text/plain ',
    cacheControl: '  ',
  };
  // toEqual passes over keys that are undefined, so the blank cacheControl may come back as
  // undefined and still match.
  expect(normalizeMetadataPatch(patch)).toEqual({
    mode: 'merge',
    userMetadata: { 'x-team': '7', note: ' as is ', list: '["a",{"b":true}]', none: '', twice: '2' },
    contentType: 'text/plain',
  });
  expect(normalizeMetadataPatch({ mode: 'replace' })).toEqual({ mode: 'replace', userMetadata: {} });
});

const wrongMode = 'Metadata mode must be merge or replace';
const noRecord = 'Custom metadata must be an object';

// toThrow looks for the text within the message, so the last row needs only the start of the key,
// up to its line break.
test.each([
  [undefined, wrongMode],
  [{ mode: 'MERGE' }, wrongMode],
  [{ mode: 'merge', userMetadata: 'a=b' }, noRecord],
  [{ mode: 'merge', userMetadata: [] }, noRecord],
  [{ mode: 'merge', userMetadata: { _x: '' } }, 'Invalid custom metadata key: _x'],
  [{ mode: 'merge', userMetadata: { ' a/b': '' } }, 'Invalid custom metadata key:  a/b'],
  [{ mode: 'merge', userMetadata: { 'a\r\nb': '' } }, 'Invalid custom metadata key: a'],
])('refuses %j', (patch, reason) => {
  expect(() => normalizeMetadataPatch(patch)).toThrow(reason);
});

test('counts the bytes of keys and values', () => {
  const withValue = (value: string) => () =>
    normalizeMetadataPatch({ mode: 'merge', userMetadata: { ab: value } });
  // Two bytes for the key ab and 1023 × 2 for the value make 2048, which still passes. One more
  // letter makes 2049.
  expect(withValue('é'.repeat(1023))).not.toThrow();
  expect(withValue(`${'é'.repeat(1023)}a`)).toThrow("Custom metadata exceeds S3's 2 KB user-metadata limit");
});
