/*
 * Checks by a table which time is told from the metadata of an object, and when there is none to
 * tell.
 */
import { expect, test } from 'vitest';
import { contentMtimeFromMetadata } from './contentMtimeFromMetadata.ts';

const iso = '2026-01-02T03:04:05.678Z';

// An empty first note still hides the second, as ?? passes over missing values only. The mtime
// 1577836800 is the start of 2020, so it loses to a later note, and without a note it counts for
// nothing.
test.each([
  [{ 'mirelo-local-mtime': String(Date.parse(iso)), 'local-mtime': '2020-01-01' }, iso],
  [{ 'local-mtime': iso }, iso],
  [{ 'mirelo-local-mtime': '', 'local-mtime': iso }, undefined],
  [{ 'mirelo-local-mtime': '0' }, undefined],
  [{ 'mirelo-local-mtime': '9'.repeat(20) }, undefined],
  [{ 'local-mtime': 'yesterday' }, undefined],
  [{ 'local-mtime': '2020-01-01', mtime: String(Date.parse(iso) / 1000) }, iso],
  [{ 'local-mtime': iso, mtime: '1577836800.123456789' }, iso],
  [{ mtime: '1577836800' }, undefined],
  [{}, undefined],
  [undefined, undefined],
])('%j tells %s', (metadata, time) => {
  expect(contentMtimeFromMetadata(metadata)).toBe(time);
});
