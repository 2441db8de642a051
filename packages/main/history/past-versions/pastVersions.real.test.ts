/*
 * Tests reading, previewing and restoring single past versions through the app's interface. The
 * tests share one versioned bucket, while each gets a session of its own. Objects are put by a
 * separate client, whose answers give the version ids that the session is then asked for. Refusals
 * are checked by their code and wording.
 */
import { gzipSync } from 'node:zlib';
import {
  CreateBucketCommand,
  GetObjectCommand,
  PutBucketVersioningCommand,
  PutObjectCommand,
  type PutObjectCommandInput,
} from '@aws-sdk/client-s3';
import type { VersionAddress } from '@corvane/bridge/bucket-settings/versions.ts';
import { VERSION_DIFF_MAX_BYTES } from '@corvane/bridge/history/pastVersions.ts';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { lookalikes, oddNames } from '../../testing/testNames.ts';
import { TestHistory } from '../testHistory.ts';

const bucketName = 'texts';
let session: TestHistory;

const aws = await startAwsForTests();
beforeAll(async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: bucketName }));
  const VersioningConfiguration = { Status: 'Enabled' } as const;
  await aws.client().send(new PutBucketVersioningCommand({ Bucket: bucketName, VersioningConfiguration }));
});
// A new session for each test, since one of them signs in as somebody else.
beforeEach(() => {
  session = new TestHistory(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

async function put(
  key: string,
  Body: string | Buffer,
  more: Partial<PutObjectCommandInput> = {},
): Promise<VersionAddress> {
  const object = { Bucket: bucketName, Key: key, Body, ...more };
  const { VersionId } = await aws.client().send(new PutObjectCommand(object));
  return { bucketName, key, versionId: VersionId! };
}

async function readText(version: VersionAddress) {
  const reply = await session.api.versionDiffGetVersionText(version);
  // Throws the reply's own error, so a failed reading shows its reason instead of an undefined
  // text.
  if (!reply.success) throw new Error(reply.error);
  return await reply.text.text();
}

test('every name stands for its own version alone', async () => {
  // All old versions have to be written before the new ones start; otherwise an old one could end
  // up as the current object.
  const versions = await Promise.all(oddNames.map((name) => put(name, `old ${name}`)));
  await Promise.all([...oddNames, ...lookalikes].map((name) => put(name, `new ${name}`)));
  const { api } = session;
  for (const version of versions) {
    const text = `old ${version.key}`;
    // Counted in bytes, as S3 does: a name with letters beyond ASCII makes the text longer than
    // its number of characters.
    const size = Buffer.byteLength(text);
    expect(await readText(version)).toBe(text);
    expect(await api.timeTravelPreviewAtVersion(version)).toMatchObject({ metadata: { size } });
    // Makes the old version current again, which the comparison at the end relies on.
    expect(await api.timeTravelRestoreSingleObject(version)).toEqual({ success: true });
  }
  const now = await Promise.all(
    [...oddNames, ...lookalikes].map(async (Key) => {
      const { Body } = await aws.client().send(new GetObjectCommand({ Bucket: bucketName, Key }));
      return await Body!.transformToString();
    }),
  );
  // The lookalikes keep their new content: no restore has hit a key that merely resembles its own.
  expect(now).toEqual([...oddNames.map((name) => `old ${name}`), ...lookalikes.map((name) => `new ${name}`)]);
});

test('a text is read with one request', async () => {
  // In Latin-1 the last letter is the single byte E9, which is not valid UTF-8 at the end of a
  // text. It must still be read as a letter, not as a replacement sign.
  const version = await put('a.txt', Buffer.from('Caf\xe9', 'latin1'));
  expect(await readText(version)).toBe('Café');
  // Type, size and content all have to come from this one reply, without a head request before it.
  expect(aws.requests().map(({ operation }) => operation)).toEqual(['GetObject']);
});

test('a text that is stored compressed is read as a text', async () => {
  expect(await readText(await put('a.css', gzipSync('a{}'), { ContentEncoding: 'gzip' }))).toBe('a{}');
});

// The limit itself is allowed: 2,097,152 bytes are read, one more is refused. The picture is
// refused by its type, though its content is plain letters; "a\0b" is given no type, so its zero
// byte has to tell.
test.each<[string, string | Buffer, Partial<PutObjectCommandInput>, object]>([
  [
    'as large as allowed',
    Buffer.alloc(VERSION_DIFF_MAX_BYTES, 'a'),
    {},
    { text: { size: VERSION_DIFF_MAX_BYTES } },
  ],
  [
    'too large',
    Buffer.alloc(VERSION_DIFF_MAX_BYTES + 1, 'a'),
    {},
    { code: 'TooLarge', error: 'Version is 2,097,153 bytes; text compare reads at most 2,097,152 bytes.' },
  ],
  [
    'a picture',
    'PNG',
    { ContentType: 'image/png' },
    { code: 'Binary', error: 'Content type image/png is not text.' },
  ],
  ['of bytes', 'a\0b', {}, { code: 'Binary', error: 'The version contains binary data.' }],
  [
    'archived',
    'cold',
    { StorageClass: 'GLACIER' },
    {
      code: 'InvalidObjectState',
      error: expect.stringContaining('Restore this version first, then compare.'),
    },
  ],
])('a version that is %s', async (_, body, more, reply) => {
  const version = await put('a', body, more);
  // The version asked for is no longer the current one, so a reply about the current object would
  // not match.
  await put('a', 'newer');
  expect(await session.api.versionDiffGetVersionText(version)).toMatchObject(reply);
});

test('says why a version cannot be read', async () => {
  const { api } = session;
  const version = await put('a', 'old');
  expect(await api.versionDiffGetVersionText({ ...version, versionId: 'gone' })).toEqual({
    success: false,
    code: 'NotFound',
    error: 'This version no longer exists. Reload the versions list and try again.',
  });
  // A line break cannot be part of a version id, so this is refused for its form, unlike the
  // well-formed id above that is merely not found.
  expect(await api.versionDiffGetVersionText({ ...version, versionId: 'a\nb' })).toMatchObject({
    error: 'versionId is invalid',
  });
  aws.fault('GetObject', { status: 403, code: 'AccessDenied' });
  expect(await api.versionDiffGetVersionText(version)).toEqual({
    success: false,
    code: 'AccessDenied',
    error: 'Access denied. Reading a specific version needs s3:GetObjectVersion.',
  });
});

test('another sign-in gets nothing of what the one before has asked for', async () => {
  const version = await put('a', 'old');
  const answered = Promise.withResolvers<void>();
  // Holds the reply back until the promise is resolved, so the sign-in can change while the
  // request is under way.
  aws.fault('GetObject', { delay: answered.promise });
  const reply = session.api.versionDiffGetVersionText(version);
  // The request has to reach the server first. Signing in earlier would test a request of the new
  // sign-in instead.
  await expect.poll(() => aws.requests('GetObject')).not.toEqual([]);
  session.signIn({ ...aws.credentials, accessKeyId: 'AKIAANOTHER' });
  answered.resolve();
  // The content did arrive, but it was fetched with the former keys, so the new sign-in gets an
  // error in its place.
  expect(await reply).toMatchObject({ success: false, code: 'ConnectionChanged' });
});
