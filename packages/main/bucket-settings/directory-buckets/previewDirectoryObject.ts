import { GetObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { DirectoryObjectPreview } from '@corvane/bridge/bucket-settings/directoryBuckets.ts';
import { headObject } from '../../s3/findObject.ts';
import { readStart } from '../../s3/readStart.ts';

/** How much of an object is read at most: 64 KiB. */
const DIRECTORY_PREVIEW_BYTES = 65_536;

/** Reads the beginning of an object. Fails when somebody writes the object meanwhile. */
export async function previewDirectoryObject(
  client: () => S3Client,
  Bucket: string,
  key: string,
): Promise<DirectoryObjectPreview> {
  const {
    ContentLength: size = 0,
    ContentType,
    LastModified,
    ETag,
  } = await headObject(client(), Bucket, key);
  // S3 refuses to send a part of nothing.
  const bytes = size > 0 ? await readPreview(client(), { Bucket, Key: key, IfMatch: ETag }) : Buffer.alloc(0);
  const truncated = size > bytes.length;
  return {
    key,
    ...toText(bytes, truncated),
    size,
    bytesRead: bytes.length,
    truncated,
    contentType: ContentType,
    lastModified: LastModified?.toISOString(),
    eTag: ETag,
  };
}

async function readPreview(
  client: S3Client,
  object: { Bucket: string; Key: string; IfMatch: string | undefined },
): Promise<Buffer> {
  const Range = `bytes=0-${DIRECTORY_PREVIEW_BYTES - 1}`;
  const { Body } = await client.send(new GetObjectCommand({ ...object, Range }));
  if (!Body) throw new Error('Object response did not contain a body');
  return await readStart(Body as AsyncIterable<Uint8Array>, DIRECTORY_PREVIEW_BYTES);
}

/** All bytes below 32 but tab, line feed, form feed and carriage return. */
const isBinary = (byte: number) => byte < 32 && ![9, 10, 12, 13].includes(byte);

function toText(bytes: Buffer, isTruncated: boolean): Pick<DirectoryObjectPreview, 'content' | 'encoding'> {
  if (!bytes.some(isBinary)) {
    try {
      // The end may lie within a letter, which is left out then.
      const content = new TextDecoder('utf-8', { fatal: true }).decode(bytes, { stream: isTruncated });
      return { content, encoding: 'utf8' };
    } catch {
      // No text.
    }
  }
  const lines = bytes.toString('hex').match(/.{1,32}/g) ?? [];
  return { content: lines.map((line) => line.match(/../g)!.join(' ')).join('\n'), encoding: 'hex' };
}
