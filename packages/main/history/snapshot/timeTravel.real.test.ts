/*
 * Runs the requests for a bucket's history through a test session against an S3 for tests, from
 * the check of the input to the folded listing. Each test starts with a new session and versioning
 * switched on. Objects are really written and removed, unless a test sets `listPage`: then
 * ListObjectVersions is answered with pages made up here, which allows broken markers, tiny limits
 * and a sign-in that changes between two pages.
 */
import {
  CreateBucketCommand,
  DeleteObjectCommand,
  PutBucketVersioningCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { AwsRequest } from '../../../../test/aws/request.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { nextSecond } from '../../../../test/support/nextSecond.ts';
import { oddNames } from '../../testing/testNames.ts';
import { TestHistory } from '../testHistory.ts';
import { buildSnapshot } from './versionSnapshot.ts';

const Bucket = 'photos';
const photos = { bucketName: Bucket };
/**
 * For tests whose outcome does not hang on the moment, as long as it is a valid one.
 */
const timestamp = '2026-03-01T12:00:00Z';
let session: TestHistory;
/** In place of the listing that S3 has. */
let listPage: ((request: AwsRequest) => string) | undefined;

const aws = await startAwsForTests({
  bucket: { Bucket },
  answers: [
    {
      // Looked up at each request, so a test can set `listPage` after the start. While it is
      // undefined, the listing is that of the objects written.
      match: ({ operation }) => operation === 'ListObjectVersions' && !!listPage,
      reply: (request) => new Response(`<ListVersionsResult>${listPage!(request)}</ListVersionsResult>`),
    },
  ],
});
beforeEach(async () => {
  session = new TestHistory(aws.credentials);
  listPage = undefined;
  // Must come before the first put: without versioning, a put replaces the object and a delete
  // leaves no marker to find.
  const VersioningConfiguration = { Status: 'Enabled' } as const;
  await aws.client().send(new PutBucketVersioningCommand({ Bucket, VersioningConfiguration }));
});
afterEach(() => session[Symbol.dispose]());

/**
 * The body is the key unless given, so the size of an object tells which of its versions is meant.
 */
const put = (Key: string, Body = Key) => aws.client().send(new PutObjectCommand({ Bucket, Key, Body }));
/**
 * Names no version, so in a versioned bucket it adds a delete marker and keeps what was there.
 */
const remove = (Key: string) => aws.client().send(new DeleteObjectCommand({ Bucket, Key }));

/** Pages with an object each, which lead to the next by these markers. */
const pagesTo =
  (...markers: string[]) =>
  ({ query: { 'key-marker': from = '' } }: AwsRequest) => {
    // The first request has no marker and gets the first one. With 'a', 'b', 'a' the pages go to
    // a, then b, then a again, as `indexOf` finds the first 'a' each time.
    const next = markers[from ? markers.indexOf(from) + 1 : 0];
    const version = `<Version><Key>at ${from}</Key><VersionId>1</VersionId></Version>`;
    // Behind the last marker there is no next one. An empty marker is not undefined, so '' still
    // gives a truncated page, but one without a place to go on from.
    if (next === undefined) return `<IsTruncated>false</IsTruncated>${version}`;
    return `<IsTruncated>true</IsTruncated><NextKeyMarker>${next}</NextKeyMarker>${version}`;
  };

test('a folder is seen as it was, whatever has become of it since', async () => {
  const prefix = 'old & new/';
  // The empty name writes the object whose key is the prefix itself. It is scanned like the others
  // but is not listed as an object.
  await Promise.all([...oddNames, ''].map((name) => put(prefix + name)));
  await put(`${prefix}deleted`);
  await put(`${prefix}deleted/with a folder`);
  // Lacks the slash and so lies outside the prefix: it must not show up in any count below.
  await put('old & new', 'elsewhere');
  await remove(`${prefix}deleted`);
  // S3 keeps whole seconds, and an entry of the very moment counts as there. Changes within the
  // same second would therefore be seen as part of the past.
  const then = await nextSecond();
  await put(`${prefix}later`);
  await put(`${prefix}${oddNames[0]}`, 'changed');
  await Promise.all(oddNames.map((name) => remove(prefix + name)));

  const view = await session.api.timeTravelListAtTimestamp({ ...photos, prefix, timestamp: then });
  // Shows the error of a failed answer, and narrows the type for the lines below.
  if (!view.success) throw new Error(view.error);
  const plain = oddNames.filter((name) => !name.includes('/'));
  const folders = new Set(oddNames.filter((name) => name.includes('/')).map((name) => name.split('/')[0]));
  // With n odd names, n + 5 versions are written: the names, the folder itself, 'deleted',
  // 'deleted/with a folder', 'later' and 'changed'. With n + 1 delete markers that makes 2n + 6.
  // The additional folder is 'deleted/', which outlives the object of the same name.
  expect(view).toMatchObject({
    objectCount: plain.length,
    folderCount: folders.size + 1,
    totalScanned: 2 * oddNames.length + 6,
    truncated: false,
  });
  // Sets are compared, so the order does not matter. The size proves that the old version is
  // shown: 'changed' has 7 bytes, while the prefix alone has 10.
  expect(new Set(view.objects)).toEqual(
    new Set(
      plain.map((name) => ({
        key: prefix + name,
        displayName: name,
        versionId: expect.any(String),
        size: Buffer.byteLength(prefix + name),
        storageClass: 'STANDARD',
        lastModified: expect.stringMatching(/^\d{4}-.*\.\d{3}Z$/),
      })),
    ),
  );
  expect(new Set(view.folders)).toEqual(
    new Set([...folders, 'deleted'].map((name) => ({ key: `${prefix}${name}/`, displayName: `${name}/` }))),
  );

  const timeline = await session.api.timeTravelListTimeline({ ...photos, prefix });
  if (!timeline.success) throw new Error(timeline.error);
  // One hour, or two if it has just struck.
  const sum = (field: 'versionWrites' | 'deletions') =>
    timeline.windows.reduce((total, window) => total + window[field], 0);
  // Here 'later' and the second version of the first name count too, as do the deletions made
  // after `then`.
  expect([sum('versionWrites'), sum('deletions')]).toEqual([oddNames.length + 5, oddNames.length + 1]);
  // The last window has to be the oldest one, since nothing was there yet at the checkpoint before
  // it.
  const { checkpointBefore } = timeline.windows.at(-1)!;
  expect(
    await session.api.timeTravelListAtTimestamp({ ...photos, prefix, timestamp: checkpointBefore }),
  ).toMatchObject({ objectCount: 0, folderCount: 0 });
});

test('what cannot be looked for is refused, and so is a bucket without versions', async () => {
  const { api } = session;
  const days = 'lookbackDays must be between 1 and 365';
  const format = 'Invalid timestamp format. Expecting ISO-8601.';
  // The calls begin as the array is built. The casts let through what the types forbid, and
  // '2026-06-31' has the right form but names a day that June does not have.
  const refusals: [answer: Promise<unknown>, error: string][] = [
    [api.timeTravelListTimeline({ bucketName: ' ' }), 'bucketName is required'],
    [api.timeTravelListTimeline({ ...photos, lookbackDays: 0 }), days],
    [api.timeTravelListTimeline({ ...photos, lookbackDays: 366 }), days],
    [api.timeTravelListTimeline({ ...photos, lookbackDays: 'a week' as never }), days],
    [api.timeTravelListAtTimestamp({ ...photos, timestamp: '' }), 'timestamp is required'],
    [api.timeTravelListAtTimestamp({ ...photos, timestamp: '5' }), format],
    [api.timeTravelListAtTimestamp({ ...photos, timestamp: '2026-06-31' }), format],
  ];
  for (const [answer, error] of refusals)
    expect(await answer).toEqual({ success: false, code: 'InvalidParameter', error });
  expect(aws.requests()).toEqual([]);
  // A number given as text is accepted, unlike 'a week' above.
  expect(await api.timeTravelListTimeline({ ...photos, lookbackDays: '7' as never })).toMatchObject({
    success: true,
  });

  // Versioning once enabled can only be suspended, so a bucket that never had it must be created
  // anew.
  await aws.erase();
  await aws.client().send(new CreateBucketCommand({ Bucket }));
  expect(await api.timeTravelListAtTimestamp({ ...photos, timestamp })).toEqual({
    success: false,
    code: 'VersioningNotEnabled',
    error: 'Time-travel requires bucket versioning to be enabled. This bucket has no version history.',
  });
});

// An empty marker gives no place to go on from, and a repeated one would have the scan run in
// circles. Both must fail rather than pass off a part of the history as all of it.
test.each([
  ['lead nowhere', ['a', '']],
  ['lead round', ['a', 'b', 'a']],
])('a history whose pages %s is not taken for the whole', async (_, markers) => {
  listPage = pagesTo(...markers);
  expect(await session.api.timeTravelListAtTimestamp({ ...photos, timestamp })).toEqual({
    success: false,
    code: 'InvalidPagination',
    error: 'S3 returned missing or repeated version pagination markers. Retry or narrow the prefix.',
  });
});

test('a history that is too long is read up to a limit, and that is said', async () => {
  listPage = pagesTo('a', 'b', 'c');
  // Each page has one version, so the third reaches the limit of 3 and the scan ends before it
  // asks for 'at c'.
  const snapshot = await buildSnapshot(() => session.clients.getClient(), photos, Date.now(), 3);
  expect(snapshot).toMatchObject({ totalScanned: 3, truncated: true });
  expect([...snapshot.keys.keys()]).toEqual(['at ', 'at a', 'at b']);
});

// The client is asked for anew before each request, so a change during the scan takes effect at
// the next page.
test('a look through a long history ends with the sign-in, and goes on with its renewed keys', async () => {
  const list = pagesTo('a', 'b', 'c');
  const look = (atB: () => void) => {
    // The change comes while the third page is being answered, which leaves exactly one request to
    // be made after it.
    listPage = (request) => {
      if (request.query['key-marker'] === 'b') atB();
      return list(request);
    };
    return session.api.timeTravelListAtTimestamp({ ...photos, timestamp });
  };
  // Four pages of one version each. They carry no date, which counts as 0, so all four objects
  // were there at the timestamp.
  expect(await look(() => session.renew(aws.credentials))).toMatchObject({ objectCount: 4, totalScanned: 4 });
  // Otherwise the four requests of the first look would be counted below.
  aws.reset();
  const other = { ...aws.credentials, accessKeyId: 'AKIAOTHER' };
  expect(await look(() => session.signIn(other))).toEqual({
    success: false,
    code: 'ConnectionChanged',
    error: 'Connection changed while accessing bucket history. Retry with the current profile.',
  });
  // Those for the start, 'a' and 'b'. The fourth must not go out with the keys of another account.
  expect(aws.requests('ListObjectVersions')).toHaveLength(3);
});
