/*
 * Checks which storage classes and restore states make an object count as archived.
 */
import { expect, it } from 'vitest';
import { isObjectArchived } from './isObjectArchived.ts';

const restored = 'ongoing-request="false", expiry-date="Fri, 21 Dec 2026 00:00:00 GMT"';

// A finished restore counts only with an expiry date, so ongoing-request="false" alone leaves a
// DEEP_ARCHIVE object archived.
it.each([
  [{}, false],
  [{ StorageClass: 'GLACIER_IR' }, false],
  [{ StorageClass: 'GLACIER' }, true],
  [{ StorageClass: 'DEEP_ARCHIVE', Restore: 'ongoing-request="false"' }, true],
  [{ StorageClass: 'DEEP_ARCHIVE', Restore: restored }, false],
  [{ Restore: 'ongoing-request="true"' }, true],
  [{ StorageClass: 'INTELLIGENT_TIERING' }, false],
  [{ StorageClass: 'INTELLIGENT_TIERING', ArchiveStatus: 'ARCHIVE_ACCESS' }, true],
] as const)('%j: %s', (head, archived) => {
  expect(isObjectArchived(head)).toBe(archived);
});
