import {
  AbortMultipartUploadCommand,
  type CompletedPart,
  CompleteMultipartUploadCommand,
  CreateMultipartUploadCommand,
  UploadPartCopyCommand,
} from '@aws-sdk/client-s3';
import { extractAwsErrorCode } from '../../awsErrors.ts';
import { messageOf } from '../../messageOf.ts';
import { tagsToTaggingHeader } from '../../taggingHeader.ts';
import { writeIfFree } from '../writeIfFree.ts';
import { partRanges } from './copyParts.ts';
import { withS3CopyRetry } from './copyRetry.ts';
import { type CopyTask, contentOf, sourceOf, storageOf } from './copyTask.ts';
import { readTags } from './readTags.ts';
import { repeatHeaders } from './repeatHeaders.ts';

/** What there is to say of a copy that was made. */
export interface Copied {
  /** Of a copy in parts, the checksum of the parts' checksums. */
  checksumCRC32?: string | undefined;
  /** What the new object lacks of its source, and why. */
  lacks?: string | undefined;
}

/** Copies an object that is too large for one request. S3 then takes over nothing but the bytes by itself. */
export async function copyInParts(task: CopyTask): Promise<Copied> {
  const { client, bucketName, destinationKey, source, acl } = task;
  const { tagging, lacks } = await readTagging(task);
  const destination = { Bucket: bucketName, Key: destinationKey };
  const begin = new CreateMultipartUploadCommand({
    ...destination,
    ...storageOf(source),
    ...acl,
    ...(!client.config.isCustomEndpoint && { ChecksumAlgorithm: 'CRC32' }),
    ...contentOf(source),
    Tagging: tagging,
  });
  begin.middlewareStack.use(repeatHeaders(source));
  const { UploadId } = await withS3CopyRetry(() => client.send(begin));
  if (!UploadId) throw new Error('Failed to initiate multipart upload');
  try {
    const Parts = await copyEachPart(task, UploadId);
    const complete = (condition = {}) =>
      client.send(
        new CompleteMultipartUploadCommand({
          ...destination,
          ...condition,
          UploadId,
          MultipartUpload: { Parts },
        }),
      );
    const { ChecksumCRC32 } = await withS3CopyRetry(() =>
      task.failIfExists ? writeIfFree(client, bucketName, destinationKey, complete) : complete(),
    );
    return { checksumCRC32: ChecksumCRC32, lacks };
  } catch (error) {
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

async function readTagging({ client, bucketName, sourceKey, sourceVersionId }: CopyTask) {
  try {
    const tags = await withS3CopyRetry(() =>
      readTags(client, { bucketName, key: sourceKey }, sourceVersionId),
    );
    return { tagging: tagsToTaggingHeader(tags) };
  } catch (error) {
    return { lacks: `its tags, which could not be read (${messageOf(error) || extractAwsErrorCode(error)})` };
  }
}
