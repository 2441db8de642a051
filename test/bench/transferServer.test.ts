/*
 * Checks the transfer server with a real SDK client. It sends 6 MiB whole, then the same bytes as
 * two parts, and reads a range of a 2 GiB object that exists as a length alone. Lengths and the
 * ETag are compared but not the downloaded content, which may be any bytes.
 */
import { createHash } from 'node:crypto';
import {
  CompleteMultipartUploadCommand,
  CreateMultipartUploadCommand,
  GetObjectCommand,
  HeadObjectCommand,
  PutObjectCommand,
  S3Client,
  UploadPartCommand,
} from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { startTransferServer } from './transferServer.ts';

it('knows of large objects how long they are, and sends others of that length', async () => {
  await using server = await startTransferServer({ films: { prepared: { length: 2 ** 31 } } });
  // By default the SDK adds checksums of its own to uploads and checks those of replies.
  const client = new S3Client({
    ...server,
    forcePathStyle: true,
    requestChecksumCalculation: 'WHEN_REQUIRED',
    responseChecksumValidation: 'WHEN_REQUIRED',
  });
  const at = { Bucket: 'films', Key: 'sent' };
  // Above the 5 MiB that S3 demands of each part but the last.
  const Body = Buffer.alloc(6 * 1024 ** 2, 'x');
  const { ETag } = await client.send(new PutObjectCommand({ ...at, Body }));
  expect(ETag).toBe(`"${createHash('md5').update(Body).digest('hex')}"`);

  const { UploadId } = await client.send(new CreateMultipartUploadCommand(at));
  const parts = [1, 2].map(async (PartNumber) => {
    const part = await client.send(new UploadPartCommand({ ...at, UploadId, PartNumber, Body }));
    return { PartNumber, ETag: part.ETag };
  });
  const MultipartUpload = { Parts: await Promise.all(parts) };
  await client.send(new CompleteMultipartUploadCommand({ ...at, UploadId, MultipartUpload }));
  expect(await client.send(new HeadObjectCommand(at))).toMatchObject({ ContentLength: 2 * Body.length });

  // Both ends of a range belong to it: 2003000000 - 2000000000 + 1 = 3,000,001 bytes.
  const prepared = { Bucket: 'films', Key: 'prepared', Range: 'bytes=2000000000-2003000000' };
  const reply = await client.send(new GetObjectCommand(prepared));
  expect(reply.ContentRange).toBe('bytes 2000000000-2003000000/2147483648');
  expect(await reply.Body!.transformToByteArray()).toHaveLength(3_000_001);
  client.destroy();
});
