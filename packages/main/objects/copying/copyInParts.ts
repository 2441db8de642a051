/*
 * Copies a large object by a multipart upload within S3: opens the upload with the properties of
 * the source, copies its byte ranges in turn, joins them, and then sees to tags and annotations.
 * The upload id from the first request ties the later ones together, and the list of parts serves
 * both the join and the ETag worked out beforehand. Tags that cannot be read or annotations that
 * cannot be copied end up in `lacks`, while a failed part or join aborts the upload and is thrown
 * on.
 */
import { createHash } from 'node:crypto';
import {
  AbortMultipartUploadCommand,
  type CompletedPart,
  CompleteMultipartUploadCommand,
  CreateMultipartUploadCommand,
  type Tag,
  UploadPartCopyCommand,
} from '@aws-sdk/client-s3';
import { extractAwsErrorCode } from '../../awsErrors.ts';
import { messageOf } from '../../messageOf.ts';
import { tagsToTaggingHeader } from '../../taggingHeader.ts';
import { copyAnnotations } from './copyAnnotations.ts';
import { partRanges } from './copyParts.ts';
import { withS3CopyRetry } from './copyRetry.ts';
import { type Copied, type CopyTask, contentOf, sourceOf, storageOf } from './copyTask.ts';
import { writeLostTags } from './losableTags.ts';
import { lookBeforeCopyingAgain, makeCopy } from './makeCopy.ts';
import { readTags } from './readTags.ts';
import { repeatHeaders } from './repeatHeaders.ts';

/** Copies an object that is too large for one request. S3 then takes over nothing but the bytes by itself. */
export async function copyInParts(task: CopyTask): Promise<Copied> {
  const { client, bucketName, destinationKey, source, acl } = task;
  const { tags, lacks } = await readSourceTags(task);
  const destination = { Bucket: bucketName, Key: destinationKey };
  const begin = new CreateMultipartUploadCommand({
    ...destination,
    ...storageOf(source),
    ...acl,
    ...(!client.config.isCustomEndpoint && { ChecksumAlgorithm: 'CRC32' }),
    ...contentOf(source),
    Tagging: tagsToTaggingHeader(tags),
  });
  begin.middlewareStack.use(repeatHeaders(source));
  const { UploadId } = await withS3CopyRetry(() => client.send(begin));
  if (!UploadId) throw new Error('Failed to initiate multipart upload');
  try {
    const Parts = await copyEachPart(task, UploadId);
    const ETag = joinedETag(Parts);
    // Nothing appears under the destination key before the join, so the condition belongs to this
    // request and not to the parts.
    const made = await makeCopy(task, ETag, async (condition) => {
      const join = new CompleteMultipartUploadCommand({
        ...destination,
        ...condition,
        UploadId,
        MultipartUpload: { Parts },
      });
      join.middlewareStack.use(lookBeforeCopyingAgain(task));
      const joined = await client.send(join);
      // Ceph does not tell the ETag.
      return {
        checksumCRC32: joined.ChecksumCRC32,
        ETag: joined.ETag ?? ETag,
        VersionId: joined.VersionId,
      };
    });
    const fault = await writeLostTags(client, { bucketName, key: destinationKey }, tags, made);
    // These phrases continue a sentence that ends in "without". Two of them read "its tags, which
    // could not be read (x), and without its annotations, which could not be copied (y)"; with
    // none, the empty text becomes undefined.
    const missing = [
      fault ? `its tags, which could not be set (${fault})` : lacks,
      await copyAnnotations(task, made),
    ];
    return { ...made, lacks: missing.filter(Boolean).join(', and without ') || undefined };
  } catch (error) {
    // S3 keeps the parts of an unfinished upload until it is aborted. If that fails too, it is
    // only logged, so that the caller still gets the error that stopped the copy.
    await client.send(new AbortMultipartUploadCommand({ ...destination, UploadId })).catch((failure) => {
      console.warn(`[Objects] The parts of a failed copy were left behind: ${messageOf(failure)}`);
    });
    throw error;
  }
}

async function copyEachPart(task: CopyTask, UploadId: string): Promise<CompletedPart[]> {
  const { client, bucketName, sourceKey, destinationKey, source, limits, onProgress } = task;
  const ranges = partRanges(source.ContentLength ?? 0, limits);
  const parts: CompletedPart[] = [];
  for (const [index, range] of ranges.entries()) {
    const PartNumber = index + 1;
    // Each part is repeated by itself, so a passing failure does not cost the parts before it.
    // `sourceOf` sends the ETag of the source every time, which keeps parts of two different
    // contents from being mixed.
    const { CopyPartResult } = await withS3CopyRetry(() =>
      client.send(
        new UploadPartCopyCommand({
          ...sourceOf(task),
          Bucket: bucketName,
          Key: destinationKey,
          UploadId,
          PartNumber,
          CopySourceRange: range,
        }),
      ),
    );
    if (!CopyPartResult?.ETag) throw new Error(`Failed to copy part ${PartNumber}`);
    const { ETag, ChecksumCRC32 } = CopyPartResult;
    parts.push({ PartNumber, ETag, ChecksumCRC32 });
    // Counts parts, not bytes: the second of four reports 50. The last reports 100 although the
    // join is still to come.
    onProgress?.({
      sourceKey,
      destinationKey,
      progressPercent: (PartNumber / ranges.length) * 100,
      copiedParts: PartNumber,
      totalParts: ranges.length,
    });
  }
  return parts;
}

/** What S3 makes of the ETags of the parts. */
function joinedETag(parts: CompletedPart[]): string {
  const hash = createHash('md5');
  // Hashes the bytes that the hex digits stand for, not the digits as text, and in the order of
  // the parts. Three parts give a quoted digest ending in "-3".
  for (const { ETag = '' } of parts) hash.update(ETag.replaceAll('"', ''), 'hex');
  return `"${hash.digest('hex')}-${parts.length}"`;
}

async function readSourceTags({
  client,
  bucketName,
  sourceKey,
  sourceVersionId,
}: CopyTask): Promise<{ tags: Tag[]; lacks?: string }> {
  try {
    return {
      tags: await withS3CopyRetry(() => readTags(client, { bucketName, key: sourceKey }, sourceVersionId)),
    };
  } catch (error) {
    // A failure without a message is named by its error code. The empty list lets the copy go on
    // without tags.
    const reason = messageOf(error) || extractAwsErrorCode(error);
    return { tags: [], lacks: `its tags, which could not be read (${reason})` };
  }
}
