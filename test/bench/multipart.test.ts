/*
 * Checks the multipart calls of the bench server through the real SDK client: joining, refused
 * part lists, conditions, paging and giving up. One server and one bucket serve all tests, and a
 * helper begins an upload, sends its parts and returns a function that completes it. The tests
 * share the list of open uploads, so each of the first three has to finish what it began, or the
 * last would find uploads it does not expect.
 */
import {
  AbortMultipartUploadCommand,
  CompleteMultipartUploadCommand,
  type CompleteMultipartUploadCommandInput,
  CreateMultipartUploadCommand,
  GetObjectCommand,
  HeadObjectCommand,
  ListMultipartUploadsCommand,
  ListPartsCommand,
  PutObjectCommand,
  UploadPartCommand,
} from '@aws-sdk/client-s3';
import { afterAll, expect, it } from 'vitest';
import { startBenchServer } from './s3Server.ts';

/**
 * Written with a capital so that it can go into the commands by its short form, as Key and Parts
 * do.
 */
const Bucket = 'films';
const MiB = 1024 * 1024;
const server = await startBenchServer({ buckets: { [Bucket]: {} } });
const client = server.client();
afterAll(() => server.stop());

async function begin(Key: string, bodies: Record<number, Buffer | string> = {}) {
  const created = await client.send(
    new CreateMultipartUploadCommand({ Bucket, Key, ContentType: 'video/mp4', Metadata: { token: 't-1' } }),
  );
  const at = { Bucket, Key, UploadId: created.UploadId! };
  const Parts: { PartNumber: number; ETag: string }[] = [];
  // JavaScript lists whole-number keys in ascending order however they were written, so { 3, 1, 2
  // } is sent as 1, 2, 3 and Parts is already in the order a completion needs.
  for (const [number, Body] of Object.entries(bodies)) {
    const PartNumber = Number(number);
    const { ETag } = await client.send(new UploadPartCommand({ ...at, PartNumber, Body }));
    Parts.push({ PartNumber, ETag: ETag! });
  }
  // The input is spread last, so a test can replace the part list or add conditions.
  const complete = (input: Partial<CompleteMultipartUploadCommandInput> = {}) =>
    client.send(new CompleteMultipartUploadCommand({ ...at, MultipartUpload: { Parts }, ...input }));
  return { at, Parts, complete };
}

const openUploads = async (more = {}) =>
  (await client.send(new ListMultipartUploadsCommand({ Bucket, ...more }))).Uploads?.map(({ Key }) => Key) ??
  [];

it('joins the parts in their order, with what the upload was begun with', async () => {
  // The first part has exactly the smallest size allowed. The last has 3 bytes, which is fine at
  // the end.
  const [first, second] = [Buffer.alloc(5 * MiB, 'a'), Buffer.alloc(5 * MiB + 1, 'b')];
  const { at, complete } = await begin('long & wide.mp4', { 1: first, 2: second, 7: 'end' });
  expect(await openUploads()).toEqual([at.Key]);
  const { ETag } = await complete();
  // The suffix counts the parts, 3, although the highest number is 7.
  expect(ETag).toMatch(/^"[0-9a-f]{32}-3"$/);
  const object = await client.send(new GetObjectCommand({ Bucket, Key: at.Key }));
  expect(object).toMatchObject({ ETag, ContentType: 'video/mp4', Metadata: { token: 't-1' } });
  const body = Buffer.from(await object.Body!.transformToByteArray());
  expect(body.equals(Buffer.concat([first, second, Buffer.from('end')]))).toBe(true);
  expect(await openUploads()).toEqual([]);
  // The upload is gone once it is completed, so the same call fails the second time.
  await expect(complete()).rejects.toMatchObject({ name: 'NoSuchUpload' });
});

it('refuses part lists that are wrong, and keeps the upload', async () => {
  const { at, Parts, complete } = await begin('film', { 1: 'small', 2: 'last' });
  const [one, two] = Parts as [(typeof Parts)[0], (typeof Parts)[0]];
  // In turn: no parts, descending numbers, a number that was not uploaded, the ETag of another
  // part, and a first part of 5 bytes where 5 MiB are needed.
  const wrong: [list: typeof Parts, name: string][] = [
    [[], 'MalformedXML'],
    [[two, one], 'InvalidPartOrder'],
    [[one, { ...two, PartNumber: 3 }], 'InvalidPart'],
    [[{ ...one, ETag: two.ETag }], 'InvalidPart'],
    [[one, two], 'EntityTooSmall'],
  ];
  for (const [list, name] of wrong)
    await expect(complete({ MultipartUpload: { Parts: list } })).rejects.toMatchObject({ name });
  await expect(
    client.send(
      new UploadPartCommand({ ...at, PartNumber: 3, Body: 'x', ContentMD5: 'AAAAAAAAAAAAAAAAAAAAAA==' }),
    ),
  ).rejects.toMatchObject({ name: 'BadDigest' });
  // Works only if the refusals above left the upload alone. A single part is also the last one, so
  // its 4 bytes are enough.
  await complete({ MultipartUpload: { Parts: [two] } });
  expect(await client.send(new HeadObjectCommand({ Bucket, Key: 'film' }))).toMatchObject({
    ContentLength: 4,
  });
});

it('completes under conditions only when they hold', async () => {
  const { ETag } = await client.send(new PutObjectCommand({ Bucket, Key: 'taken', Body: 'old' }));
  const { complete } = await begin('taken', { 1: 'new' });
  const failed = { name: 'PreconditionFailed' };
  // Both refused calls and the one that succeeds use the same upload, which shows that a failed
  // condition does not use it up.
  await expect(complete({ IfNoneMatch: '*' })).rejects.toMatchObject(failed);
  await expect(complete({ IfMatch: '"other"' })).rejects.toMatchObject(failed);
  await complete({ IfMatch: ETag });
  await (await begin('free', { 1: 'new' })).complete({ IfNoneMatch: '*' });
});

it('lists parts and uploads page by page, and forgets what is given up', async () => {
  const { at } = await begin('b', { 3: 'c', 1: 'a', 2: 'bb' });
  const pages = [];
  // A marker is itself left out: after 0 come parts 1 and 2, after 2 only part 3.
  for (const PartNumberMarker of ['0', '2'])
    pages.push(await client.send(new ListPartsCommand({ ...at, MaxParts: 2, PartNumberMarker })));
  expect(pages).toMatchObject([
    {
      IsTruncated: true,
      NextPartNumberMarker: '2',
      Parts: [
        { PartNumber: 1, Size: 1 },
        { PartNumber: 2, Size: 2 },
      ],
    },
    { IsTruncated: false, Parts: [{ PartNumber: 3, Size: 1 }] },
  ]);

  // With the upload from above there are now two for "b" and one for "a".
  await begin('b');
  await begin('a');
  const keys: string[] = [];
  let more = {};
  for (let page = 0; page < 3; page += 1) {
    const reply = await client.send(new ListMultipartUploadsCommand({ Bucket, MaxUploads: 1, ...more }));
    keys.push(...reply.Uploads!.map(({ Key }) => Key!));
    // The key alone would skip the second "b"; the upload id tells the two apart.
    more = { KeyMarker: reply.NextKeyMarker, UploadIdMarker: reply.NextUploadIdMarker };
    expect(reply.IsTruncated).toBe(page < 2);
  }
  expect(keys).toEqual(['a', 'b', 'b']);
  expect(await openUploads({ Prefix: 'a' })).toEqual(['a']);

  // Gives up the first "b", so one of each key remains.
  await client.send(new AbortMultipartUploadCommand(at));
  expect(await openUploads()).toEqual(['a', 'b']);
  // The cast serves the type checker alone; each command is sent as what it is.
  for (const command of [
    new AbortMultipartUploadCommand(at),
    new ListPartsCommand(at),
    new UploadPartCommand({ ...at, PartNumber: 1, Body: 'a' }),
  ])
    await expect(client.send(command as ListPartsCommand)).rejects.toMatchObject({ name: 'NoSuchUpload' });
});
