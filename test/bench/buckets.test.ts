import {
  CreateBucketCommand,
  CreateMultipartUploadCommand,
  DeleteBucketCommand,
  DeleteObjectCommand,
  DeleteObjectsCommand,
  GetObjectCommand,
  HeadBucketCommand,
  ListBucketsCommand,
  ListObjectVersionsCommand,
  type ListObjectVersionsCommandInput,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { createCompatibleS3Client } from '../../packages/main/connections/compatible/client.ts';
import { startBenchServer } from './s3Server.ts';

const Bucket = 'photos';

it('makes buckets where it stands, each once, and deletes them when they are empty', async () => {
  await using server = await startBenchServer({ region: 'garage', buckets: { [Bucket]: {} } });
  const client = server.client();
  const outcomeOf = (sent: Promise<unknown>) =>
    sent.then(
      () => 'done',
      (error) => error.name,
    );
  const create = (name: string, LocationConstraint?: string) => {
    const place = LocationConstraint && { CreateBucketConfiguration: { LocationConstraint } };
    return outcomeOf(client.send(new CreateBucketCommand({ Bucket: name, ...(place as object) })));
  };
  expect([
    await create('plain'),
    await create('placed', 'garage'),
    await create('elsewhere', 'eu-west-1'),
    await create(Bucket),
  ]).toEqual(['done', 'done', 'InvalidLocationConstraint', 'BucketAlreadyOwnedByYou']);

  const drop = () => outcomeOf(client.send(new DeleteBucketCommand({ Bucket })));
  await client.send(new CreateMultipartUploadCommand({ Bucket, Key: 'half' }));
  await client.send(new PutObjectCommand({ Bucket, Key: 'a', Body: '' }));
  expect(await drop()).toBe('BucketNotEmpty');
  await client.send(new DeleteObjectCommand({ Bucket, Key: 'a' }));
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
  const many = Object.fromEntries(Array.from({ length: 1001 }, (_, index) => [`many/${index}`, '']));
  const odd = ['a b+c', 'folder/one', 'folder/two', 'line\nbreak', 'z'];
  const content = { ...many, ...Object.fromEntries(odd.map((key) => [key, key])) };
  await using server = await startBenchServer({ buckets: { [Bucket]: content } });
  const client = createCompatibleS3Client({ ...server, endpoint: { ...server, forcePathStyle: true } });
  const pagesOf = async (input: Partial<ListObjectVersionsCommandInput>) => {
    const pages: string[][] = [];
    for (let next = {}, isTruncated = true; isTruncated; ) {
      const page = await client.send(
        new ListObjectVersionsCommand({ Bucket, EncodingType: 'url', ...input, ...next }),
      );
      const names = [
        ...(page.Versions ?? []).map(({ Key, VersionId, IsLatest }) => `${Key} ${VersionId} ${IsLatest}`),
        ...(page.CommonPrefixes ?? []).map(({ Prefix }) => Prefix!),
      ];
      pages.push(names.map((name) => decodeURIComponent(name.replaceAll('+', ' '))));
      const marker = page.NextKeyMarker && decodeURIComponent(page.NextKeyMarker.replaceAll('+', ' '));
      next = { KeyMarker: marker, VersionIdMarker: page.NextVersionIdMarker };
      isTruncated = page.IsTruncated!;
    }
    return pages;
  };
  const version = (key: string) => `${key} null true`;
  expect((await pagesOf({})).map(({ length }) => length)).toEqual([1000, 6]);
  expect(await pagesOf({ Delimiter: '/', MaxKeys: 2 })).toEqual([
    [version('a b+c'), 'folder/'],
    [version('line\nbreak'), 'many/'],
    [version('z')],
  ]);
  expect(await pagesOf({ Prefix: 'folder/', MaxKeys: 1 })).toEqual([
    [version('folder/one')],
    [version('folder/two')],
  ]);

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
  expect(await pagesOf({ Delimiter: '/', Prefix: 'a' })).toEqual([[version('a b+c')]]);
  expect(await pagesOf({ Prefix: 'z' })).toEqual([[]]);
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
