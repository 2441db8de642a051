/*
 * Runs syncs from a folder to a bucket of a test server, and compares what the bucket holds
 * afterwards with what the folder holds. Most tests fill both sides, review them to get the id of
 * a plan, and execute that plan. What happens between review and execution, or during a request,
 * is staged by writing files and objects directly or by setting faults on the server. The server
 * is shared by the tests, while each test has a sync of its own.
 */
import { utimesSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import {
  GetObjectAclCommand,
  GetObjectTaggingCommand,
  ListMultipartUploadsCommand,
} from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { startAwsForTests } from '../../../../../test/support/awsForTests.ts';
import { testBucket } from '../../../testing/testBucket.ts';
import { done, readOutcome, TestLocalSync } from '../testLocalSync.ts';

const Bucket = 'photos';
/**
 * Buckets refuse ACLs by default. With ObjectWriter they are accepted, which the public-read
 * object below needs.
 */
const aws = await startAwsForTests({ bucket: { Bucket, ObjectOwnership: 'ObjectWriter' } });
const { put, head, objects, fill, places } = testBucket(aws);
/**
 * The odd milliseconds show whether a time is kept exactly or cut to whole seconds.
 */
const written = new Date('2026-01-02T03:04:05.678Z');

it.each(places)('makes a bucket of %s like the folder, and keeps what objects have', async (_, endpoint) => {
  using sync = new TestLocalSync(aws.credentials, endpoint);
  // The first set of files goes into the folder, the second into the bucket. So two files are to
  // be copied, "gone" is to be deleted, and "same" needs nothing.
  await fill(sync, { 'a/new.html': 'new', changed: 'changed', same: 'same' }, { same: 'same', gone: 'gone' });
  for (const name of ['a/new.html', 'changed']) utimesSync(join(sync.folder, name), written, written);
  // A plain overwrite would drop all of these. The noted time of 5 is the exception: it has to
  // give way to the time of the new file, while the author beside it stays.
  await put('changed', 'before', {
    ContentType: 'text/x-own',
    CacheControl: 'no-store',
    Tagging: 'kind=note',
    WebsiteRedirectLocation: '/über',
    ACL: 'public-read',
    Metadata: { author: 'Ada', 'mirelo-local-mtime': '5' },
  });
  // Their answers get lost, but not what they do.
  for (const operation of ['PutObject', 'DeleteObject']) aws.fault(operation, { times: 1, cutReplyAfter: 0 });
  // A write that is repeated because its answer was lost meets its own result at the key. That
  // must count as done, and not as a change by somebody else.
  expect(await sync.execute(await sync.review('folder'))).toEqual({ ...done, copied: 2, deleted: 1 });

  expect(await objects()).toEqual(sync.files());
  const time = { 'mirelo-local-mtime': String(written.getTime()) };
  expect(await head('a/new.html')).toMatchObject({ ContentType: 'text/html', Metadata: time });
  // The header travels as UTF-8 bytes and is read back one character per byte, so the "ü" returns
  // as two characters. The expectation is converted the same way.
  expect(await head('changed')).toMatchObject({
    ContentType: 'text/x-own',
    CacheControl: 'no-store',
    WebsiteRedirectLocation: Buffer.from('/über').toString('latin1'),
    Metadata: { author: 'Ada', ...time },
  });
  const { TagSet } = await aws.client().send(new GetObjectTaggingCommand({ Bucket, Key: 'changed' }));
  expect(TagSet).toEqual([{ Key: 'kind', Value: 'note' }]);
  const { Grants } = await aws.client().send(new GetObjectAclCommand({ Bucket, Key: 'changed' }));
  // An overwrite without an ACL would leave the object private, so the READ grant shows that
  // public-read was carried over.
  expect(Grants).toContainEqual(expect.objectContaining({ Permission: 'READ' }));
  // Thousands of files would drive all else out of the list, and out of the window.
  expect(sync.journal.listTransfers()).toEqual([]);
  expect(new Set(sync.events.map(([channel]) => channel))).toEqual(new Set(['localS3SyncProgress']));
});

it('says of no plain file that it is compressed', async () => {
  using sync = new TestLocalSync(aws.credentials);
  // Both names end in .css, so only the content tells which of the two is compressed.
  const files = { 'plain.css': 'a{}', 'packed.css': gzipSync('a{}') };
  for (const [name, content] of Object.entries(files)) {
    sync.write(name, content);
    await put(name, gzipSync('before'), { ContentEncoding: 'gzip', CacheControl: 'no-store' });
  }
  expect(await sync.execute(await sync.review('folder'))).toEqual({ ...done, copied: 2, deleted: 0 });
  const headers = await Promise.all(Object.keys(files).map(head));
  // Keeping the old gzip header on the plain file would make browsers fail to unpack it. The cache
  // header says nothing about the content, and stays on both.
  expect(headers.map(({ ContentEncoding, CacheControl }) => [ContentEncoding, CacheControl])).toEqual([
    [undefined, 'no-store'],
    ['gzip', 'no-store'],
  ]);
});

it.each(places)('leaves alone what has changed at %s since the review', async (place, endpoint) => {
  using sync = new TestLocalSync(aws.credentials, endpoint);
  await fill(
    sync,
    {
      appeared: '1',
      edited: '22',
      replaced: '333',
      'at once': '4444',
      fine: '55555',
      'being edited': '666666',
    },
    {
      replaced: 'old',
      'at once': 'old',
      'being edited': 'old',
      gone: 'is gone',
      'gone at once': 'is gone at once',
    },
  );
  const planId = await sync.review('folder');
  // "33" is as long as "22", so the size gives nothing away and only the time, 2.5 seconds ahead,
  // shows the edit.
  sync.write('edited', '33', new Date(Date.now() + 2500));
  const edit = () => sync.write('being edited', 'longer');
  // The HeadObject request comes after the first check of the local file, so this edit slips past
  // that check. The upload itself has to notice it, which is why its message differs from that for
  // "edited".
  aws.fault({ operation: 'HeadObject', key: 'being edited' }, { times: 1, meanwhile: edit });
  // For "replaced" the old and the new content both have three bytes, so only the ETag tells them
  // apart.
  for (const key of ['appeared', 'replaced', 'gone']) await put(key, 'new');
  // AWS itself minds the condition; elsewhere nobody can do more than to look right before.
  const late = place === 'AWS' ? ['at once', 'gone at once'] : [];
  // Such a server takes each write whatever its condition says, so the changes have to be found by
  // looking before.
  if (endpoint) aws.fault('PutObject', { ignoreConditions: true });
  for (const key of late) {
    // This write lands while the request of the sync is under way, after any look at the object.
    // Only the condition sent with the request can catch it.
    const meanwhile = () => put(key, 'new');
    aws.fault({ operation: 'PutObject', key }, { meanwhile });
    aws.fault({ operation: 'DeleteObject', key }, { meanwhile });
  }
  const changed = 'Remote target changed after review';
  // Five operations fail everywhere. On AWS the two late ones fail as well, which makes seven and
  // leaves "fine" as the only copy. Elsewhere "at once" is copied too, and "gone at once" is
  // deleted.
  expect(readOutcome(await sync.execute(planId))).toMatchObject({
    error: `${5 + late.length} operation(s) failed; successful operations were retained`,
    copied: late.length ? 1 : 2,
    deleted: late.length ? 0 : 1,
    failures: {
      appeared: 'Remote target appeared after review',
      edited: 'Local file changed after review: edited',
      'being edited': 'The file has changed meanwhile, and was not uploaded.',
      replaced: changed,
      gone: changed,
      ...Object.fromEntries(late.map((key) => [key, changed])),
    },
  });
  // The last spread wins: on AWS it turns "at once" from "4444" into "new" and adds "gone at
  // once". The file "edited" is missing, as it had no object before and its upload was refused.
  expect(await objects()).toEqual({
    ...{ appeared: 'new', replaced: 'new', gone: 'new', fine: '55555' },
    ...{ 'at once': '4444', 'being edited': 'old' },
    ...Object.fromEntries(late.map((key) => [key, 'new'])),
  });
});

it('uploads a new file to a server that takes a deleted object for one that is there', async () => {
  using sync = new TestLocalSync(aws.credentials, aws.endpoint);
  sync.write('new', 'new');
  // Nothing is at the key, so a refused condition alone must not fail the upload.
  aws.fault({ headers: { 'if-none-match': '*' } }, { status: 412, code: 'PreconditionFailed' });
  expect(await sync.execute(await sync.review('folder'))).toEqual({ ...done, copied: 1, deleted: 0 });
});

it('uploads a new file with keys that may list and write, but not read', async () => {
  using sync = new TestLocalSync(aws.credentials, aws.endpoint);
  await fill(sync, { new: 'new' }, {});
  // A look that is refused tells nothing about the key, and must not keep a new file from being
  // uploaded.
  aws.fault('HeadObject', { status: 403, code: 'AccessDenied' });
  expect(await sync.execute(await sync.review('folder'))).toEqual({ ...done, copied: 1, deleted: 0 });
});

it('looks at the place of each new file and writes it once, also after the first ones', async () => {
  using sync = new TestLocalSync(aws.credentials, aws.endpoint);
  const names = Array.from({ length: 30 }, (_, index) => `${index}`);
  for (const name of names) sync.write(name, name);
  expect(await sync.execute(await sync.review('folder'))).toEqual({ ...done, copied: 30, deleted: 0 });
  expect(await objects()).toEqual(sync.files());
  // Further looks would pass here, as only one for each name is asked for. The number of writes
  // below is exact, so a file sent twice would show.
  expect(aws.requests('HeadObject').map(({ key }) => key)).toEqual(expect.arrayContaining(names));
  expect(aws.requests('PutObject')).toHaveLength(30);
});

it('leaves no parts of an upload that has failed', async () => {
  using sync = new TestLocalSync(aws.credentials);
  // At 6 MiB the file is above the 5 MiB that S3 asks of each part but the last, and it is
  // uploaded in parts, so the fault on UploadPart is met.
  sync.write('large', 'x'.repeat(6 * 1024 ** 2));
  const planId = await sync.review('folder');
  aws.fault('UploadPart', { status: 403, code: 'AccessDenied', message: 'No' });
  expect(readOutcome(await sync.execute(planId))).toMatchObject({ failures: { large: 'No' } });
  const { Uploads } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket }));
  // S3 leaves the list out when no upload is open. Parts left behind would stay stored, and be
  // paid for, without showing among the objects.
  expect(Uploads).toBeUndefined();
});
