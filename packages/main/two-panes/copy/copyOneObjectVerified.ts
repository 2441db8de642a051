/*
 * Copies one object within S3 in three steps: it looks at the source, sends a single CopyObject,
 * and looks at the destination to compare the two. What the first look finds is used throughout:
 * for the size limit, the copy request and the final comparison. The function returns nothing, so
 * a caller learns of any failure by the error thrown.
 */
import { CopyObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { CrossBucketCopy } from '@corvane/bridge/two-panes/crossBucketCopy.ts';
import { uninterrupted } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { verifyCopy } from '../../objects/index.ts';
import { s3PartLimits } from '../../s3/copying/copyParts.ts';
import { withS3CopyRetry } from '../../s3/copying/copyRetry.ts';
import { sourceOf, storageOf } from '../../s3/copying/copyTask.ts';
import { headObject, type ObjectHead } from '../../s3/findObject.ts';
import { repeatHeaders } from '../../s3/repeatHeaders.ts';

/** Lets S3 copy an object to another place, and fails unless it has arrived there whole. */
export async function copyOneObjectVerified(
  client: S3Client,
  { sourceBucket, sourceKey, destBucket, destKey }: CrossBucketCopy,
): Promise<void> {
  if (sourceBucket === destBucket && sourceKey === destKey)
    throw new Error('Source and destination are identical — refusing to copy a key onto itself.');
  // Only the message is carried over into the new error, not a code the old one may have had.
  const source = await withS3CopyRetry(() => headObject(client, sourceBucket, sourceKey)).catch((error) => {
    throw new Error(`HeadObject on source failed: ${messageOf(error) || 'unknown'}`);
  });
  // A source of exactly the limit is refused too; one without a stated length counts as empty and
  // goes on.
  if ((source.ContentLength ?? 0) >= s3PartLimits.singleCopyLimit)
    throw new Error(
      'Large cross-bucket objects must be copied through Transfer Center so multipart progress can survive pause, network loss, and app restart.',
    );
  const copy = new CopyObjectCommand({
    ...sourceOf({ client, bucketName: sourceBucket, sourceKey, source }),
    ...storageOf(source),
    Bucket: destBucket,
    Key: destKey,
    MetadataDirective: 'COPY',
    // Tags are copied without being asked for. Servers other than AWS may refuse to hear of this.
    ...(!client.config.isCustomEndpoint && { TaggingDirective: 'COPY' }),
  });
  // This goes on the stack of the command, not of the client, so other requests of the client are
  // not affected.
  copy.middlewareStack.use(repeatHeaders());
  await withS3CopyRetry(() => client.send(copy));
  try {
    // The copy has been made by now and stays where it is even if this check fails, which is why
    // the error below begins by saying that it was completed.
    const found = await uninterrupted(() => withS3CopyRetry(() => headObject(client, destBucket, destKey)));
    requireWhole(source, found);
  } catch (error) {
    const reason = messageOf(error) || 'HeadObject on destination failed';
    throw new Error(`Copy completed but verification failed: ${reason}`);
  }
}

function requireWhole(source: ObjectHead, copy: ObjectHead): void {
  if (verifyCopy(source, copy)) return;
  const { ContentLength: size = 0 } = source;
  // A missing length becomes -1, which equals no real size: for an empty source the message is
  // then "expected 0, got -1" instead of other content.
  const { ContentLength: found = -1 } = copy;
  throw new Error(
    found === size
      ? 'other content at destination'
      : `size mismatch at destination (expected ${size}, got ${found})`,
  );
}
