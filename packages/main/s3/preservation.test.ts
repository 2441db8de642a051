/*
 * Follows an object's attributes from the answer to a HEAD request into the set that is stored,
 * and on into the parameters of a write. The first test takes one head through both steps, so the
 * second works on the output of the first. The rest covers values that drop out on the way, the
 * encoding of tags and the notes for the user.
 */
import { expect, it } from 'vitest';
import {
  encodeTagging,
  preserveNotesFromHead,
  preserveOptionsFromHead,
  preserveRequestParams,
} from './preservation.ts';

it('keeps what a new version of an object can have', () => {
  // Names in the metadata are compared in lower case, so `Device-ID` goes as well as
  // `local-mtime`. The empty `ContentEncoding` drops out, but `BucketKeyEnabled: false` must
  // survive: only `undefined` and empty texts count as empty.
  const head = {
    ContentType: 'text/css',
    Metadata: { author: 'ü', 'Mirelo-Upload-Token': 't', 'Device-ID': 'd', 'local-mtime': '1' },
    StorageClass: 'GLACIER_IR',
    ServerSideEncryption: 'aws:kms',
    SSEKMSKeyId: 'key',
    BucketKeyEnabled: false,
    CacheControl: 'no-store',
    ContentDisposition: 'attachment',
    ContentEncoding: '',
    ContentLanguage: 'de',
    Expires: new Date('2030-01-01'),
    WebsiteRedirectLocation: '/new',
    ObjectLockMode: 'COMPLIANCE',
  } as const;
  const tags = [{ Key: 'a b', Value: 'x&y' }, { Key: '' }];
  const preserve = preserveOptionsFromHead(head, tags, { ACL: 'public-read' });
  expect(preserve).toEqual({
    contentType: 'text/css',
    metadata: { author: 'ü' },
    storageClass: 'GLACIER_IR',
    serverSideEncryption: 'aws:kms',
    sseKmsKeyId: 'key',
    bucketKeyEnabled: false,
    cacheControl: 'no-store',
    contentDisposition: 'attachment',
    contentLanguage: 'de',
    expires: '2030-01-01T00:00:00.000Z',
    websiteRedirectLocation: '/new',
    tagging: 'a%20b=x%26y',
    acl: { ACL: 'public-read' },
  });
  // The content type is not among the request parameters, and the lock mode never enters the set.
  // `Expires` becomes ISO text and then an equal `Date` again.
  const { ContentType: _, ContentEncoding: __, ObjectLockMode: ___, ...kept } = head;
  expect(preserveRequestParams(preserve)).toEqual({
    ...kept,
    Metadata: { author: 'ü' },
    Tagging: 'a%20b=x%26y',
    ACL: 'public-read',
  });
});

it('leaves out what says nothing or cannot be kept', () => {
  // `toISOString` throws on an invalid date, so such a date has to become `undefined` first.
  expect(
    preserveOptionsFromHead({ Metadata: { 'mirelo-local-mtime': '1' }, Expires: new Date('never') }, []),
  ).toEqual({});
  expect(preserveRequestParams(undefined)).toEqual({});
  expect(
    preserveRequestParams({
      contentType: 'text/css',
      storageClass: 'DEEP_ARCHIVE',
      expires: 'never',
      metadata: {},
    }),
  ).toEqual({});
  expect(encodeTagging([{ Value: 'v' }])).toBeUndefined();
  expect(encodeTagging([{ Key: 'ü', Value: undefined }, { Key: "a-b'" }])).toBe("%C3%BC=&a-b'=");
});

const future = new Date(Date.now() + 60_000);
const lock = expect.stringMatching(/^Object Lock legal hold and retention are not copied to saved edits; /);
// A retention without an end date counts as still running; one that ended in 1970 gives no note.
it.each([
  [{ StorageClass: 'GLACIER_IR' } as const, []],
  [
    { StorageClass: 'GLACIER' } as const,
    [expect.stringContaining('the original GLACIER class needs a restore')],
  ],
  [
    { StorageClass: 'EXPRESS_ONEZONE', ObjectLockLegalHoldStatus: 'ON' } as const,
    ["Saved edits use the bucket's default storage class: EXPRESS_ONEZONE is not copied.", lock],
  ],
  [{ ObjectLockMode: 'GOVERNANCE', ObjectLockRetainUntilDate: future } as const, [lock]],
  [{ ObjectLockMode: 'GOVERNANCE' } as const, [lock]],
  [{ ObjectLockMode: 'GOVERNANCE', ObjectLockRetainUntilDate: new Date(0) } as const, []],
])('says what is not kept of %j', (head, notes) => expect(preserveNotesFromHead(head)).toEqual(notes));
