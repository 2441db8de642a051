/*
 * Two tables pin down when an object's ETag and noted MD5 prove its bytes, and when it still
 * counts as the one last synced. Each row's object goes straight to the function under test,
 * without network or disk.
 */
import { expect, it } from 'vitest';
import type { ObjectHead } from '../../s3/findObject.ts';
import { isStillSynced, remoteBytesProvablyMatch } from './objectIdentity.ts';

/**
 * Hex digits of an MD5's length, so that a plain ETag of them can be read as one.
 */
const md5 = 'a'.repeat(32);
const other = 'b'.repeat(32);
/**
 * With this encryption an ETag is no MD5 of the content, so only the note can prove anything.
 */
const kms = { ServerSideEncryption: 'aws:kms' } as const;

/** An object of 5 bytes with an ETag, and an MD5 that a sync has noted. */
const object = (eTag: string, noted?: string, more: Partial<ObjectHead> = {}): ObjectHead => ({
  $metadata: {},
  ETag: `"${eTag}"`,
  ContentLength: 5,
  Metadata: noted ? { 'content-md5': noted } : {},
  ...more,
});

// All evidence must agree, and there must be some: `other-2` leaves just the note, while a plain
// `other` contradicts it.
it.each<[string, boolean, ObjectHead]>([
  ['its ETag', true, object(md5)],
  ['an ETag in capitals', true, object(md5.toUpperCase())],
  ['what was noted, beside the ETag of an upload in parts', true, object(`${other}-2`, md5)],
  ['what was noted, beside the ETag of an encrypted object', true, object(other, md5, kms)],
  ['no ETag of an upload in parts', false, object(`${md5}-2`)],
  ['no ETag of an encrypted object', false, object(md5, undefined, kms)],
  [
    'no ETag of an object with a key of its own',
    false,
    object(md5, undefined, { SSECustomerAlgorithm: 'AES256' }),
  ],
  ['no ETag that contradicts what was noted', false, object(other, md5)],
  ['no note that contradicts the ETag', false, object(md5, other)],
  ['not another length', false, object(md5, md5, { ContentLength: 6 })],
])('takes for a proof of the same bytes: %s', (_, isProof, found) => {
  expect(remoteBytesProvablyMatch(found, md5, 5)).toBe(isProof);
});

// The last value is the cached ETag. With `x-1` cached, `y-1` casts doubt on a note equal to the
// cached MD5; with none cached, the same note suffices.
it.each<[string, boolean, ObjectHead, string?]>([
  ['has the ETag that it had', true, object('x-1'), 'x-1'],
  ['has that ETag without quotes', true, object('x-1', undefined, { ETag: 'x-1' }), '"x-1"'],
  ['was written anew with the same bytes', true, object(md5), 'x-1'],
  ['was synced by an earlier version, which kept no ETag', true, object('x-1', md5)],
  ['has got other bytes', false, object(other), md5],
  ['has got bytes that nobody can tell, and kept its metadata', false, object('y-1', md5), 'x-1'],
  ['has got encrypted bytes, and kept its metadata', false, object(other, md5, kms), 'x-1'],
])('tells whether an object is the synced one when it %s', (_, isSame, found, eTag) => {
  expect(isStillSynced(found, { size: 5, mtimeMs: 1, md5, eTag })).toBe(isSame);
});
