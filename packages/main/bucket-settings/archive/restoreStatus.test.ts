/*
 * Pairs fields of a HeadObject answer with the whole status that restoreStatusOf must make of
 * them, texts included, so that a changed wording fails here as well.
 */
import { expect, it } from 'vitest';
import { restoreStatusOf } from './restoreStatus.ts';

const date = 'Wed, 21 Oct 2026 07:28:00 GMT';
const restored = `ongoing-request="false", expiry-date="${date}"`;
/**
 * A restore that is over and names no expiry date: on INTELLIGENT_TIERING without an
 * ArchiveStatus, it has to end as the active tier, not as "restored".
 */
const isOver = 'ongoing-request="false"';
const tiered = { StorageClass: 'INTELLIGENT_TIERING' } as const;
const instant = 'Glacier Instant Retrieval is accessed directly; no Restore call is needed.';
const others =
  'restore only applies to GLACIER, DEEP_ARCHIVE, or INTELLIGENT_TIERING (in archive sub-tiers).';
const active = 'This Intelligent-Tiering object is in an active access tier; restore is not required.';
const notGlacier = (reason: string) => ({ state: 'not-glacier', reason });

// The first row has no StorageClass and so counts as STANDARD; its Restore header must not matter,
// as the class is looked at before the header.
it.each([
  [{ Restore: restored }, notGlacier(`Object is in storage class "STANDARD" — ${others}`)],
  [{ StorageClass: 'GLACIER_IR' }, notGlacier(`Object is in storage class "GLACIER_IR" — ${instant}`)],
  [{ StorageClass: 'GLACIER' }, { state: 'not-restored' }],
  [{ StorageClass: 'DEEP_ARCHIVE', Restore: 'ongoing-request="true"' }, { state: 'in-progress' }],
  [
    { StorageClass: 'DEEP_ARCHIVE', Restore: restored },
    { state: 'restored', expiresAt: date },
  ],
  [tiered, notGlacier(active)],
  [{ ...tiered, Restore: isOver }, notGlacier(active)],
  [{ ...tiered, Restore: 'ongoing-request="true"' }, { state: 'in-progress' }],
  [{ ...tiered, ArchiveStatus: 'ARCHIVE_ACCESS' }, { state: 'not-restored' }],
  [
    { ...tiered, ArchiveStatus: 'ARCHIVE_ACCESS', Restore: restored },
    { state: 'restored', expiresAt: date },
  ],
] as const)('%j', (head, status) => {
  expect(restoreStatusOf(head)).toEqual(status);
});
