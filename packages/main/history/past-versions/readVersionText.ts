/*
 * Fetches one stored version from S3 and returns it as a Blob of text, or fails with a coded error
 * that says why not. Size and content type are judged by the response's headers, while the body is
 * still unread. After that the body is collected, unpacked where its encoding is a known one, and
 * searched for zero bytes. The stream is destroyed at the end in either case.
 */
import { isUtf8 } from 'node:buffer';
import type { Readable } from 'node:stream';
import { GetObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { VersionAddress } from '@corvane/bridge/bucket-settings/versions.ts';
import { VERSION_DIFF_MAX_BYTES } from '@corvane/bridge/history/pastVersions.ts';
import { hasCode, isAccessDenied, isMissing } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { streamToBuffer } from '../../objects/index.ts';
import { inThousands } from '../../text/inThousands.ts';
import { knownPackingOf, type Packing, unpack } from '../../text/packing.ts';
import { isTextType } from './isTextType.ts';

const limit = inThousands(VERSION_DIFF_MAX_BYTES);

/** Reads a version that is a small text, in UTF-8, with one request. Of any other, next to nothing is received. */
export async function readVersionText(
  client: () => S3Client,
  { bucketName, key, versionId }: VersionAddress,
): Promise<Blob> {
  const command = new GetObjectCommand({ Bucket: bucketName, Key: key, VersionId: versionId });
  // A missing length counts as 0 and so passes the first size test; the limit given to `readWhole`
  // then has to catch a body that is too large.
  const {
    Body,
    ContentLength = 0,
    ContentType = '',
    ContentEncoding,
  } = await client()
    .send(command)
    .catch((error) => {
      throw explain(error);
    });
  const body = Body as Readable | undefined;
  try {
    // A version of exactly the limit is still read. This test comes before the body is touched, so
    // a huge version costs little more than its headers.
    if (ContentLength > VERSION_DIFF_MAX_BYTES) {
      const size = inThousands(ContentLength);
      throw codedError('TooLarge', `Version is ${size} bytes; text compare reads at most ${limit} bytes.`);
    }
    if (!isTextType(ContentType)) throw codedError('Binary', `Content type ${ContentType} is not text.`);
    const content = body ? await readWhole(body, knownPackingOf(ContentEncoding)) : Buffer.alloc(0);
    // Text in UTF-16 is refused here as well, since its plain letters hold zero bytes: "A" is 41
    // 00 or 00 41.
    if (content.includes(0)) throw codedError('Binary', 'The version contains binary data.');
    // In an older encoding some letters come out wrong, but none like another: a difference stays one.
    return new Blob([isUtf8(content) ? content : content.toString('latin1')]);
  } finally {
    // After a refusal the body is still unread, and an open stream would hold on to its
    // connection.
    body?.destroy();
  }
}

async function readWhole(body: Readable, packing: Packing | undefined): Promise<Buffer<ArrayBuffer>> {
  try {
    // The limit applies to the stored bytes and again to the unpacked ones, because a small packed
    // body can grow far beyond it.
    const limits = { maxBytes: VERSION_DIFF_MAX_BYTES, timeoutMs: 60_000 };
    const stored = await streamToBuffer(body, limits);
    return packing ? await unpack(stored, packing, limits.maxBytes) : stored;
  } catch (error) {
    // Other errors, such as a timeout, keep their own message. The size is not named here, as
    // reading stopped before it was known.
    if (!hasCode(error, 'TooLarge')) throw error;
    throw codedError('TooLarge', `Version is larger than ${limit} bytes.`);
  }
}

/** The error that tells the user why S3 does not hand out a version. */
function explain(error: unknown): unknown {
  if (isMissing(error)) {
    return codedError('NotFound', 'This version no longer exists. Reload the versions list and try again.');
  }
  if (hasCode(error, 'InvalidObjectState')) {
    return codedError(
      'InvalidObjectState',
      "This version is archived (Glacier Flexible Retrieval, Deep Archive or an Intelligent-Tiering archive tier), so S3 can't return it. Restore this version first, then compare.",
    );
  }
  if (isAccessDenied(error)) {
    return codedError('AccessDenied', 'Access denied. Reading a specific version needs s3:GetObjectVersion.');
  }
  // What none of the cases recognises goes on unchanged, with its own code and message.
  return error;
}
