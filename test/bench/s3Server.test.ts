/*
 * Tests the benchmark's S3 server from outside, mostly through the real AWS SDK, so that requests,
 * signatures and XML pass through the code that clients use. Each test starts a server of its own
 * with the buckets it needs, and `await using` stops it even when an expectation fails. Within a
 * test the steps build on one another: objects that one step writes, copies or deletes are what
 * the next one expects to find.
 */
import {
  CopyObjectCommand,
  DeleteObjectCommand,
  DeleteObjectsCommand,
  DeleteObjectTaggingCommand,
  GetBucketLocationCommand,
  GetBucketVersioningCommand,
  GetObjectAclCommand,
  GetObjectCommand,
  GetObjectTaggingCommand,
  HeadBucketCommand,
  HeadObjectCommand,
  ListBucketsCommand,
  ListObjectsV2Command,
  type ListObjectsV2CommandInput,
  PutObjectCommand,
  PutObjectTaggingCommand,
  paginateListObjectsV2,
} from '@aws-sdk/client-s3';
import { getSignedUrl } from '@aws-sdk/s3-request-presigner';
import { expect, it } from 'vitest';
import { createCompatibleS3Client } from '../../packages/main/connections/compatible/client.ts';
import { normalizeCompatibleEndpoint } from '../../packages/main/connections/compatible/endpoint.ts';
import { createSdkClient } from './createSdkClient.ts';
import { type BenchServer, startBenchServer } from './s3Server.ts';

const Bucket = 'photos';

/**
 * Each key is hard for some step on its way: blanks, signs and line breaks for URLs and XML, `..`
 * and `./a` for code that tidies paths, and two spellings of é that must not become one. The key
 * of 1,024 letters has the greatest length that S3 allows.
 */
const awkward = [
  ' blanks at the ends ',
  '/leading slash',
  'a//b',
  'a/b',
  'a b+c%20d%',
  `"quotes" 'and' <tags> & more`,
  'line\r\nbreak\ttab',
  'summer 🏖.png',
  '\uff5e comes before emoji, though not in UTF-16',
  'é composed',
  'e\u0301 decomposed',
  'x'.repeat(1024),
  '..',
  './a',
];

/** Every key and folder of a listing, page after page. */
async function listAll(server: BenchServer, input: Partial<ListObjectsV2CommandInput> = {}) {
  const names: (string | undefined)[] = [];
  for await (const page of paginateListObjectsV2({ client: server.client() }, { Bucket, ...input })) {
    // Folders count as well as keys, so this holds with and without a delimiter.
    expect(page.KeyCount).toBe((page.Contents?.length ?? 0) + (page.CommonPrefixes?.length ?? 0));
    // Puts a page's keys before its folders, so the order across the two kinds can be seen only
    // with one entry a page.
    names.push(...(page.Contents ?? []).map(({ Key }) => Key));
    names.push(...(page.CommonPrefixes ?? []).map(({ Prefix }) => Prefix));
  }
  return names;
}

it('takes any key: lists it in the order of its bytes, reads, copies and deletes it', async () => {
  await using server = await startBenchServer({ buckets: { [Bucket]: {} } });
  const client = server.client();
  // Stores each key as its own content, so that reading it later shows whether the right object
  // came back.
  for (const Key of awkward) await client.send(new PutObjectCommand({ Bucket, Key, Body: Key }));
  // Compares UTF-8 bytes, as S3 orders its keys; a plain sort of strings would go by UTF-16 units.
  const sorted = awkward.toSorted((a, b) => Buffer.compare(Buffer.from(a), Buffer.from(b)));
  expect(await listAll(server)).toEqual(sorted);
  // With one key a page, the listing has to go on correctly after every one of these keys.
  expect(await listAll(server, { MaxKeys: 1 })).toEqual(sorted);
  const encoded = await listAll(server, { EncodingType: 'url' });
  // A plus stands for a blank here and must be replaced before decoding; afterwards, a real plus
  // that came as `%2B` would be lost too.
  expect(encoded.map((key) => decodeURIComponent(key!.replaceAll('+', ' ')))).toEqual(sorted);

  for (const Key of awkward) {
    const { Body } = await client.send(new GetObjectCommand({ Bucket, Key }));
    expect(await Body!.transformToString()).toBe(Key);
    // Encodes the slashes of the key as well, so the server has to decode before it parts bucket
    // and key.
    const CopySource = `${Bucket}/${encodeURIComponent(Key)}`;
    await client.send(new CopyObjectCommand({ Bucket, Key: 'copy', CopySource }));
    // Sizes are in bytes, not in letters: `é composed` has 10 letters but 11 bytes.
    expect(await client.send(new HeadObjectCommand({ Bucket, Key: 'copy' }))).toMatchObject({
      ContentLength: Buffer.byteLength(Key),
    });
    await client.send(new DeleteObjectCommand({ Bucket, Key }));
  }
  expect(await listAll(server)).toEqual(['copy']);
});

it('lists folders, and a million keys without keeping them', async () => {
  // The number stands for a million made-up objects under `many/`, the texts for single ones.
  await using server = await startBenchServer({
    buckets: { [Bucket]: { 'a.txt': 'a', 'many/': 1_000_000, 'many.txt': 'm', 'deep/er/b': 'b', 'z/': '' } },
  });
  const Delimiter = '/';
  // All fits on one page, so `listAll` gives the two keys first and then the three folders.
  expect(await listAll(server, { Delimiter })).toEqual(['a.txt', 'many.txt', 'deep/', 'many/', 'z/']);
  // One entry a page shows the true order, with keys and folders mixed: `many.txt` precedes
  // `many/` because a dot sorts just before a slash.
  expect(await listAll(server, { Delimiter, MaxKeys: 1 })).toEqual([
    'a.txt',
    'deep/',
    'many.txt',
    'many/',
    'z/',
  ]);
  // The delimiter is looked for after the prefix: what follows `deep` is `/er/b`, which folds into
  // `deep/`. After `deep/er/` only `b` is left, so the key itself is listed.
  expect(await listAll(server, { Delimiter, Prefix: 'deep' })).toEqual(['deep/']);
  expect(await listAll(server, { Delimiter, Prefix: 'deep/er/' })).toEqual(['deep/er/b']);
  expect(await listAll(server, { Prefix: 'none' })).toEqual([]);
  const [first, last] = ['many/file-0000000.txt', 'many/file-0999999.txt'];
  // Numbers 998,500 to 999,999 are 1,500 keys, and `z/` follows them, which makes 1,501. The last
  // of the many is therefore at index 1499, and the listing has to cross from one page to the
  // next.
  expect(await listAll(server, { StartAfter: 'many/file-0998499.txt' })).toMatchObject({
    length: 1501,
    1499: last,
  });

  const client = server.client();
  const page = await client.send(new ListObjectsV2Command({ Bucket, Prefix: 'many/' }));
  expect(page).toMatchObject({
    KeyCount: 1000,
    IsTruncated: true,
    Contents: { 0: { Key: first, Size: 13 } },
  });
  expect(await client.send(new HeadObjectCommand({ Bucket, Key: last }))).toMatchObject({
    ContentLength: 13,
  });
  // The first is one past the end, as the numbers begin at 0; the second lacks the padding with
  // zeros. Neither may pass for one of the million.
  for (const Key of ['many/file-1000000.txt', 'many/file-1.txt'])
    await expect(client.send(new HeadObjectCommand({ Bucket, Key }))).rejects.toMatchObject({
      name: 'NotFound',
    });
  // Made-up objects can be read but not deleted one by one.
  await expect(client.send(new DeleteObjectCommand({ Bucket, Key: first }))).rejects.toThrow(
    'cannot be changed',
  );
});

it('serves only those who sign with its keys', async () => {
  await using server = await startBenchServer({ buckets: { [Bucket]: { 'a b': 'text' } } });
  const { endpoint, credentials } = server;
  // Each entry spoils one half of the right keys and leaves the other as it is, so the two errors
  // can be told apart.
  const refusals: [keys: object, code: string][] = [
    [{ accessKeyId: 'NOBODY' }, 'InvalidAccessKeyId'],
    [{ secretAccessKey: 'wrong' }, 'SignatureDoesNotMatch'],
  ];
  for (const [keys, name] of refusals) {
    const client = server.client({ credentials: { ...credentials, ...keys } });
    await expect(client.send(new ListBucketsCommand())).rejects.toMatchObject({ name });
  }
  // The wanted type travels in the signed link as `response-content-type`, and the server must
  // answer with it as a header.
  const command = new GetObjectCommand({ Bucket, Key: 'a b', ResponseContentType: 'text/markdown' });
  const url = await getSignedUrl(server.client({ endpoint }), command);
  const response = await fetch(url);
  expect([await response.text(), response.headers.get('content-type')]).toEqual(['text', 'text/markdown']);
  // The signature holds for one path: another key under it, the link without its query and the
  // bare endpoint are all refused.
  const others = [url.replace('a%20b', 'a'), url.split('?')[0]!, endpoint];
  for (const other of others) expect((await fetch(other)).status).toBe(403);
});

it('keeps to conditions and ranges', async () => {
  await using server = await startBenchServer({ buckets: { [Bucket]: { a: '0123456789' } } });
  const client = server.client();
  const at = { Bucket, Key: 'a' };
  const { ETag } = await client.send(new HeadObjectCommand(at));
  const failed = { name: 'PreconditionFailed' };
  // The star allows a write only where there is no object yet, and `a` is already there.
  await expect(client.send(new PutObjectCommand({ ...at, IfNoneMatch: '*' }))).rejects.toMatchObject(failed);
  await expect(client.send(new PutObjectCommand({ ...at, IfMatch: '"other"' }))).rejects.toMatchObject(
    failed,
  );
  const copy = { Bucket, Key: 'b', CopySource: `${Bucket}/a` };
  // Has to fail without leaving a copy behind, as the next step needs `b` to be absent.
  await expect(
    client.send(new CopyObjectCommand({ ...copy, CopySourceIfMatch: '"other"' })),
  ).rejects.toMatchObject(failed);
  // Both sets of conditions hold this once: the source has the expected ETag, and there is no `b`
  // yet. The same star then fails on the `b` made here.
  await client.send(new CopyObjectCommand({ ...copy, CopySourceIfMatch: ETag, IfNoneMatch: '*' }));
  await expect(client.send(new CopyObjectCommand({ ...copy, IfNoneMatch: '*' }))).rejects.toMatchObject(
    failed,
  );

  // Of ten bytes, 2-4 includes both ends, `-2` means the last two (from 10 - 2 = 8), and the end
  // 99 is cut down to 9.
  const ranges = { 'bytes=2-4': '234', 'bytes=7-': '789', 'bytes=-2': '89', 'bytes=8-99': '89' };
  for (const [Range, text] of Object.entries(ranges)) {
    const { Body } = await client.send(new GetObjectCommand({ ...at, Range }));
    expect(await Body!.transformToString()).toBe(text);
  }
  // The last byte is number 9, so a range from 10 on holds nothing and is refused rather than
  // answered empty.
  await expect(client.send(new GetObjectCommand({ ...at, Range: 'bytes=10-' }))).rejects.toThrow('range');
});

it('keeps the tags of an object, and gives them to its copy', async () => {
  await using server = await startBenchServer({ buckets: { [Bucket]: {} } });
  const client = createSdkClient(server);
  const object = { Bucket, Key: 'a' };
  const tagsOf = async (Key: string) =>
    (await client.send(new GetObjectTaggingCommand({ Bucket, Key }))).TagSet;
  // The header carries tags like a URL's query, so `%26` must be decoded to `&` and then survive
  // the XML of the answer.
  await client.send(new PutObjectCommand({ ...object, Tagging: 'owner=Ann%20%26%20Bob' }));
  expect(await tagsOf('a')).toEqual([{ Key: 'owner', Value: 'Ann & Bob' }]);
  const TagSet = [
    { Key: '<env>', Value: '' },
    { Key: 'b', Value: '1' },
  ];
  // Replaces the whole set: `owner` is gone afterwards. The angle brackets and the empty value
  // test the XML in both directions.
  await client.send(new PutObjectTaggingCommand({ ...object, Tagging: { TagSet } }));
  await client.send(new CopyObjectCommand({ Bucket, Key: 'b', CopySource: `${Bucket}/a` }));
  // Deleting the tags after the copy shows that `b` has tags of its own, which do not go with
  // those of `a`.
  await client.send(new DeleteObjectTaggingCommand(object));
  expect([await tagsOf('a'), await tagsOf('b')]).toEqual([[], TagSet]);
});

it('is as plain as a compatible server, tells what was sent, and takes its time when asked to', async () => {
  await using server = await startBenchServer({ buckets: { [Bucket]: { a: '', b: '' } }, delay: 20 });
  const { endpoint, region, credentials } = server;
  const client = createCompatibleS3Client({
    endpoint: normalizeCompatibleEndpoint(endpoint),
    region,
    credentials,
  });
  const started = performance.now();
  expect(await client.send(new ListBucketsCommand())).toMatchObject({ Buckets: [{ Name: Bucket }] });
  // Stays a millisecond below the delay, since a timer can fire slightly early by this finer
  // clock.
  expect(performance.now() - started).toBeGreaterThan(19);
  await client.send(new HeadBucketCommand({ Bucket }));
  await client.send(new GetBucketLocationCommand({ Bucket }));
  expect(await client.send(new GetBucketVersioningCommand({ Bucket }))).not.toHaveProperty('Status');
  await expect(client.send(new HeadBucketCommand({ Bucket: 'none' }))).rejects.toMatchObject({
    name: 'NotFound',
  });
  await expect(client.send(new GetObjectAclCommand({ Bucket, Key: 'a' }))).rejects.toMatchObject({
    name: 'NotImplemented',
  });
  // The third key does not exist and is reported as deleted all the same, as S3 does. Its `&` must
  // come back unchanged.
  const Delete = { Objects: [{ Key: 'a' }, { Key: 'b' }, { Key: 'none & more' }] };
  expect(await client.send(new DeleteObjectsCommand({ Bucket, Delete }))).toMatchObject({
    Deleted: Delete.Objects,
  });
  expect(await listAll(server)).toEqual([]);
  // One request went to the bucket and one to `none`; refused ones are on record too, in the order
  // in which they came.
  expect(server.requests('HeadBucket').map(({ status }) => status)).toEqual([200, 404]);

  const upload = { Bucket, Key: 'a', Body: 'text' };
  await client.send(new PutObjectCommand(upload));
  await expect(client.send(new PutObjectCommand({ ...upload, ChecksumAlgorithm: 'CRC32' }))).rejects.toThrow(
    'Unsupported header',
  );
  expect(server.requests()).toHaveLength(9);
});
