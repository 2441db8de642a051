/*
 * Reads the list of annotations of a source object, then fetches and writes them one after another
 * to a finished copy. Failures do not throw: they come back as words that fit after "without", so
 * the caller can report an incomplete copy.
 */
import { GetObjectAnnotationCommand, PutObjectAnnotationCommand, type S3Client } from '@aws-sdk/client-s3';
import type { ObjectAddress, VersionedAddress } from '@corvane/bridge/objects/browsing.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { withS3CopyRetry } from './copyRetry.ts';
import type { WrittenObject } from './losableTags.ts';
import { readAnnotations } from './readAnnotations.ts';

/** Takes the annotations along. Answers why the copy lacks some. */
export async function copyAnnotations(
  original: VersionedAddress & { client: S3Client },
  { client, bucketName, key, ETag, VersionId }: ObjectAddress & { client: S3Client } & WrittenObject,
): Promise<string | undefined> {
  const source = { Bucket: original.bucketName, Key: original.key, VersionId: original.versionId };
  // The ETag and version are those of the copy just written, so that annotations are not put on an
  // object that has replaced it meanwhile.
  const copy = { Bucket: bucketName, Key: key, ObjectIfMatch: ETag, VersionId };
  try {
    const annotations = await withS3CopyRetry(() => readAnnotations(original.client, original));
    // A compatible server might take annotations for the object's content.
    if (annotations.length && client.config.isCustomEndpoint)
      return 'its annotations, which the server does not know';
    for (const { AnnotationName } of annotations) {
      // Reading and writing are retried together, so each attempt fetches a fresh payload.
      await withS3CopyRetry(async () => {
        const { AnnotationPayload } = await original.client.send(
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
    // Annotations written before the failure stay on the copy.
    return `its annotations, which could not be copied (${messageOf(error)})`;
  }
}
