import type { Readable } from 'node:stream';
import { GetObjectCommand, HeadObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { ObjectPreview, VersionedAddress } from '@corvane/bridge/objects/browsing.ts';
import { describeS3ReadError } from '../../connections/index.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { refuse } from '../../requests/answer.ts';
import { isKey } from '../../requests/inputs.ts';
import { isObjectArchived } from '../../s3/restoreHeader.ts';
import { knownPackingOf, unpack } from '../../text/packing.ts';
import { charsetOf, isPreviewable, mimeOf } from './contentType.ts';
import { streamToBuffer } from './streamToBuffer.ts';

/** The largest object whose content is shown, in bytes. */
const largest = 10 * 1024 ** 2;

/** Tells what an object or a past version is, with its content when it is small and of a kind that the window can show. */
export async function previewObject(
  client: () => S3Client,
  { bucketName, key, versionId, asBlob = false }: VersionedAddress & { asBlob?: boolean },
): Promise<ObjectPreview> {
  if (!isKey(bucketName) || !isKey(key)) return refuse('bucketName & key required.');
  try {
    return await preview(client(), { bucketName, key, versionId }, asBlob);
  } catch (error) {
    return { success: false, ...describeS3ReadError(error, 'Unable to preview object', versionId) };
  }
}

async function preview(
  client: S3Client,
  { bucketName, key, versionId }: VersionedAddress,
  asBlob: boolean,
): Promise<ObjectPreview> {
  const address = { Bucket: bucketName, Key: key, VersionId: versionId };
  const head = await client.send(new HeadObjectCommand(address));
  const size = head.ContentLength ?? 0;
  const type = mimeOf(head.ContentType, key);
  const metadata = {
    size,
    mime: type,
    lastModified: head.LastModified?.toISOString(),
    etag: head.ETag,
    charset: charsetOf(head.ContentType),
    isArchived: isObjectArchived(head),
  };
  if (size === 0 || size > largest || metadata.isArchived || !isPreviewable(type)) {
    return { success: true, metadata };
  }
  const { Body, ContentEncoding } = await client.send(new GetObjectCommand(address));
  if (!Body) {
    console.warn(`[IPC previewObject] S3 gave no content of ${JSON.stringify(key)}.`);
    return { success: true, metadata };
  }
  const content = await asBrowsersShow(await streamToBuffer(Body as Readable), ContentEncoding);
  if (!content) return { success: true, metadata };
  if (asBlob) return { success: true, metadata, previewBlob: new Blob([content], { type }) };
  return { success: true, metadata, previewData: `data:${type};base64,${content.toString('base64')}` };
}

/** What a website's visitors get of a compressed object. Nothing where that is too large to be shown. */
async function asBrowsersShow(
  stored: Buffer<ArrayBuffer>,
  contentEncoding: string | undefined,
): Promise<Buffer<ArrayBuffer> | undefined> {
  const packing = knownPackingOf(contentEncoding);
  if (!packing) return stored;
  try {
    return await unpack(stored, packing, largest);
  } catch (error) {
    // Many an object is marked as compressed and is not.
    return hasCode(error, 'TooLarge') ? undefined : stored;
  }
}
