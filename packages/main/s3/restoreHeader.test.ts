/*
 * Checks how the text of a restore header is read, and how the resulting state, the storage class
 * and the archive status together decide whether an object counts as archived.
 */
import { expect, it } from 'vitest';
import { isObjectArchived, parseRestoreHeader } from './restoreHeader.ts';

const date = 'Wed, 21 Oct 2026 07:28:00 GMT';
const restored = `ongoing-request="false", expiry-date="${date}"`;

it.each([
  [undefined, undefined],
  ['', undefined],
  [`expiry-date="${date}"`, undefined],
  ['ongoing-request="maybe"', undefined],
  ['ONGOING-REQUEST="TRUE"', { state: 'in-progress' }],
  [restored, { state: 'restored', expiresAt: date }],
  ['ongoing-request="false"', { state: 'not-restored' }],
  ['ongoing-request="false", expiry-date=""', { state: 'not-restored' }],
])('reads %j', (header, restore) => {
  expect(parseRestoreHeader(header)).toEqual(restore);
});

// A finished restore opens DEEP_ARCHIVE but not INTELLIGENT_TIERING, where a non-empty archive
// status decides. A restore under way means archived whatever the class, even without one.
it.each([
  [{}, false],
  [{ StorageClass: 'GLACIER_IR' }, false],
  [{ StorageClass: 'GLACIER' }, true],
  [{ StorageClass: 'DEEP_ARCHIVE', Restore: 'ongoing-request="false"' }, true],
  [{ StorageClass: 'DEEP_ARCHIVE', Restore: restored }, false],
  [{ Restore: 'Ongoing-Request="True"' }, true],
  [{ StorageClass: 'INTELLIGENT_TIERING', ArchiveStatus: '' as 'ARCHIVE_ACCESS' }, false],
  [{ StorageClass: 'INTELLIGENT_TIERING', ArchiveStatus: 'ARCHIVE_ACCESS', Restore: restored }, true],
] as const)('%j: %s', (head, archived) => {
  expect(isObjectArchived(head)).toBe(archived);
});
