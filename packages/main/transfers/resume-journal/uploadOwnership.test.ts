/*
 * Tests how rows of the upload journal are found, claimed and moved aside when several sign-ins
 * upload the same file to the same place. The functions change the `rows` object they are given,
 * so the calls within a test build on each other and their order matters. Rows are told apart by
 * object identity or `uploadId`, because their keys change.
 */
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { expect, it } from 'vitest';
import { claimUploadState, setObsoleteAside } from './uploadOwnership.ts';
import type { UploadStates } from './uploadStateEntry.ts';
import { makeUploadStateKey } from './uploadStateKey.ts';

const ada: Owner = { identity: 'ada', endpoint: 'aws', profileName: 'work' };
const bob: Owner = { identity: 'bob', endpoint: 'aws', profileName: 'home' };
const film = { bucketName: 'b', s3Key: 'k', filePath: '/tmp/x' };
/**
 * Every piece follows its own length: `/tmp/x` has 6 characters.
 */
const filmKey = '1:b1:k6:/tmp/x';

it('gives every upload a key that no other has', () => {
  expect(makeUploadStateKey('b', 'k', '/tmp/y/..//x/')).toBe(filmKey);
  // Simply joined, both would read `b1:k/x`; the lengths keep them apart.
  expect(makeUploadStateKey('b', '1:k', '/x')).not.toBe(makeUploadStateKey('b1', ':k', '/x'));
});

it('finds a row under an older key, and keeps that of a stranger for the stranger', () => {
  const adas = { ...film, uploadId: 'of Ada', identity: 'ada', endpoint: 'aws' };
  // This row names no identity and is Bob's through its profile. Its path differs in spelling but
  // resolves to the same file.
  const bobs = { ...film, filePath: '/tmp/./x', uploadId: 'of Bob', profileName: 'home' };
  const rows: UploadStates = { [filmKey]: adas, 'b::k': bobs, other: { ...bobs, s3Key: 'other' } };

  // Ada's row moves to `1:b1:k6:/tmp/x#of Ada`, and Bob's comes from `b::k` to the current key.
  // The same call again finds it there and moves nothing.
  expect(claimUploadState(rows, film, bob)).toEqual({ stateKey: filmKey, entry: bobs, changed: true });
  expect(claimUploadState(rows, film, bob)).toEqual({ stateKey: filmKey, entry: bobs, changed: false });
  expect(rows[filmKey]).toBe(bobs);
  expect(Object.values(rows)).toHaveLength(3);

  expect(claimUploadState(rows, film, ada)).toEqual({ stateKey: filmKey, entry: adas, changed: true });
  // Eve has no row, yet Ada's must leave the current key, hence `changed` without an entry.
  expect(claimUploadState(rows, film, { ...ada, identity: 'eve', profileName: null })).toMatchObject({
    entry: undefined,
    changed: true,
  });
  expect(new Set(Object.values(rows))).toEqual(new Set([adas, bobs, rows.other]));
  expect(rows[filmKey]).toBeUndefined();
});

it('makes way for a new upload, but not with what is paused, edited, or of somebody else', () => {
  const adas = { ...film, identity: 'ada', endpoint: 'aws' };
  const rows: UploadStates = {
    [filmKey]: { ...adas, uploadId: 'cancelled', canceled: true },
    other: { ...adas, filePath: '/tmp/other', uploadId: 'interrupted', status: 'uploading' },
    paused: { ...adas, filePath: '/tmp/paused', uploadId: 'paused', status: 'paused' },
    edited: { ...adas, filePath: '/tmp/edited', uploadId: 'edited', origin: 'edit-in-place' },
    bobs: { ...adas, filePath: '/tmp/bob', uploadId: 'of Bob', identity: 'bob' },
    elsewhere: { ...adas, s3Key: 'other', uploadId: 'elsewhere', canceled: true },
  };
  const idsOf = (some: Iterable<{ uploadId: string }>) => Array.from(some, ({ uploadId }) => uploadId);
  const all = idsOf(Object.values(rows)).sort();
  // The first goes because it is cancelled, the second because it is another file's interrupted
  // upload to the same object.
  expect(idsOf(setObsoleteAside(rows, film, ada))).toEqual(['cancelled', 'interrupted']);
  expect(idsOf(Object.values(rows)).sort()).toEqual(all);
  // A cancelled row set aside is not found again, so the new upload starts without an entry.
  expect(claimUploadState(rows, film, ada)).toEqual({ stateKey: filmKey, entry: undefined, changed: false });
});
