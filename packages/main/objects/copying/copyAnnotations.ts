/*
 * Carries the annotations of an object over to its finished copy, one after another: lists those
 * of the source version, then reads and writes each. The first failure ends the loop and is
 * answered as a phrase for the user instead of being thrown, so the copy itself still counts as
 * made.
 */
import { GetObjectAnnotationCommand, PutObjectAnnotationCommand } from '@aws-sdk/client-s3';
import { messageOf } from '../../messageOf.ts';
import { withS3CopyRetry } from './copyRetry.ts';
import type { CopyTask } from './copyTask.ts';
import type { WrittenObject } from './losableTags.ts';
import { readAnnotations } from './readAnnotations.ts';

/** Takes the annotations along. Answers why the copy lacks some. */
export async function copyAnnotations(
  task: CopyTask,
  { ETag, VersionId }: WrittenObject,
): Promise<string | undefined> {
  const { client, bucketName, sourceKey: key, sourceVersionId: versionId, destinationKey } = task;
  const source = { Bucket: bucketName, Key: key, VersionId: versionId };
  // Both ETag and version tie each annotation to the object just written, not to whatever holds
  // the key by then.
  const copy = { Bucket: bucketName, Key: destinationKey, ObjectIfMatch: ETag, VersionId };
  try {
    const annotations = await withS3CopyRetry(() => readAnnotations(client, { bucketName, key, versionId }));
    for (const { AnnotationName } of annotations) {
      // Reading and writing are repeated as a pair, because the payload is a stream that can be
      // consumed only once.
      await withS3CopyRetry(async () => {
        const { AnnotationPayload } = await client.send(
          new GetObjectAnnotationCommand({ ...source, AnnotationName }),
        );
        await client.send(
          new PutObjectAnnotationCommand({
            ...copy,
            AnnotationName,
            AnnotationPayload: await AnnotationPayload!.transformToByteArray(),
          }),
        );
      });
    }
    return undefined;
  } catch (error) {
    return `its annotations, which could not be copied (${messageOf(error)})`;
  }
}
