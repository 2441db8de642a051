/*
 * Runs the reading and saving of object texts against a test server, through the same requests as
 * the window. The tests put objects straight into the bucket with a client of their own, then read
 * or save them through the session, and look at the bucket again to see what was really stored.
 * Faults in the server stand for lost answers, missing permissions, other people's writes and
 * servers that know no conditions. A save needs the ETag of what was read, so most tests hand on
 * the one that put returned.
 */
import { brotliCompressSync, brotliDecompressSync, gunzipSync, gzipSync } from 'node:zlib';
import {
  GetObjectAclCommand,
  GetObjectCommand,
  GetObjectTaggingCommand,
  ListObjectsV2Command,
  PutBucketVersioningCommand,
  PutObjectCommand,
  type PutObjectCommandInput,
} from '@aws-sdk/client-s3';
import type { TextEdit } from '@corvane/bridge/objects/objectText.ts';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { Fault } from '../../../../test/aws/index.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestObjects } from '../testObjects.ts';

/**
 * 5,242,880 bytes, the largest text that may be read or saved.
 */
const limit = 5 * 1024 ** 2;
/**
 * The answer when somebody else writes during the save. A text that was already outdated when the
 * save began gets another message, and the current ETag with it.
 */
const conflict = {
  success: false,
  code: 'EDIT_CONFLICT',
  error: 'The object changed while saving. Reload before trying again.',
};
let session: TestObjects;
/**
 * With ObjectWriter the bucket accepts ACLs on its objects; without that, the tests that put
 * public-read could not store them.
 */
const aws = await startAwsForTests({ bucket: { Bucket: 'site', ObjectOwnership: 'ObjectWriter' } });
beforeEach(() => {
  session = new TestObjects(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

const put = async (Key: string, more: Partial<PutObjectCommandInput>) => {
  const { ETag } = await aws.client().send(new PutObjectCommand({ Bucket: 'site', Key, ...more }));
  return ETag!;
};
const get = async (Key: string) => {
  const found = await aws.client().send(new GetObjectCommand({ Bucket: 'site', Key }));
  return { ...found, content: Buffer.from(await found.Body!.transformToByteArray()) };
};
const contentOf = async (key: string) => String((await get(key)).content);
const keys = async () => {
  const { Contents = [] } = await aws.client().send(new ListObjectsV2Command({ Bucket: 'site' }));
  return Contents.map(({ Key }) => Key);
};
/**
 * A text arrives as an object that has to be read in turn, so it is turned into a string to be
 * compared. Failures have no text and pass through as they are.
 */
const read = async (key: string) => {
  const found = await session.api.tier4GetObjectTextContent({ bucketName: 'site', key });
  return 'text' in found ? { ...found, text: await found.text.text() } : found;
};
/**
 * Confirmed and without a backup unless a test says otherwise: what is in "more" comes last and
 * wins.
 */
const save = (key: string, expectedETag: string, more: Partial<TextEdit> = {}) =>
  session.api.tier4SaveObjectTextContent({
    bucketName: 'site',
    key,
    content: 'new',
    expectedETag,
    createBackup: false,
    confirm: true,
    ...more,
  });

const readOnly = expect.stringContaining('can be read here, but not edited.');
/**
 * The mark makes this FF FE, then 68 00 for h and E9 00 for é.
 */
const utf16 = Buffer.from('\uFEFFhé', 'utf16le');

describe('reading', () => {
  // Each row has the key, the object as stored, the text to be shown, the content type to be
  // reported, and whether the text is read-only. Where the object names no type, the key's ending
  // decides, as with style.css; a charset that is named is reported as utf-8, since that is what a
  // save would write.
  test.each([
    ['page.html', { Body: 'hé\r\n', ContentType: 'text/html' }, 'hé\r\n', 'text/html', undefined],
    ['marked.txt', { Body: '\uFEFFhé', ContentType: 'text/plain' }, 'hé', 'text/plain', undefined],
    ['style.css', { Body: 'a{}' }, 'a{}', 'text/css', undefined],
    ['code.ts', { Body: 'a' }, 'a', 'text/plain; charset=utf-8', undefined],
    ['empty', { Body: '' }, '', 'text/plain; charset=utf-8', undefined],
    [
      'ascii',
      { Body: 'a', ContentType: 'text/html; charset="us-ascii"; x=1' },
      'a',
      'text/html; charset=utf-8; x=1',
      undefined,
    ],
    [
      'latin',
      { Body: Buffer.from('hé', 'latin1'), ContentType: 'text/html; charset=ISO-8859-1' },
      'hé',
      'text/html; charset=utf-8',
      readOnly,
    ],
    ['unnamed latin', { Body: Buffer.from('hé', 'latin1') }, 'h\uFFFD', expect.anything(), readOnly],
    ['utf16', { Body: utf16, ContentType: 'text/plain' }, 'hé', 'text/plain', readOnly],
    ['unmarked utf16', { Body: Buffer.from('h', 'utf16le') }, 'h\0', expect.anything(), readOnly],
    [
      'packed.json',
      { Body: gzipSync('{}'), ContentType: 'application/json', ContentEncoding: 'gzip' },
      '{}',
      'application/json',
      undefined,
    ],
    ['packed twice', { Body: '(;)', ContentEncoding: 'gzip, br' }, '(;)', expect.anything(), readOnly],
    ['notes.txt', { Body: 'a', ContentType: 'application/pdf' }, 'a', 'application/pdf', readOnly],
  ] satisfies [string, Partial<PutObjectCommandInput>, ...unknown[]][])(
    'shows %s',
    async (key, object, text, contentType, notEditable) => {
      const eTag = await put(key, object);
      const shown = await read(key);
      // The size is that of the stored bytes, so for packed.json it is the size of the gzip data
      // and not of the two letters shown.
      expect(shown).toEqual({
        success: true,
        text,
        contentType,
        notEditable,
        eTag,
        size: Buffer.byteLength(object.Body),
        lastModified: expect.stringMatching(/^\d{4}-.*Z$/),
        versionId: undefined,
      });
      // Being read-only must not depend on the window: a save with the very type that was shown is
      // refused as well, and the stored bytes stay as they were.
      if (notEditable) {
        const type = 'contentType' in shown ? shown.contentType : undefined;
        expect(await save(key, eTag, { contentType: type })).toMatchObject({ success: false });
        expect((await get(key)).content).toEqual(Buffer.from(object.Body));
      }
    },
  );

  test('takes texts of up to 5 MiB, also unpacked', async () => {
    // Exactly at the limit is still allowed; one byte more, as below, is not.
    await put('whole', { Body: Buffer.alloc(limit, 'a') });
    expect(await read('whole')).toMatchObject({ success: true, size: limit });
    const large = Buffer.alloc(limit + 1, 'a');
    const error = 'File too large for text diff (>5MB)';
    await put('large', { Body: large });
    expect(await read('large')).toMatchObject({ success: false, error });
    // So many equal letters pack into a few kilobytes. The stored size is therefore no obstacle,
    // and the limit has to hold while unpacking.
    await put('packed', { Body: gzipSync(large), ContentEncoding: 'gzip' });
    expect(await read('packed')).toMatchObject({ success: false, error });
  });

  test('says why it shows nothing', async () => {
    await put('photo.png', { Body: 'PNG', ContentType: 'image/png' });
    await put('old.txt', { Body: 'old', StorageClass: 'GLACIER' });
    const failures = [
      [
        'photo.png',
        'NotText',
        'File appears to be binary (content-type: image/png). Text diff is only supported for text files.',
      ],
      ['old.txt', 'InvalidObjectState', 'The object is archived. Restore it first, then try again.'],
      [
        'gone',
        'NotFound',
        'Object not found: s3://site/gone. Check the bucket and object key, then load again.',
      ],
    ];
    for (const [key, code, error] of failures)
      expect(await read(key!)).toEqual({ success: false, code, error });
    // The key is that of the picture, but the server now refuses before any content type is known,
    // so the answer is about the encryption.
    aws.fault('GetObject', {
      status: 400,
      code: 'InvalidRequest',
      message: 'The object was stored using a form of Server Side Encryption.',
    });
    expect(await read('photo.png')).toMatchObject({ error: expect.stringContaining('(SSE-C)') });
  });
});

const kept = {
  CacheControl: 'no-cache',
  ContentLanguage: 'de',
  StorageClass: 'STANDARD_IA',
  WebsiteRedirectLocation: '/new',
} as const;

// The new text has to be packed again with the method of the old one. If it were stored plain
// under the old ContentEncoding, browsers could not unpack it.
test.each([
  ['gzip', gzipSync, gunzipSync],
  ['br', brotliCompressSync, brotliDecompressSync],
])('saves a text that is stored with %s in the same way', async (ContentEncoding, pack, unpack) => {
  const eTag = await put('page.html', { Body: pack('old'), ContentType: 'text/html', ContentEncoding });
  expect(await read('page.html')).toMatchObject({ text: 'old', notEditable: undefined });
  expect(await save('page.html', eTag, { contentType: 'text/html' })).toMatchObject({ success: true });
  const { content, ...saved } = await get('page.html');
  expect(unpack(content).toString()).toBe('new');
  expect(saved).toMatchObject({ ContentEncoding });
});

test('saves a text with all that the object has, but what was noted about the old one', async () => {
  const key = 'docs/a b+ü.html';
  // The key has a blank, a plus and an umlaut, which would show a mistake in encoding it, and the
  // tag's value has an encoded equals sign for the same reason.
  const eTag = await put(key, {
    ...kept,
    Body: '\uFEFFold',
    ContentType: 'text/html',
    Metadata: { by: 'Ada', 'device-ID': 'd', 'mirelo-local-mtime': '1' },
    Tagging: 'a=x%3Dy',
    ACL: 'public-read',
  });
  // An undefined createBackup replaces the false from the helper, and a backup is then made:
  // leaving it open means yes.
  const saved = await save(key, eTag, { contentType: 'text/html', createBackup: undefined });
  // The bucket holds only the text and its backup, so whichever key is not the text's own must be
  // the backup's.
  const backupKey = (await keys()).find((each) => each !== key);
  expect(backupKey).toMatch(
    /^docs\/\.mirelo-edit-backups\/a b\+ü\.html\.\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d-\d{3}Z$/,
  );
  const now = await get(key);
  expect(saved).toEqual({ success: true, eTag: now.ETag, backupKey });
  expect(now).toMatchObject({ ...kept, ContentType: 'text/html', Metadata: { by: 'Ada' } });
  // The new content was sent without a byte-order mark. The save puts back the mark that the old
  // text had, and the backup has the old bytes unchanged.
  expect([String(now.content), await contentOf(backupKey!)]).toEqual(['\uFEFFnew', '\uFEFFold']);
  const address = { Bucket: 'site', Key: key };
  const { TagSet } = await aws.client().send(new GetObjectTaggingCommand(address));
  expect(TagSet).toEqual([{ Key: 'a', Value: 'x=y' }]);
  // Gives the groups that may read an object. Grants to a single account have no URI and drop out.
  const readers = async (Key: string) => {
    const { Grants = [] } = await aws.client().send(new GetObjectAclCommand({ ...address, Key }));
    return Grants.map(({ Grantee }) => Grantee?.URI).filter(Boolean);
  };
  // The text stays public, but its backup must not become so: an old version was not meant to be
  // read by everybody.
  expect([await readers(key), await readers(backupKey!)]).toEqual([[expect.stringMatching(/AllUsers$/)], []]);
});

/**
 * The same server under another name, so that the hosts of the requests show which of the two
 * addresses was used.
 */
const compatibleServer = aws.endpoint.replace('127.0.0.1', 'localhost');
const notKnown = { status: 501, code: 'NotImplemented' };
// No fault stands for AWS itself. The other two run the same test without the help of If-Match:
// one server writes regardless, the other answers 501.
describe.each<[string, Fault?]>([
  ['AWS'],
  ['a server that overlooks conditions', { ignoreConditions: true }],
  ['a server that refuses conditions', notKnown],
])('on %s, a save', (_, fault) => {
  beforeEach(() => {
    if (!fault) return;
    session.signIn(aws.credentials, compatibleServer);
    // Only writes that carry a condition are affected, so a write without one goes through on both
    // servers.
    aws.fault({ operation: 'PutObject', headers: { 'if-match': /./ } }, fault);
  });

  test('replaces what was opened, and nothing newer', async () => {
    const eTag = await put('a.txt', { Body: 'old' });
    const saved = await save('a.txt', eTag);
    expect([saved.success, await contentOf('a.txt')]).toEqual([true, 'new']);
    const now = (await get('a.txt')).ETag;
    // The ETag is that of the first content, which the save before has replaced.
    expect(await save('a.txt', eTag, { content: 'other' })).toEqual({
      success: false,
      code: 'EDIT_CONFLICT',
      error:
        'The object changed after it was opened. Reload before saving so a newer version is not overwritten.',
      currentETag: now,
    });
    // Somebody else changes the object right before it is written.
    aws.fault('GetObjectAcl', { times: 1, meanwhile: () => put('a.txt', { Body: 'theirs' }) });
    // The text was still unchanged when the save began. Where the server does not check the
    // condition, the save has to notice the foreign write by itself.
    expect(await save('a.txt', now!, { content: 'other' })).toEqual(conflict);
    expect(await contentOf('a.txt')).toBe('theirs');
    const hosts = aws.requests().map(({ host }) => host);
    // A set with a single host: no request, not even a retry, may go to the other address.
    expect(new Set(hosts)).toEqual(new Set([new URL(fault ? compatibleServer : aws.endpoint).host]));
  });
});

test('a save whose answer was lost is found, unless somebody else has written since', async () => {
  const eTag = await put('a.txt', { Body: 'old' });
  // The write is carried out but its answer is cut off. The foreign write waits for a later
  // HeadObject than the first, so that it falls between the lost answer and the search for what
  // was written.
  const lose = (meanwhile?: () => unknown) => {
    aws.fault({ operation: 'PutObject', key: 'a.txt' }, { times: 1, cutReplyAfter: 0 });
    if (meanwhile) aws.fault({ operation: 'HeadObject', key: 'a.txt' }, { after: 1, times: 1, meanwhile });
  };
  lose();
  const saved = await save('a.txt', eTag);
  // The save finds its own content in the bucket and reports success, with the ETag of what is
  // there now.
  expect(saved).toMatchObject({ success: true, eTag: (await get('a.txt')).ETag });
  lose(() => put('a.txt', { Body: 'theirs' }));
  // Here the bucket holds somebody else's text, so the save may not claim it as its own.
  expect(await save('a.txt', (await get('a.txt')).ETag!, { content: 'mine' })).toEqual(conflict);
  expect(await contentOf('a.txt')).toBe('theirs');
});

test('a save that would lose something writes nothing', async () => {
  const eTag = await put('a.txt', { Body: 'old', Tagging: 'a=1', ACL: 'public-read' });
  const denied = { status: 403, code: 'AccessDenied' };
  // If the tags cannot be read, they could not be written back, so the save stops and names the
  // permission it lacks.
  const stop = aws.fault('GetObjectTagging', denied);
  expect(await save('a.txt', eTag)).toMatchObject({
    code: 'AccessDenied',
    error: expect.stringContaining('s3:GetObjectTagging'),
  });
  // Lifts the first fault, so that the next save gets past the tags and fails only at the write.
  stop();
  aws.fault('PutObject', denied);
  // The object is public, so writing it also takes the right to set its ACL, which the message has
  // to mention.
  expect(await save('a.txt', eTag)).toMatchObject({
    code: 'AccessDenied',
    error: expect.stringContaining('s3:PutObjectAcl'),
  });
  expect(await contentOf('a.txt')).toBe('old');
});

test('keeps the version "null" where versioning is suspended', async () => {
  const version = (Status: 'Enabled' | 'Suspended') =>
    aws
      .client()
      .send(new PutBucketVersioningCommand({ Bucket: 'site', VersioningConfiguration: { Status } }));
  // Stored before versioning is enabled, so its version has the id "null". The second text gets an
  // id of its own.
  await put('a.txt', { Body: 'first' });
  await version('Enabled');
  const eTag = await put('a.txt', { Body: 'second' });
  await version('Suspended');
  // While versioning is suspended, a write takes the id "null" and replaces the version that has
  // it, which here would destroy the first text. The save is refused although its ETag is right.
  expect(await save('a.txt', eTag)).toMatchObject({ code: 'VersioningSuspended' });
  expect(await contentOf('a.txt')).toBe('second');
});

test('refuses what cannot be saved before it asks anything of AWS', async () => {
  const eTag = '"0123abcd"';
  // The fields that differ from a proper save, the message, and the code, if it is not the general
  // "Error".
  const cases: [Partial<TextEdit>, string, string?][] = [
    [{ confirm: false }, 'Explicit confirmation is required', 'CONFIRMATION_REQUIRED'],
    [{ bucketName: ' ' }, 'Bucket and object key are required'],
    [{ expectedETag: '"0123abc"' }, 'A valid source ETag is required for conflict-safe editing'],
    [{ content: 'é'.repeat(limit / 2 + 1) }, 'Edited text must be 5 MiB or smaller'],
    [
      { contentType: 'application/octet-stream' },
      'Edit-in-place only supports text-compatible content types',
    ],
  ];
  for (const [edit, error, code = 'Error'] of cases)
    expect(await save('a.txt', eTag, edit)).toEqual({ success: false, error, code });
  // Without credentials the answer has no code, and reading and saving give the same one.
  session.signOut();
  expect(await save('a.txt', eTag)).toEqual({ success: false, error: 'No credentials' });
  expect(await read('a.txt')).toEqual({ success: false, error: 'No credentials' });
  // Covers all the calls above, signed in or not: none of them reached the server.
  expect(aws.requests()).toEqual([]);
});
