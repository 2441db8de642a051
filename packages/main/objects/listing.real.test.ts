/*
 * Tests listing and searching buckets through a session's API against a test S3 server. The
 * buckets "photos" and "far" hold uploaded objects; the others exist as canned replies in
 * `answers`, which play servers that encode keys oddly, never finish or are no S3 storage at all.
 * One session serves the tests from `beforeAll` on, so the Region one test moves it to is there
 * for the next.
 */
import { randomUUID } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Answer } from '../../../test/aws/index.ts';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { clientNetworkConfig } from '../connections/index.ts';
import { listPage } from '../s3/listing/listPage.ts';
import { TestObjects } from './testObjects.ts';

const xml = (content: string) => new Response(`<ListBucketResult>${content}</ListBucketResult>`);
/** What a page says when more follows at this token. */
const next = (token: string) =>
  `<IsTruncated>true</IsTruncated><NextContinuationToken>${token}</NextContinuationToken>`;
/**
 * The replies are functions, so each request gets a `Response` of its own: a body can be read
 * once.
 */
const answers: Answer[] = [
  {
    // A server that does not know how to encode keys.
    match: { bucket: 'plain' },
    // No `EncodingType` is given, so the key is to be taken literally; decoded, its "%20" would
    // become a space.
    reply: () => xml('<Contents><Key>100%+1 a%20b</Key></Contents>'),
  },
  // A server that writes an element also where there is nothing.
  {
    match: { bucket: 'hollow' },
    reply: () => xml('<Contents><Key>a/b</Key></Contents><Contents/><CommonPrefixes></CommonPrefixes>'),
  },
  // A server that encodes everything but "+".
  {
    match: { bucket: 'half-encoded' },
    // Under this encoding "%20" is a space, but "+" has to stay "+": the key is "a+b/c+d e".
    reply: () => xml('<EncodingType>url</EncodingType><Contents><Key>a+b/c+d%20e</Key></Contents>'),
  },
  {
    match: { bucket: 'endless' },
    // A new token for each reply: the listing goes on without repeating itself, so a check for
    // repeated tokens cannot end it.
    reply: () => xml(`<Contents><Key>a</Key></Contents>${next(randomUUID())}`),
  },
  // A server that finds nothing but the folder's own marker, again and again.
  { match: { bucket: 'empty' }, reply: () => xml(`<Contents><Key>a/</Key></Contents>${next(randomUUID())}`) },
  { match: { bucket: 'circle' }, reply: () => xml(next('b')) },
  {
    match: { bucket: 'last' },
    reply: () => xml('<IsTruncated>false</IsTruncated><NextContinuationToken>b</NextContinuationToken>'),
  },
  { match: { bucket: 'all-keys' }, reply: () => xml('<Contents><Key>taxes/2025.pdf</Key></Contents>') },
  {
    match: { bucket: 'all-folders' },
    reply: () => xml('<Name>a</Name><CommonPrefixes><Prefix>taxes/</Prefix></CommonPrefixes>'),
  },
  { match: { bucket: 'dripping' }, reply: () => new Response(drip()) },
  { match: { bucket: 'web-page' }, reply: () => new Response('<!doctype html><h1>Sign in</h1>') },
  { match: { bucket: 'bad-gateway' }, reply: () => new Response(null, { status: 502 }) },
];
/** Begins a listing, and then sends a blank now and then. */
async function* drip() {
  yield new TextEncoder().encode('<ListBucketResult><Name>dripping</Name>');
  // The root element is not closed and the loop has no end, so the listing stops when the reader
  // gives up.
  for (;;) {
    await sleep(50);
    yield new TextEncoder().encode(' ');
  }
}
let session: TestObjects;

const aws = await startAwsForTests({ answers });
beforeAll(async () => {
  session = new TestObjects(aws.credentials);
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket: 'photos' }));
  // Another Region than that of "photos", for the tests of how the session follows a bucket.
  const region = { LocationConstraint: 'eu-west-1' } as const;
  await client.send(new CreateBucketCommand({ Bucket: 'far', CreateBucketConfiguration: region }));
  // Chosen for their edges: folders with a marker object ("docs/", "foo/") and without one
  // ("docs/b/"), a leading space, and capitals for the search.
  const keys = [
    'docs/',
    'docs/a.txt',
    'docs/b/c.txt',
    ' docs/foo.txt',
    'foo/',
    'a/FOO.txt',
    'foobar.csv',
    'z',
  ];
  // Both buckets have to exist before these 16 uploads, whose own order does not matter.
  await Promise.all(
    ['photos', 'far'].flatMap((Bucket) =>
      keys.map((Key) => client.send(new PutObjectCommand({ Bucket, Key, Body: 'text' }))),
    ),
  );
});
afterAll(() => session[Symbol.dispose]());

/** All pages of a folder, each as its keys. */
async function pages(prefix: string, maxKeys?: number): Promise<string[][]> {
  const found: string[][] = [];
  let continuationToken: string | undefined;
  do {
    const request = { bucketName: ' photos ', prefix, continuationToken, maxKeys };
    const page = await session.api.listObjectsForBucket(request);
    if (!page.success) throw new Error(page.error);
    // A token must be there exactly when more follows; the loop relies on it to end.
    expect(page.isTruncated).toBe(page.nextContinuationToken !== undefined);
    found.push(page.objects.map(({ key }) => key));
    continuationToken = page.nextContinuationToken;
  } while (continuationToken);
  return found;
}

test('lists a folder without its marker, page by page, folders first', async () => {
  expect(await pages('')).toEqual([[' docs/', 'a/', 'docs/', 'foo/', 'foobar.csv', 'z']]);
  // The marker "docs/" takes one of the two places on the first page and is then left out, which
  // leaves one key. Folders come first within a page, not across pages.
  expect(await pages('docs/', 2)).toEqual([['docs/a.txt'], ['docs/b/']]);
  expect(await pages('docs/')).toEqual([['docs/b/', 'docs/a.txt']]);
  expect(await pages(' docs/')).toEqual([[' docs/foo.txt']]);
  // A folder with nothing but its marker gives one empty page.
  expect(await pages('foo/')).toEqual([[]]);
  // No object is named "docs/b/", so its entry comes from the prefix and has size 0; the body
  // "text" makes the four bytes of the other.
  const listing = await session.api.listObjectsForBucket({ bucketName: 'photos', prefix: 'docs/' });
  expect(listing).toMatchObject({
    objects: [
      { key: 'docs/b/', size: 0, isFolder: true },
      {
        key: 'docs/a.txt',
        size: 4,
        isFolder: false,
        lastModified: expect.any(Date),
        storageClass: 'STANDARD',
      },
    ],
  });
});

// Here "docs/b/c.txt" appears itself and "docs/b/" does not; the marker "docs/" is still left out.
test('lists what is in folders in place of them when asked to', async () => {
  const request = { bucketName: 'photos', prefix: 'docs/', withFolderContents: true };
  expect(await session.api.listObjectsForBucket(request)).toMatchObject({
    objects: [{ key: 'docs/a.txt' }, { key: 'docs/b/c.txt', isFolder: false }],
  });
});

test('takes keys as they come from a server that does not encode them', async () => {
  const listing = await session.api.listObjectsForBucket({ bucketName: 'plain' });
  expect(listing).toMatchObject({ objects: [{ key: '100%+1 a%20b' }] });
});

test.each([
  ['hollow', 'a/', 'a/b'],
  ['half-encoded', 'a+b/', 'a+b/c+d e'],
])('understands the listing of a %s server', async (bucketName, prefix, key) => {
  const listing = await session.api.listObjectsForBucket({ bucketName, prefix });
  expect(listing).toMatchObject({ success: true, objects: [{ key }] });
});

test.each([
  [{ status: 404, code: 'NoSuchBucket' }, 'The bucket "photos" does not exist.'],
  [
    { status: 403, code: 'AccessDenied', message: 'No: an explicit deny in a resource-based policy' },
    'Access denied. You do not have permission to list objects in this bucket.',
    'No: an explicit deny in a resource-based policy',
  ],
  [{ status: 400, code: 'InvalidBucketName' }, 'The bucket name "photos" is not valid.'],
  [{ status: 400, code: 'ExpiredToken', message: 'The token has expired.' }, 'The token has expired.'],
])('says why it cannot list: %j', async (fault, error, denial?: string) => {
  aws.fault('ListObjectsV2', fault);
  const listing = await session.api.listObjectsForBucket({ bucketName: 'photos' });
  // A failed listing still brings an empty `objects`. `denial` is expected just in the row that
  // gives one, as spreading undefined adds nothing.
  expect(listing).toEqual({
    success: false,
    code: fault.code,
    error,
    objects: [],
    ...(denial && { denial }),
  });
});

// A web page with status 200 and a 502 without a body both have to fail, or the user would see a
// folder with nothing in it.
test.each([
  ['web-page', 'InvalidResponse', 'What answered is no S3 storage.'],
  ['bad-gateway', 'HTTP_502', 'Unknown error listing objects.'],
])('does not take a %s for an empty folder', async (bucketName, code, error) => {
  const listing = await session.api.listObjectsForBucket({ bucketName });
  expect(listing).toMatchObject({ success: false, code, error: expect.stringContaining(error) });
});

test.each([
  ['all-keys', 'Asked for "a/" alone, the server also listed "taxes/2025.pdf".'],
  ['all-folders', 'Asked for "a/" alone, the server also listed "taxes/".'],
  ['circle', 'The listing does not end: the server leads from one page to the same again.'],
  ['empty', 'The listing does not end: the server sent 1,000 empty pages in a row.'],
])('does not take for a folder what a server with %s lists', async (bucketName, error) => {
  let [pages, continuationToken]: [number, string | undefined] = [0, undefined];
  for (;;) {
    const page = await session.api.listObjectsForBucket({ bucketName, prefix: 'a/', continuationToken });
    if (!page.success) {
      expect(page).toMatchObject({ code: 'InvalidResponse', error: expect.stringContaining(error) });
      break;
    }
    pages += 1;
    // Stops the test itself if no failure comes. The limit lies above 1,000, as that many empty
    // pages may pass before the failure.
    expect(pages).toBeLessThan(1100);
    continuationToken = page.nextContinuationToken;
  }
});

test('takes the session to the Region of the listed bucket, unless that is only looked at beside another', async () => {
  const regionAfter = async (request: { bucketName: string; keepsRegion?: boolean }) => {
    expect(await session.api.listObjectsForBucket(request)).toMatchObject({ success: true });
    return session.clients.getCurrentRegion();
  };
  // The order counts: were "far" listed without `keepsRegion` first, the session would already be
  // in eu-west-1 and the check with `keepsRegion` would fail.
  expect(await regionAfter({ bucketName: 'photos' })).toBe('us-east-1');
  expect(await regionAfter({ bucketName: 'far', keepsRegion: true })).toBe('us-east-1');
  expect(await regionAfter({ bucketName: 'far' })).toBe('eu-west-1');
});

// The reply carries a token as well, but an `IsTruncated` of false outweighs it.
test('ends with the page that a server calls the last', async () => {
  const listing = await session.api.listObjectsForBucket({ bucketName: 'last' });
  expect(listing).toMatchObject({ isTruncated: false, nextContinuationToken: undefined });
});

test('gives up a listing that drips, once', async () => {
  // One blank every 50 ms makes about 6 bytes in 0.3 seconds, far below 1,000.
  const pace = { seconds: 0.3, bytes: 1000 };
  const client = aws.client({ endpoint: aws.endpoint, ...clientNetworkConfig(undefined, { pace }) });
  await expect(listPage(client, { Bucket: 'dripping' })).rejects.toMatchObject({
    Code: 'TimeoutError',
    message: expect.stringContaining('next to nothing'),
  });
  // A repeat would drip just the same, so the client must not try again.
  expect(aws.requests({ bucket: 'dripping' })).toHaveLength(1);
  client.destroy();
});

test('finds keys in a bucket of another Region, and counts what the search has cost there', async () => {
  const search = await session.api.searchInBucket({ bucketName: 'far', pattern: ' Foo ' });
  // The pattern is trimmed and its case ignored, so " Foo " also finds "a/FOO.txt". One request is
  // enough to go through all eight keys. Times are ISO text here, while the listing gives a
  // `Date`.
  expect(search).toEqual({
    success: true,
    results: [' docs/foo.txt', 'a/FOO.txt', 'foo/', 'foobar.csv'].map((key) => ({
      key,
      size: 4,
      lastModified: expect.stringMatching(/^\d{4}-.*Z$/),
      isFolder: key === 'foo/',
    })),
    truncated: false,
    listRequests: 1,
    scannedObjects: 8,
    maxListRequests: 500,
  });
  expect(session.events).toEqual([['regionUpdated', 'eu-west-1']]);
});

test('a search ends with the next one, or when nobody waits for it', async () => {
  const search = () => session.api.searchInBucket({ bucketName: 'endless', pattern: 'b' });
  const ended = { success: false, error: 'The search was ended.', results: [] };
  // Not awaited, so that the second search starts while the first is still running; that ends the
  // first, and `endSearchInBucket` ends the second.
  const first = search();
  const second = search();
  expect(await first).toEqual(ended);
  await session.api.endSearchInBucket();
  expect(await second).toEqual(ended);
});

// Each page holds the one key "a", so hits and requests rise together: 2.5 results become 3 and -5
// become 1. Nothing matches "b", so that search goes on to the limit of 500 requests and is the
// one called truncated.
test.each([
  [
    { pattern: 'a', maxResults: 2.5 },
    { hits: 3, truncated: false, listRequests: 3 },
  ],
  [
    { pattern: 'a', maxResults: -5 },
    { hits: 1, truncated: false, listRequests: 1 },
  ],
  [{ pattern: 'b' }, { hits: 0, truncated: true, listRequests: 500 }],
])('ends a search %j', async (search, expected) => {
  const found = await session.api.searchInBucket({ bucketName: 'endless', ...search });
  expect({ hits: found.results.length, ...found }).toMatchObject(expected);
});
