import { createHash } from 'node:crypto';
import { Readable } from 'node:stream';
import {
  CreateBucketCommand,
  DeleteObjectsCommand,
  PutBucketCorsCommand,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { type LocalAws, startLocalAws } from '../../../../test/aws/index.ts';
import { applyCompatibleChecksumMiddleware, createCompatibleS3Client } from './client.ts';
import { normalizeCompatibleEndpoint } from './endpoint.ts';

const Bucket = 'photos';
const Delete = { Objects: [{ Key: 'summer.png' }] };
const CORSConfiguration = { CORSRules: [{ AllowedMethods: ['GET'], AllowedOrigins: ['*'] }] };

let aws: LocalAws;
beforeAll(async () => {
  aws = await startLocalAws();
  await aws.client().send(new CreateBucketCommand({ Bucket }));
});
beforeEach(() => aws.reset());
afterAll(() => aws.stop());

function compatibleClient(): S3Client {
  const { endpoint, region, credentials } = aws;
  return createCompatibleS3Client({ endpoint: normalizeCompatibleEndpoint(endpoint), region, credentials });
}

/** The headers about checksums of the requests that arrived, whose signatures held. */
function checksums() {
  return aws.requests().map(({ status, headers }) => {
    expect(status).toBeLessThan(300);
    return Object.fromEntries(
      Object.entries(headers).filter(([name]) => /md5|crc|checksum|trailer/.test(name)),
    );
  });
}

it('sends an upload without a checksum, whether buffered or streamed', async () => {
  const client = compatibleClient();
  await client.send(new PutObjectCommand({ Bucket, Key: 'a', Body: 'text' }));
  await client.send(
    new PutObjectCommand({ Bucket, Key: 'b', Body: Readable.from([Buffer.from('text')]), ContentLength: 4 }),
  );
  expect(checksums()).toEqual([{}, {}]);
});

it('sends Content-MD5 where a checksum is required, also when set up twice', async () => {
  const client = compatibleClient();
  applyCompatibleChecksumMiddleware(client, normalizeCompatibleEndpoint(aws.endpoint));
  const md5: string[] = [];
  client.middlewareStack.add(
    (next) => (call) => {
      const { body } = call.request as { body: string };
      md5.push(createHash('md5').update(body).digest('base64'));
      return next(call);
    },
    { step: 'finalizeRequest' },
  );
  await client.send(new DeleteObjectsCommand({ Bucket, Delete }));
  await client.send(new PutBucketCorsCommand({ Bucket, CORSConfiguration }));
  expect(checksums()).toEqual([{ 'content-md5': md5[0] }, { 'content-md5': md5[1] }]);
});

it('sends Content-MD5 again when the same input is sent again', async () => {
  const client = compatibleClient();
  const input = { Bucket, Delete };
  await client.send(new DeleteObjectsCommand(input));
  await client.send(new DeleteObjectsCommand(input));
  expect(checksums()).toEqual(Array(2).fill({ 'content-md5': expect.any(String) }));
});

it('leaves a checksum alone that the caller asked for, while other calls run', async () => {
  const client = compatibleClient();
  await Promise.all([
    client.send(new DeleteObjectsCommand({ Bucket, Delete, ChecksumAlgorithm: 'SHA256' })),
    client.send(new DeleteObjectsCommand({ Bucket, Delete })),
    client.send(
      new PutObjectCommand({
        Bucket,
        Key: 'c',
        Body: Readable.from([Buffer.from('text')]),
        ContentLength: 4,
        ChecksumAlgorithm: 'CRC32',
      }),
    ),
  ]);
  expect(checksums()).toHaveLength(3);
  expect(checksums()).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ 'x-amz-checksum-sha256': expect.any(String) }),
      { 'content-md5': expect.any(String) },
      expect.objectContaining({ 'x-amz-trailer': 'x-amz-checksum-crc32' }),
    ]),
  );
});

it('changes nothing for AWS', async () => {
  const client = createCompatibleS3Client({ region: 'eu-west-1', credentials: aws.credentials });
  const { hostname } = (await client.config.endpoint?.()) ?? {};
  expect([hostname, await client.config.requestChecksumCalculation()]).toEqual([undefined, 'WHEN_SUPPORTED']);
  expect(client.middlewareStack.identify().join()).not.toContain('corvane');
});
