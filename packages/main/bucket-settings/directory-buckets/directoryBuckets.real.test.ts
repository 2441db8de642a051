/*
 * Drives the requests for directory buckets through a session's api against a simulated AWS, whose
 * buckets are held in a shared object. The tests place buckets there directly, look at which
 * requests arrived, and make single answers fail, get lost or be overtaken by a change. The server
 * is started once for all tests, so the buckets are emptied and a fresh session is made before
 * each of them.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { DirectoryBuckets } from '../../../../test/support/directoryBuckets.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const express = new DirectoryBuckets();
/**
 * The answers come from the object above, so a bucket added there is seen by the next request.
 */
const aws = await startAwsForTests({ answers: express.answers });
const name = 'logs--use1-az4--x-s3';
const region = 'us-east-1';
const logs = { name, region };

let session: TestBucketSettings;
beforeEach(() => {
  // The server outlives each test, and buckets left behind would show up in the next listing.
  express.buckets.clear();
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

test('makes a bucket in one zone, lists it there, and deletes it once its name was typed', async () => {
  const zone = { name: 'logs--euw1-az1--x-s3', zoneId: 'euw1-az1', region: 'eu-west-1' };
  const api = session.api;
  // The number 1 counts as true in a condition but is not true itself, so it must not pass for a
  // confirmation.
  expect(await api.createDirectoryBucket({ ...zone, confirm: 1 as never })).toMatchObject({
    code: 'CONFIRMATION_REQUIRED',
  });
  // The refusal comes before anything is sent to AWS.
  expect(aws.requests()).toEqual([]);
  expect(await api.createDirectoryBucket({ ...zone, confirm: true })).toMatchObject({
    success: true,
    name: zone.name,
  });
  const listed = { name: zone.name, bucketRegion: 'eu-west-1', zoneId: 'euw1-az1' };
  expect(await api.listDirectoryBuckets({ region: 'eu-west-1' })).toMatchObject({ buckets: [listed] });
  // Without a Region the list is that of us-east-1, where the new bucket does not appear.
  expect(await api.listDirectoryBuckets()).toMatchObject({ region: 'us-east-1', buckets: [] });

  const remove = (confirmation: string) => api.deleteDirectoryBucket({ ...zone, confirmation });
  // The typed name must match in upper and lower case too, whereas blanks around it are forgiven,
  // as the next line shows.
  expect(await remove(zone.name.toUpperCase())).toMatchObject({ code: 'CONFIRMATION_REQUIRED' });
  expect(await remove(` ${zone.name} `)).toEqual({ success: true });
  expect(express.buckets.size).toBe(0);
});

test('lists page after page, and a bucket whose place cannot be told without it', async () => {
  // A page holds 100 buckets, so these fill the first one and the oddly named bucket falls on the
  // second.
  for (let number = 0; number < 100; number += 1) express.add(`b${number}--use1-az4--x-s3`);
  express.add('oddly-named');
  const first = await session.api.listDirectoryBuckets();
  expect(first).toMatchObject({ success: true, continuationToken: '100' });
  const { continuationToken } = first as { continuationToken: string };
  // No zone and no endpoints are expected, since this name does not tell them; the bucket is
  // listed nevertheless.
  expect(await session.api.listDirectoryBuckets({ continuationToken })).toEqual({
    success: true,
    region,
    buckets: [{ name: 'oddly-named', bucketRegion: region, creationDate: '2026-12-31T12:00:00.000Z' }],
  });
});

test('a bucket with something in it stays', async () => {
  const remove = () => session.api.deleteDirectoryBucket({ ...logs, confirmation: name });
  const refusal = {
    success: false,
    code: 'BucketNotEmpty',
    error: expect.stringContaining(`“${name}” still contains objects.`),
  };
  // The count before the deletion finds this object, so no DELETE may be sent at all.
  express.add(name, region, { a: '' });
  expect(await remove()).toEqual(refusal);
  expect(aws.requests({ method: 'DELETE' })).toEqual([]);
  // An unfinished upload is not counted by a listing. Here the refusal of the DELETE itself has to
  // be turned into the same sentence.
  express.add(name).hasUploads = true;
  expect(await remove()).toEqual(refusal);
  express.add(name);
  // Who may not list may delete all the same.
  aws.fault(({ query }) => 'list-type' in query, { status: 403, code: 'AccessDenied' });
  expect(await remove()).toEqual({ success: true });
});

test('a change whose answer is lost is told as done', async () => {
  // Cuts off one reply before its first byte. The requests after it are answered again, so that
  // the outcome can be looked up.
  const lose = (method: string) =>
    aws.fault({ service: 's3express', method }, { cutReplyAfter: 0, times: 1 });
  lose('PUT');
  const create = { ...logs, zoneId: 'use1-az4', confirm: true };
  expect(await session.api.createDirectoryBucket(create)).toMatchObject({ success: true, name });
  lose('DELETE');
  expect(await session.api.deleteDirectoryBucket({ ...logs, confirmation: name })).toEqual({ success: true });
});

test('remembers whether a session could be opened, for who has tried it', async () => {
  const probe = () => session.api.probeDirectoryBucketSession(logs);
  // Reads the remembered state where the window would see it. A failed listing gives false, which
  // cannot be mistaken for the undefined of a bucket that was never probed.
  const found = async () => {
    const reply = await session.api.listDirectoryBuckets();
    return 'buckets' in reply && reply.buckets[0]?.session;
  };
  express.add(name);
  expect(await found()).toBeUndefined();
  const ready = await probe();
  expect(ready).toMatchObject({
    success: true,
    managedBySdk: true,
    credentialsExposed: false,
    zoneId: 'use1-az4',
    session: { bucket: name, region, zoneId: 'use1-az4', state: 'ready' },
  });
  // The window learns that a session was opened, but must not receive the secret that belongs to
  // it.
  expect(JSON.stringify(ready)).not.toContain('session secret');
  expect(await found()).toEqual('session' in ready && ready.session);
  // Matches only listings of objects. The probe fails by it, while the listing of buckets, which
  // shows the remembered error, still works.
  aws.fault(({ query }) => 'list-type' in query, {
    status: 403,
    code: 'AccessDenied',
    message: 'Not for Ada.',
  });
  expect(await probe()).toMatchObject({ success: false, code: 'AccessDenied', error: 'Not for Ada.' });
  expect(await found()).toMatchObject({ state: 'error', error: 'Not for Ada.' });
  // With another access key, the outcome found by the former one no longer applies.
  session.signIn({ ...aws.credentials, accessKeyId: 'AKIABOB' });
  expect(await found()).toBeUndefined();
});

test('browses a folder at a time', async () => {
  // At the top, both keys below a/ fold into one prefix, and only the object 3 is shown by itself.
  express.add(name, region, { 'a/b/1': '', 'a/2': 'xy', 3: '' });
  const browse = (prefix?: string) => session.api.listDirectoryBucketObjects({ ...logs, prefix });
  expect(await browse()).toMatchObject({ prefixes: ['a/'], objects: [{ key: '3', size: 0 }] });
  expect(await browse('a/')).toEqual({
    success: true,
    prefixes: ['a/b/'],
    objects: [
      { key: 'a/2', size: 2, lastModified: '2026-12-31T12:00:00.000Z', storageClass: 'EXPRESS_ONEZONE' },
    ],
    isTruncated: false,
  });
  // A prefix must end with a slash: a bare "a" would also match keys such as "ab".
  expect(await browse('a')).toMatchObject({ code: 'INVALID_PREFIX' });
});

/**
 * The letter é takes two bytes in UTF-8. One byte for the a and 2 × 32,767 for these letters make
 * 65,535, so a cut at 65,536 bytes falls in the middle of the next é. The broken letter is left
 * out of the text, though its first byte is still counted as read.
 */
const half = 'é'.repeat(32_767);
// The bytes case has 17 of them, to show that a row of hex ends after 16. In the last case, e9
// alone is é in Latin-1 but no valid UTF-8, so it is shown as hex.
test.each([
  ['nothing', '', { content: '', encoding: 'utf8', bytesRead: 0, truncated: false }],
  ['a text', 'a\tb\r\n\f', { content: 'a\tb\r\n\f', encoding: 'utf8', truncated: false }],
  [
    'a long text that is cut within a letter',
    `a${half}éé`,
    { content: `a${half}`, bytesRead: 65_536, truncated: true },
  ],
  [
    'bytes',
    Buffer.from([...Array(16).keys(), 255]),
    { content: '00 01 02 03 04 05 06 07 08 09 0a 0b 0c 0d 0e 0f\nff' },
  ],
  ['another encoding', Buffer.from('é', 'latin1'), { content: 'e9', encoding: 'hex', size: 1 }],
])('shows the beginning of %s', async (_, body, shown) => {
  // A key may begin with a blank and a slash, and must reach S3 and come back without being
  // trimmed.
  express.add(name, region, { ' /ü': body });
  const reply = await session.api.readDirectoryBucketObject({ ...logs, key: ' /ü' });
  expect(reply).toMatchObject({ success: true, key: ' /ü', contentType: 'text/plain', ...shown });
});

test('shows no mixture of an object and the one that replaces it', async () => {
  express.add(name, region, { a: 'old' });
  const replace = () => express.add(name, region, { a: 'new' });
  // The object is replaced while its content is being asked for. The failed precondition shows
  // that the read is tied to the version seen before.
  aws.fault({ service: 's3express', query: { 'x-id': 'GetObject' } }, { meanwhile: replace });
  expect(await session.api.readDirectoryBucketObject({ ...logs, key: 'a' })).toMatchObject({
    code: 'PreconditionFailed',
  });
});

test('asks AWS for nothing that cannot be, and never with the keys of a compatible server', async () => {
  const { api } = session;
  const invalid = { success: false, code: 'INVALID_DIRECTORY_BUCKET' };
  expect(await api.getDirectoryBucketEndpoints({ name, region: '' })).toMatchObject(invalid);
  expect(await api.getDirectoryBucketEndpoints({ name })).toMatchObject({
    success: true,
    zoneId: 'use1-az4',
  });
  // At two bytes a letter this key has 1,026 bytes, more than the 1,024 that S3 allows, although
  // it has only 513 characters.
  const long = { ...logs, key: 'ü'.repeat(513) };
  expect(await api.readDirectoryBucketObject(long)).toMatchObject({ code: 'INVALID_KEY' });
  // From here on the session has an endpoint of its own, as one with a compatible server has. The
  // requests below are sound in themselves, so only that endpoint can be the reason for refusing
  // them.
  session.signIn(aws.credentials, aws.endpoint);
  const replies = await Promise.all([
    api.listDirectoryBuckets(),
    api.getDirectoryBucketEndpoints(logs),
    api.probeDirectoryBucketSession(logs),
    api.listDirectoryBucketObjects(logs),
    api.deleteDirectoryBucket({ ...logs, confirmation: name }),
  ]);
  expect(replies.map((reply) => 'code' in reply && reply.code)).toEqual(
    Array(5).fill('UNSUPPORTED_ENDPOINT'),
  );
  // Covers the whole test, so the invalid requests made before the second sign-in have sent
  // nothing either.
  expect(aws.requests()).toEqual([]);
});
