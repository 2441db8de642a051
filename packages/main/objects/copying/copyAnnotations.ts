import { GetObjectAnnotationCommand, PutObjectAnnotationCommand, type S3Client } from '@aws-sdk/client-s3';
import { hasCode, isNotImplemented } from '../../awsErrors.ts';
import { messageOf } from '../../messageOf.ts';
import { listAnnotationEntries } from '../listing/listAnnotationEntries.ts';
import { withS3CopyRetry } from './copyRetry.ts';
import type { CopyTask } from './copyTask.ts';
import type { WrittenObject } from './losableTags.ts';

interface AnnotatedSource {
  Bucket: string;
  Key: string;
  VersionId: string | undefined;
}

/** Takes the annotations along, which only AWS has. Answers why the copy lacks some. */
export async function copyAnnotations(
  task: CopyTask,
  { ETag, VersionId }: WrittenObject,
): Promise<string | undefined> {
  const { client, bucketName: Bucket, sourceKey, sourceVersionId, destinationKey } = task;
  if (client.config.isCustomEndpoint) return undefined;
  const source: AnnotatedSource = { Bucket, Key: sourceKey, VersionId: sourceVersionId };
  const copy = { Bucket, Key: destinationKey, ObjectIfMatch: ETag, VersionId };
  try {
    for (const AnnotationName of await findNames(client, source)) {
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

/** Most users' rights were given before there were annotations: who may not see any is taken to have none. */
async function findNames(client: S3Client, source: AnnotatedSource): Promise<string[]> {
  try {
    const { entries } = await withS3CopyRetry(() => listAnnotationEntries(() => client, source));
    return entries.map(({ AnnotationName }) => AnnotationName);
  } catch (error) {
    if (isNotImplemented(error) || hasCode(error, 'AccessDenied')) return [];
    throw error;
  }
}
