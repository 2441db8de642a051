/*
 * Copies a large object within its bucket as a multipart upload: it reads the tags, begins the
 * upload, copies the ranges in order, joins them, and then adds the tags and annotations that are
 * still lacking. A failure before the end aborts the upload and is thrown on, while tags or
 * annotations that cannot be carried over are told in the result's "lacks", unless the task must
 * be whole and its tags cannot be read. The steps before and after the copy are also exported, for
 * copies that are made or finished elsewhere.
 */
import { createHash } from 'node:crypto';
import {
  AbortMultipartUploadCommand,
  type CompletedPart,
  CompleteMultipartUploadCommand,
  CreateMultipartUploadCommand,
  type CreateMultipartUploadCommandInput,
  type Tag,
  UploadPartCopyCommand,
} from '@aws-sdk/client-s3';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { checkSameObject, type ObjectHead } from '../findObject.ts';
import { repeatHeaders } from '../repeatHeaders.ts';
import { tagsToTaggingHeader } from '../taggingHeader.ts';
import { wholeChecksumAlgorithm } from './contentChecks.ts';
import { copiesUnderWay } from './copiesUnderWay.ts';
import { copyAnnotations } from './copyAnnotations.ts';
import { incompleteCopy } from './copyErrors.ts';
import { partRanges } from './copyParts.ts';
import { withS3CopyRetry } from './copyRetry.ts';
import { type CopyTask, contentOf, sourceOf, storageOf } from './copyTask.ts';
import { type WrittenObject, writeLostTags } from './losableTags.ts';
import { lookBeforeCopyingAgain, type Made, makeCopy } from './makeCopy.ts';
import { readTags } from './readTags.ts';

/** Copies an object that is too large for one request. S3 then takes over nothing but the bytes by itself. */
export async function copyInParts(task: CopyTask): Promise<Made> {
  const { client, bucketName, sourceKey, sourceVersionId, destinationKey, source, acl, onUpload } = task;
  // Comes before the upload is begun: when this refuses, there are no parts to clean up.
  const known = await readLeftTags(task);
  const destination = { Bucket: bucketName, Key: destinationKey };
  const begin = new CreateMultipartUploadCommand({
    ...destination,
    ...storageOf(source),
    ...acl,
    ...(!client.config.isCustomEndpoint && checksumInParts(source)),
    ...contentOf(source),
    Tagging: tagsToTaggingHeader(known.tags),
  });
  begin.middlewareStack.use(repeatHeaders(source));
  const { UploadId } = await withS3CopyRetry(() => client.send(begin));
  if (!UploadId) throw new Error('Failed to initiate multipart upload');
  const copy = { bucket: bucketName, key: destinationKey, uploadId: UploadId };
  // The set goes by identity, so the same object has to be deleted from it at the end.
  copiesUnderWay.add(copy);
  try {
    onUpload?.(UploadId);
    const Parts = await copyEachPart(task, UploadId);
    // A compatible server may have copied parts of different objects.
    if (client.config.isCustomEndpoint && !sourceVersionId)
      await withS3CopyRetry(() => checkSameObject(client, bucketName, sourceKey, source));
    // Worked out before joining, so that makeCopy knows which ETag to expect, and there is one to
    // fall back on when the reply has none.
    const ETag = joinedETag(Parts);
    const made = await makeCopy(task, ETag, async (condition) => {
      const join = new CompleteMultipartUploadCommand({
        ...destination,
        ...condition,
        UploadId,
        MultipartUpload: { Parts },
      });
      join.middlewareStack.use(lookBeforeCopyingAgain(task));
      const joined = await client.send(join);
      // Ceph does not tell the ETag, or an empty one.
      return {
        checksumCRC32: joined.ChecksumCRC32,
        ETag: joined.ETag || ETag,
        VersionId: joined.VersionId,
      };
    });
    return { ...made, lacks: await completeCopy(task, made, known) };
  } catch (error) {
    // A failed abort is only logged, so that the caller gets the error that stopped the copy. The
    // upload is reported as gone only after the abort has succeeded; otherwise the caller keeps
    // the id of what was left behind.
    try {
      await client.send(new AbortMultipartUploadCommand({ ...destination, UploadId }));
      onUpload?.(undefined);
    } catch (failure) {
      console.warn(`[Objects] The parts of a failed copy were left behind: ${messageOf(failure)}`);
    }
    throw error;
  } finally {
    copiesUnderWay.delete(copy);
  }
}

/** Reads the tags that the server does not take along, before the copy is made. */
export async function readLeftTags(task: CopyTask): Promise<KnownTags> {
  const known = await readSourceTags(task);
  if (known.lacks && task.mustBeWhole) throw incompleteCopy(known.lacks);
  return known;
}

/**
 * Gives a copy what its server has not taken along, also one of an earlier run. Answers what it lacks then, and why.
 */
export async function completeCopy(
  task: CopyTask,
  made: WrittenObject,
  known?: KnownTags,
): Promise<string | undefined> {
  const { client, bucketName, sourceKey, sourceVersionId: versionId, destinationKey: key } = task;
  // Tags that were read before the copy are used again; without them, the source is asked now.
  const { tags, lacks } = known ?? (await readSourceTags(task));
  const fault = await writeLostTags(client, { bucketName, key }, tags, made);
  // A failure to write the tags takes precedence over a failure to read them; the annotations are
  // tried in either case.
  const missing = [
    fault ? `its tags, which could not be set (${fault})` : lacks,
    await copyAnnotations(
      { client, bucketName, key: sourceKey, versionId },
      { client, bucketName, key, ...made },
    ),
  ];
  // With both faults this gives "its tags, … , and without its annotations, …", which reads on
  // after "could only be copied without". Nothing lacking gives undefined, not an empty text.
  return missing.filter(Boolean).join(', and without ') || undefined;
}

/** Where the source has a checksum of its whole content, the copy gets one that can be compared with it. */
export function checksumInParts(
  source: ObjectHead,
): Pick<CreateMultipartUploadCommandInput, 'ChecksumAlgorithm' | 'ChecksumType'> {
  // S3 makes whole-object checksums of multipart uploads only with the CRC algorithms. A source
  // with only SHA1 or SHA256 is therefore treated like one without a checksum.
  const ChecksumAlgorithm = wholeChecksumAlgorithm(source);
  return ChecksumAlgorithm?.startsWith('CRC')
    ? { ChecksumAlgorithm, ChecksumType: 'FULL_OBJECT' }
    : { ChecksumAlgorithm: 'CRC32' };
}

/**
 * Parts are copied one at a time, which keeps the list in the ascending order that S3 demands when
 * joining. Each has its own retry, so a passing failure does not repeat earlier parts.
 */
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
    // The rest, the ETag and any checksums, is what the joining request takes for each part; the
    // date is not among its fields.
    const { LastModified: _, ...part } = CopyPartResult;
    parts.push({ PartNumber, ...part });
    // Counts parts, not bytes: after the second of eight it tells 25 percent.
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
  // The MD5 is taken of the parts' MD5s as raw bytes, hence the decoding from hex and the removal
  // of quotes. Three parts give 32 hex digits followed by "-3", all in quotes.
  const hash = createHash('md5');
  for (const { ETag = '' } of parts) hash.update(ETag.replaceAll('"', ''), 'hex');
  return `"${hash.digest('hex')}-${parts.length}"`;
}

interface KnownTags {
  tags: Tag[];
  /** Why there may be more. */
  lacks?: string;
}

/**
 * Does not throw when reading fails: the tags are then empty and "lacks" says why, which tells
 * this apart from a source without tags.
 */
async function readSourceTags({
  client,
  bucketName,
  sourceKey,
  sourceVersionId,
}: CopyTask): Promise<KnownTags> {
  try {
    return {
      tags: await withS3CopyRetry(() => readTags(client, { bucketName, key: sourceKey }, sourceVersionId)),
    };
  } catch (error) {
    const reason = messageOf(error) || extractAwsErrorCode(error);
    return { tags: [], lacks: `its tags, which could not be read (${reason})` };
  }
}
