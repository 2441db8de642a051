/*
 * Tests the search across the buckets of the signed-in account, and their listing, against a
 * server from startAwsForTests. The tests share one session up to the sign-out case, and those
 * after it make their own. Two made-up buckets answer each listing with another page to follow, so
 * a search in them stops only at a limit or when it is ended.
 */
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBuckets } from '../testBuckets.ts';

/** Lists so many keys that end with a number, and says that more follow. */
const listing = (keys: number) => () =>
  new Response(
    `<ListBucketResult>${Array.from({ length: keys }, (_, index) => `<Contents><Key>copy ${index}</Key></Contents>`).join('')}
    <IsTruncated>true</IsTruncated><NextContinuationToken>${crypto.randomUUID()}</NextContinuationToken></ListBucketResult>`,
  );
/**
 * "endless" gives one key a page and "huge" a thousand. Neither is created, so a listing of all
 * buckets does not name them.
 */
const aws = await startAwsForTests({
  answers: [
    { match: { bucket: 'endless' }, reply: listing(1) },
    { match: { bucket: 'huge' }, reply: listing(1000) },
  ],
});
let session: TestBuckets;

beforeAll(async () => {
  const far = aws.client({ region: 'eu-west-1' });
  await far.send(
    new CreateBucketCommand({
      Bucket: 'far',
      CreateBucketConfiguration: { LocationConstraint: 'eu-west-1' },
    }),
  );
  for (const Bucket of ['near', 'closed']) await aws.client().send(new CreateBucketCommand({ Bucket }));
  for (const [Bucket, Key] of [
    ['far', 'Annual REPORT.pdf'],
    ['far', 'notes'],
    ['far', 'cafe\u0301'],
    ['near', 'reports/1'],
    ['near', 'reports/2'],
    ['near', 'reports/3'],
  ])
    await far.send(new PutObjectCommand({ Bucket, Key, Body: 'text' }));
  session = new TestBuckets(aws.credentials);
});
afterAll(() => session[Symbol.dispose]());

const search = (...[request]: Parameters<typeof session.api.tier4SearchAcrossBuckets>) =>
  session.api.tier4SearchAcrossBuckets(request);

test('finds keys in the buckets of all Regions, and names those that it may not list', async () => {
  aws.fault(
    { operation: 'ListObjectsV2', bucket: 'closed' },
    { status: 403, code: 'AccessDenied', message: 'No.' },
  );
  // The answers come in another order than the buckets are in.
  aws.fault({ operation: 'ListObjectsV2', bucket: 'far' }, { delay: 200 });
  const found = (bucketName: string, key: string) => ({
    bucketName,
    key,
    size: 4,
    lastModified: expect.stringMatching(/Z$/),
  });
  // Without bucketNames all buckets are searched. "reports/3" falls to the limit of 2 per bucket,
  // which does not set globalLimitReached. "far" still comes before "near", though its answer is
  // delayed.
  expect(await search({ pattern: 'Report', maxResultsPerBucket: 2 })).toEqual({
    success: true,
    results: [found('far', 'Annual REPORT.pdf'), found('near', 'reports/1'), found('near', 'reports/2')],
    skippedBuckets: [{ bucketName: 'closed', error: 'No.' }],
    globalLimitReached: false,
  });
  // The results follow the order of the names in the request.
  expect(await search({ pattern: 'report', bucketNames: ['near', 'far'] })).toMatchObject({
    results: [{ key: 'reports/1' }, { key: 'reports/2' }, { key: 'reports/3' }, { bucketName: 'far' }],
  });
  expect(await search({ pattern: 'CAFÉ' })).toMatchObject({ results: [{ key: 'cafe\u0301' }] });
});

test('ends with the 10,000th result', async () => {
  // The limit per bucket is far above 10,000, so only the overall one can end this: 10 pages of
  // 1000 hits. "near" has no match and takes none of that room.
  const everything = { pattern: 'COPY', bucketNames: ['huge', 'near'], maxResultsPerBucket: 1_000_000 };
  expect(await search(everything)).toMatchObject({ results: { length: 10_000 }, globalLimitReached: true });
  expect(aws.requests({ bucket: 'huge' })).toHaveLength(10);
});

// The sign-out has to stay last, as it ends the session that the other cases search with.
test.each([
  ['a new search', () => search({ pattern: 'report', bucketNames: ['near'] }), 'The search was ended.'],
  ['the window', () => session.api.tier4EndSearch(), 'The search was ended.'],
  [
    'a sign-out',
    async () => session.signOut(),
    'Connection changed during the operation. Retry with the current profile.',
  ],
])('asks for nothing more once it was ended by %s', async (_, end, error) => {
  // No key contains this text, so no limit of results can end the search.
  const searching = search({ pattern: 'missing', bucketNames: ['endless', 'near', 'far'] });
  const pages = () => aws.requests({ bucket: 'endless' }).length;
  // Makes sure that the search is well under way before it is ended.
  await expect.poll(pages).toBeGreaterThan(2);
  await end();
  const asked = pages();
  expect(await searching).toEqual({ success: false, error });
  using other = new TestBuckets(aws.credentials);
  // Gives a search that had wrongly gone on the time to ask for more pages. It uses a session of
  // its own, since the shared one may be signed out.
  for (let round = 0; round < 5; round += 1) await other.api.tier4ListAllBuckets();
  // One page was on its way.
  expect(pages()).toBeLessThanOrEqual(asked + 1);
});

test('needs a text and a sign-in', async () => {
  using nobody = new TestBuckets(aws.credentials);
  // Signed in, so it is the empty text that fails.
  expect(await nobody.api.tier4SearchAcrossBuckets({ pattern: '' })).toMatchObject({ success: false });
  nobody.signOut();
  const refused = { success: false, error: 'No credentials' };
  expect(await nobody.api.tier4SearchAcrossBuckets({ pattern: 'a' })).toEqual(refused);
  expect(await nobody.api.tier4ListAllBuckets()).toEqual(refused);
  // Neither the bad input nor the missing sign-in led to a request.
  expect(aws.requests()).toEqual([]);
});

test('lists the buckets with the time of their creation', async () => {
  using own = new TestBuckets(aws.credentials, aws.endpoint);
  expect(await own.api.tier4ListAllBuckets()).toEqual({
    success: true,
    buckets: ['closed', 'far', 'near'].map((name) => ({ name, creationDate: expect.stringMatching(/Z$/) })),
  });
});
