/*
 * Starts a bench S3 server for each test and sends it commands of the AWS SDK, so that its replies
 * are judged as a real client parses them. The tests cover making and deleting buckets, the region
 * check, listings of versions and a server that lacks an operation. Every server is bound with
 * `await using` and goes away with its test, so no state passes from one to the next. Both tests
 * of paged listings rest on `versionPages`, which follows the markers to the last page.
 */
import {
  CreateBucketCommand,
  CreateMultipartUploadCommand,
  DeleteBucketCommand,
  DeleteObjectCommand,
  DeleteObjectsCommand,
  GetBucketVersioningCommand,
  GetObjectCommand,
  HeadBucketCommand,
  ListBucketsCommand,
  ListObjectVersionsCommand,
  type ListObjectVersionsCommandInput,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { createSdkClient } from './createSdkClient.ts';
import { startBenchServer } from './s3Server.ts';

const Bucket = 'photos';

/** What the pages of a listing name, with the versions and whether each is the latest. */
async function versionPages(client: S3Client, input: Partial<ListObjectVersionsCommandInput>) {
  const pages: string[][] = [];
  // The first request carries no markers from here, so a `KeyMarker` in `input` sets the start.
  // Later pages spread `next` last, which overrides it; in the other order the same page would
  // come again and again.
  for (let next = {}, isTruncated = true; isTruncated; ) {
    const page = await client.send(
      new ListObjectVersionsCommand({ Bucket, EncodingType: 'url', ...input, ...next }),
    );
    // Names are grouped by kind, not in the order of their keys: versions, then delete markers,
    // then prefixes. A test that mixes kinds has to expect this order or sort.
    const names = [
      ...(page.Versions ?? []).map(({ Key, VersionId, IsLatest }) => `${Key} ${VersionId} ${IsLatest}`),
      ...(page.DeleteMarkers ?? []).map(({ Key, VersionId }) => `${Key} ${VersionId} deleted`),
      ...(page.CommonPrefixes ?? []).map(({ Prefix }) => Prefix!),
    ];
    // The plus signs go first, because `decodeURIComponent` leaves them alone. A real plus has to
    // arrive as %2B to survive: "a+b%2Bc" becomes "a b+c".
    pages.push(names.map((name) => decodeURIComponent(name.replaceAll('+', ' '))));
    // The marker goes back decoded, since the SDK encodes it again for the query. Without a marker
    // it stays undefined.
    const marker = page.NextKeyMarker && decodeURIComponent(page.NextKeyMarker.replaceAll('+', ' '));
    next = { KeyMarker: marker, VersionIdMarker: page.NextVersionIdMarker };
    isTruncated = page.IsTruncated!;
  }
  return pages;
}

it('makes buckets where it stands, each once, and deletes them when they are empty', async () => {
  await using server = await startBenchServer({ region: 'garage', buckets: { [Bucket]: {} } });
  const client = server.client();
  // Turns a failure into its name, so that successes and refusals can be compared in one list and
  // none of them ends the test.
  const outcomeOf = (sent: Promise<unknown>) =>
    sent.then(
      () => 'done',
      (error) => error.name,
    );
  const create = (name: string, LocationConstraint?: string) => {
    // Without a constraint this is undefined, and spreading it adds nothing to the command.
    const place = LocationConstraint && { CreateBucketConfiguration: { LocationConstraint } };
    return outcomeOf(client.send(new CreateBucketCommand({ Bucket: name, ...(place as object) })));
  };
  // The elements are awaited from left to right. The last one asks for the bucket that the server
  // has had from its start.
  expect([
    await create('plain'),
    await create('placed', 'garage'),
    await create('elsewhere', 'eu-west-1'),
    await create(Bucket),
  ]).toEqual(['done', 'done', 'InvalidLocationConstraint', 'BucketAlreadyOwnedByYou']);

  const drop = () => outcomeOf(client.send(new DeleteBucketCommand({ Bucket })));
  // This upload is never completed. The bucket can still be deleted below once "a" is gone, which
  // shows that an unfinished upload does not count as content.
  await client.send(new CreateMultipartUploadCommand({ Bucket, Key: 'half' }));
  await client.send(new PutObjectCommand({ Bucket, Key: 'a', Body: '' }));
  expect(await drop()).toBe('BucketNotEmpty');
  await client.send(new DeleteObjectCommand({ Bucket, Key: 'a' }));
  // The second deletion starts after the first has ended, and so finds no bucket.
  expect([await drop(), await drop()]).toEqual(['done', 'NoSuchBucket']);
  expect(await client.send(new ListBucketsCommand())).toMatchObject({
    Buckets: [{ Name: 'plain' }, { Name: 'placed' }],
  });
});

it('serves only its own Region, and names it to others', async () => {
  await using server = await startBenchServer({ region: 'garage', buckets: { [Bucket]: {} } });
  const stranger = server.client({ region: 'us-east-1' });
  await expect(stranger.send(new ListBucketsCommand())).rejects.toMatchObject({
    name: 'AuthorizationHeaderMalformed',
    message: expect.stringContaining("the region 'us-east-1' is wrong; expecting 'garage'"),
    Region: 'garage',
  });
  expect(await server.client().send(new HeadBucketCommand({ Bucket }))).toMatchObject({
    BucketRegion: 'garage',
  });
});

it('lists each object as its version "null", in pages, and deletes no other version', async () => {
  // These 1001 keys and the five odd ones make 1006, one page of 1000 and one of 6.
  const many = Object.fromEntries(Array.from({ length: 1001 }, (_, index) => [`many/${index}`, '']));
  const odd = ['a b+c', 'folder/one', 'folder/two', 'line\nbreak', 'z'];
  const content = { ...many, ...Object.fromEntries(odd.map((key) => [key, key])) };
  await using server = await startBenchServer({ buckets: { [Bucket]: content } });
  const client = createSdkClient(server);
  const pagesOf = (input: Partial<ListObjectVersionsCommandInput>) => versionPages(client, input);
  const version = (key: string) => `${key} null true`;
  expect((await pagesOf({})).map(({ length }) => length)).toEqual([1000, 6]);
  // A common prefix counts as one entry, however many keys it stands for. The five entries thus
  // fill pages of 2, 2 and 1, and the 1001 keys below "many/" take a single place.
  expect(await pagesOf({ Delimiter: '/', MaxKeys: 2 })).toEqual([
    [version('a b+c'), 'folder/'],
    [version('line\nbreak'), 'many/'],
    [version('z')],
  ]);
  // The last page is full here and must still say that nothing follows, or a third, empty page
  // would appear.
  expect(await pagesOf({ Prefix: 'folder/', MaxKeys: 1 })).toEqual([
    [version('folder/one')],
    [version('folder/two')],
  ]);

  // `other` names a key that exists, with a version that it does not have, so a refusal can only
  // be due to the version.
  const [mine, other] = [
    { Key: 'z', VersionId: 'null' },
    { Key: 'a b+c', VersionId: 'other' },
  ];
  expect(
    await client.send(new DeleteObjectsCommand({ Bucket, Delete: { Objects: [mine, other] } })),
  ).toMatchObject({ Deleted: [mine], Errors: [{ ...other, Code: 'NoSuchVersion' }] });
  const missing = { name: 'NoSuchVersion' };
  await expect(client.send(new GetObjectCommand({ Bucket, ...other }))).rejects.toMatchObject(missing);
  await expect(client.send(new DeleteObjectCommand({ Bucket, ...other }))).rejects.toMatchObject(missing);
  // The object has outlived both attempts to delete its other version.
  expect(await pagesOf({ Delimiter: '/', Prefix: 'a' })).toEqual([[version('a b+c')]]);
  // The first request is made in any case, so a listing without entries is one empty page and not
  // an empty list.
  expect(await pagesOf({ Prefix: 'z' })).toEqual([[]]);
});

it('tells the history of each key in a computed folder, page by page', async () => {
  await using server = await startBenchServer({
    buckets: { [Bucket]: { 'a/': { keys: 100_000, past: 'dv' }, b: 'b' } },
  });
  const client = server.client();
  const versioning = await client.send(new GetBucketVersioningCommand({ Bucket }));
  expect(versioning).toMatchObject({ Status: 'Enabled' });
  const end = 'a/file-0099999.txt';
  // Each number is filled up to 32 characters from the left: 3 becomes
  // "version.version.version.version3".
  const [newest, marker, oldest] = [3, 2, 1].map((version) => `${version}`.padStart(32, 'version.'));
  const entries = [`${end} ${newest} true`, `${end} ${marker} deleted`, `${end} ${oldest} false`];
  // After the marker come three entries of the last key and one of "b". Pages of 1, 2 and 3
  // entries make 4, 2 and 2 pages, and some of them end in the middle of a key's history, where
  // the key alone would not tell how to go on.
  for (const MaxKeys of [1, 2, 3]) {
    const pages = await versionPages(client, { KeyMarker: 'a/file-0099998.txt', MaxKeys });
    expect(pages.flat().toSorted()).toEqual([...entries, 'b null true'].toSorted());
    expect(pages).toHaveLength(Math.ceil(4 / MaxKeys));
  }
  // The numbers in the names have seven digits and the prefix fixes five, which leaves 100 keys
  // with three entries each.
  expect(await versionPages(client, { Prefix: 'a/file-00000' })).toMatchObject({
    length: 1,
    0: { length: 300 },
  });
  expect(await versionPages(client, { Delimiter: '/' })).toEqual([['b null true', 'a/']]);

  const { Versions = [], DeleteMarkers = [] } = await client.send(new ListObjectVersionsCommand({ Bucket }));
  // The first version, the first delete marker and the second version are the history of the first
  // key, from new to old, in steps of one hour.
  const times = [Versions[0], DeleteMarkers[0], Versions[1]].map((entry) => entry!.LastModified!.getTime());
  expect([times[0]! - times[1]!, times[1]! - times[2]!]).toEqual([3_600_000, 3_600_000]);
  // An older version can be read by its id; a refusal would reject and fail the test.
  await client.send(new GetObjectCommand({ Bucket, Key: end, VersionId: oldest }));
});

it('can lack what it knows, as lesser servers do', async () => {
  await using server = await startBenchServer({
    buckets: { [Bucket]: {} },
    lacking: ['ListObjectVersions'],
  });
  await expect(server.client().send(new ListObjectVersionsCommand({ Bucket }))).rejects.toMatchObject({
    name: 'NotImplemented',
    $metadata: { httpStatusCode: 501 },
  });
});
