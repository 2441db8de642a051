/*
 * Plans moves against a local AWS and checks the whole answer: counts, request estimate, warnings
 * and reported progress. Small folders are real objects in one bucket. Folders too large to create
 * are listed from the pages in `huge`, which a canned answer serves for the bucket of that name,
 * while its settings are still read from the local AWS. The helpers plan and planHuge flatten each
 * warning to a line of text, so that tests can compare severity, id and message at once.
 */
import { CreateBucketCommand, PutBucketVersioningCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import type { Fault } from '../../../../../test/aws/index.ts';
import { startAwsForTests } from '../../../../../test/support/awsForTests.ts';
import { planFolderMove } from './planFolderMove.ts';

const bucketName = 'photos';
const fiveGiB = 5 * 1024 ** 3;

/** Listed by a bucket that is too large for the local AWS, by folder and page. */
const huge: Record<string, string[][]> = {};
/**
 * The key goes into the XML as it is, so it must not need escaping. Without a storage class the
 * element is left out, and the object counts as STANDARD.
 */
const object = (key: string, size = 1, storageClass = '') =>
  `<Contents><Key>${key}</Key><Size>${size}</Size>${storageClass && `<StorageClass>${storageClass}</StorageClass>`}</Contents>`;
/**
 * Numbers run on across pages, so index 5 of the third page is "old/2005". The same numbers under
 * two folders make keys that collide after a move.
 */
const pagesOf = (folder: string, pages: number) =>
  Array.from({ length: pages }, (_, page) =>
    Array.from({ length: 1000 }, (_, index) => object(`${folder}${page * 1000 + index}`)),
  );

const aws = await startAwsForTests({
  bucket: { Bucket: bucketName, ObjectOwnership: 'BucketOwnerEnforced' },
  answers: [
    {
      match: { bucket: 'huge', operation: 'ListObjectsV2' },
      reply({ query }) {
        const pages = huge[query.prefix ?? ''] ?? [[]];
        // The token is the number of pages already served. Of three pages, the first request has
        // none and gets page 1 with token 1, and the third gets page 3 without a token, which ends
        // the listing.
        const next = Number(query['continuation-token'] ?? 0) + 1;
        const more = next < pages.length ? `<NextContinuationToken>${next}</NextContinuationToken>` : '';
        const objects = pages[next - 1]!.join('');
        return new Response(`<ListBucketResult><Name>huge</Name>${objects}${more}</ListBucketResult>`);
      },
    },
  ],
});
/**
 * A single attempt, so that an injected fault comes through at once instead of being retried by
 * the SDK.
 */
const client = aws.client({ endpoint: aws.endpoint, maxAttempts: 1 });

const put = (...keys: string[]) =>
  Promise.all(
    keys.map((Key) => aws.client().send(new PutObjectCommand({ Bucket: bucketName, Key, Body: 'x' }))),
  );

/**
 * What is in `more` comes last and replaces the defaults. Its loose type lets tests pass values
 * that the request should not have.
 */
const plan = async (sourcePrefix: string, destinationPrefix: string, more: object = {}) => {
  const progress: number[] = [];
  const request = { bucketName, sourcePrefix, destinationPrefix, ...more };
  const found = await planFolderMove(
    () => client,
    request,
    (counted) => {
      progress.push(counted.scannedObjects);
    },
  );
  const warnings = found.warnings.map(({ id, severity, message }) => `${severity} ${id}: ${message}`);
  return { ...found, warnings, progress };
};

const planHuge = async (pages: typeof huge, scanCap?: unknown) => {
  // `huge` is shared by the tests, so both folders are set anew each time; a test's own "new/"
  // wins over the empty one.
  Object.assign(huge, { 'new/': [[]] }, pages);
  await aws.client().send(new CreateBucketCommand({ Bucket: 'huge' }));
  return await plan('old/', 'new/', { bucketName: 'huge', scanCap });
};

test('tells what will be moved, and where to', async () => {
  await put('old/', 'old/a//b', 'old/fox 🦊\r\n%2F', 'older/c', 'old');
  // "older/c" and "old" lie outside the prefix "old/", so 3 of 5 objects count. The puts are 2
  // listings for the plan, 1 for the run and 3 copies; the gets are 4 looks at each object.
  expect(await plan('old/', '/new/place', { bucketName: ` ${bucketName} ` })).toEqual({
    bucketName,
    sourcePrefix: 'old/',
    destinationPrefix: 'new/place/',
    objectCount: 3,
    totalBytes: 3,
    exact: true,
    storageClasses: [{ storageClass: 'STANDARD', objects: 3, bytes: 3 }],
    largeObjects: 0,
    versioning: 'Off',
    requests: { putClassRequests: 6, getClassRequests: 12, deleteRequests: 3 },
    warnings: [],
    sample: [
      { from: 'old/', to: 'new/place/' },
      { from: 'old/a//b', to: 'new/place/a//b' },
      { from: 'old/fox 🦊\r\n%2F', to: 'new/place/fox 🦊\r\n%2F' },
    ],
    progress: [3],
  });
});

test('warns of objects that will stay where they are', async () => {
  // With "new/" the long key has 4 + 1,020 = 1,024 bytes and just fits; with "newer/" it has
  // 1,026.
  const long = 'x'.repeat(1020);
  await put('old/', 'old/a', 'old/b', `old/${long}`, 'new/', 'new/a', 'new/c');
  expect(await plan('old/', 'new')).toMatchObject({
    objectCount: 4,
    warnings: [expect.stringMatching(/^warning conflicts: 2 destination key\(s\) already exist\./)],
  });
  expect((await plan('old/', 'newer')).warnings).toEqual([
    "warning key-length: 1 destination key(s) would exceed S3's 1,024-byte limit; those objects stay in place.",
  ]);
  expect(await plan('none/', 'new')).toMatchObject({
    objectCount: 0,
    warnings: ['blocking empty: No objects were found under this folder.'],
    progress: [0],
  });
});

test('objects that would land in the moved folder again are no conflicts: they stay', async () => {
  // "backup/a" becomes "a", which is taken: the one conflict. "backup/backup/x" becomes
  // "backup/x", which is taken as well but counts as nested only.
  await put('backup/a', 'backup/x', 'backup/backup/x', 'backup/backup/y', 'a');
  expect(await plan('backup/', '')).toMatchObject({
    destinationPrefix: '',
    objectCount: 4,
    warnings: [
      expect.stringMatching(/^warning conflicts: 1 destination/),
      expect.stringMatching(/^warning nested-destination: 2 object\(s\) would land back inside backup\/ /),
    ],
  });
});

test.each<[string, string, string[], Fault]>([
  ['may not be read', 'Unknown', ['info settings-unknown'], { status: 403, code: 'AccessDenied' }],
  ['are taken for a listing', 'Unknown', ['info settings-unknown'], { ignoreQuery: true }],
  ['are unknown to the server', 'Off', [], { status: 501, code: 'NotImplemented' }],
])('where the settings of the bucket %s, versioning is "%s"', async (_, versioning, warnings, fault) => {
  await put('old/a');
  // Only the two settings fail, so the listings work and the plan is still made.
  aws.fault({ operation: /^Get(BucketVersioning|ObjectLockConfiguration)$/ }, fault);
  const found = await plan('old/', 'new/');
  expect(found.versioning).toBe(versioning);
  expect(found.warnings.map((warning) => warning.split(':')[0])).toEqual(warnings);
});

test('tells what versioning and Object Lock keep of the originals', async () => {
  // A bucket with Object Lock has versioning from the start, hence both warnings, beside the one
  // for having no objects.
  await aws.client().send(new CreateBucketCommand({ Bucket: 'locked', ObjectLockEnabledForBucket: true }));
  expect(await plan('old/', 'new/', { bucketName: 'locked' })).toMatchObject({
    versioning: 'Enabled',
    warnings: [
      expect.stringMatching(/^blocking empty/),
      expect.stringMatching(/^warning versioning: Versioning is enabled\./),
      expect.stringMatching(/^warning object-lock: /),
    ],
  });
  const VersioningConfiguration = { Status: 'Suspended' } as const;
  await put('old/a');
  await aws.client().send(new PutBucketVersioningCommand({ Bucket: bucketName, VersioningConfiguration }));
  expect(await plan('old/', 'new/')).toMatchObject({
    versioning: 'Suspended',
    warnings: [expect.stringMatching(/^warning versioning: Versioning is suspended\./)],
  });
});

test('counts large and archived objects, also behind an empty page', async () => {
  // One byte less than 5 GiB is still copied at once, 5 GiB is not. At 512 MiB a part, "old/c"
  // would need 9,501 parts; the plan has 9,500, so its parts are larger.
  const found = await planHuge({
    'old/': [
      [object('old/a', fiveGiB - 1), object('old/b', fiveGiB, 'GLACIER')],
      [],
      [
        object('old/c', 9500 * 512 * 1024 ** 2 + 1, 'INTELLIGENT_TIERING'),
        object('old/d', 1, 'DEEP_ARCHIVE'),
      ],
    ],
  });
  // The gets are 4 objects × (4 looks + 1 for the rights) + 2 for the tags of the large ones.
  // Progress is reported for the empty page, too.
  expect(found).toMatchObject({
    objectCount: 4,
    largeObjects: 2,
    storageClasses: [
      { storageClass: 'INTELLIGENT_TIERING', objects: 1 },
      { storageClass: 'GLACIER', objects: 1, bytes: fiveGiB },
      { storageClass: 'STANDARD', objects: 1, bytes: fiveGiB - 1 },
      { storageClass: 'DEEP_ARCHIVE', objects: 1 },
    ],
    // 5 listings, a copy of each, 2 more for the large ones, and their parts: 10 and 9,500.
    requests: { putClassRequests: 5 + 4 + 4 + 9510, getClassRequests: 22, deleteRequests: 4 },
    warnings: [
      expect.stringMatching(/^warning archived: 2 object/),
      expect.stringMatching(/^info intelligent-tiering: 1 Intelligent/),
      expect.stringMatching(/^info large-objects: 2 object\(s\) .* \(9,510 part requests\)/),
    ],
    progress: [2, 2, 4],
  });
});

// The cap is checked between pages, so 1,001 lets the second page in and counts 2,000. At exactly
// 3,000 nothing is left to list, and the count is exact.
test.each([
  [1, 1000, false],
  [-5, 1000, false],
  [1001, 2000, false],
  [3000, 3000, true],
  [0, 3000, true],
  ['many', 3000, true],
])('asked for at most %j objects, counts %i of 3,000', async (scanCap, objectCount, exact) => {
  const found = await planHuge({ 'old/': pagesOf('old/', 3) }, scanCap);
  expect(found).toMatchObject({ objectCount, exact });
  expect(found.warnings).toEqual(
    exact ? [] : [expect.stringMatching(/^warning capped: The review stopped after [12],000 objects\./)],
  );
});

test('does not take a listing for whole that ends too early', async () => {
  // The page says that more follows but gives no token. Its object is counted, and the plan
  // reports a lower bound.
  const found = await planHuge({ 'old/': [[object('old/a'), '<IsTruncated>true</IsTruncated>']] });
  expect(found).toMatchObject({ objectCount: 1, exact: false, warnings: [expect.stringMatching(/capped/)] });
});

test('compares with no more than 10,000 keys at the destination', async () => {
  // All 11,000 new keys exist at the destination, but only the first 10,000 of its keys are held,
  // hence "10,000+".
  const found = await planHuge({ 'old/': pagesOf('old/', 11), 'new/': pagesOf('new/', 25) });
  expect(found.warnings).toEqual([expect.stringMatching(/^warning conflicts: 10,000\+ destination key/)]);
});

test('fails where a listing does, and asks nothing about what cannot be moved', async () => {
  const refused = (bucket: unknown, from = 'old/') =>
    expect(plan(from, 'new/', { bucketName: bucket })).rejects;
  for (const name of ['', undefined, 'a/b', 'a b', 'a\\b'])
    await refused(name).toMatchObject({ message: 'A valid bucket name is required.' });
  await refused(bucketName, 'new/').toMatchObject({ code: 'InvalidInput' });
  // Names and folders are checked before anything is sent.
  expect(aws.requests()).toEqual([]);
  // Unlike unreadable settings, a failed listing ends the plan, and its error arrives unchanged.
  aws.fault({ operation: 'ListObjectsV2' }, { status: 403, code: 'AccessDenied', message: 'Not for you' });
  await refused(bucketName).toMatchObject({ name: 'AccessDenied', message: 'Not for you' });
});
