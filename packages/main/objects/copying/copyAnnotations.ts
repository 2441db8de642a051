import {
  GetObjectAnnotationCommand,
  ListObjectAnnotationsCommand,
  type ListObjectAnnotationsCommandInput,
  type ListObjectAnnotationsCommandOutput,
  PutObjectAnnotationCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { HttpResponse, Pluggable } from '@smithy/types';
import { hasCode, isNotImplemented } from '../../awsErrors.ts';
import { codedError } from '../../codedError.ts';
import { messageOf } from '../../messageOf.ts';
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
    return await listNames(client, source);
  } catch (error) {
    if (isNotImplemented(error) || hasCode(error, 'AccessDenied')) return [];
    throw error;
  }
}

async function listNames(client: S3Client, source: AnnotatedSource): Promise<string[]> {
  const names: string[] = [];
  let ContinuationToken: string | undefined;
  do {
    const command = new ListObjectAnnotationsCommand({ ...source, ContinuationToken });
    command.middlewareStack.use(refuseContent);
    const page = await withS3CopyRetry(() => client.send(command));
    names.push(...(page.Annotations ?? []).map(({ AnnotationName = '' }) => AnnotationName));
    ContinuationToken = page.NextContinuationToken;
  } while (ContinuationToken);
  return names;
}

/** A thousand names and what S3 tells of each are shorter. */
const longestList = 4 * 1024 ** 2;

/** Where S3 does not know annotations, it would answer with the object itself, which no memory has room for. */
const refuseContent: Pluggable<ListObjectAnnotationsCommandInput, ListObjectAnnotationsCommandOutput> = {
  applyToStack: (stack) =>
    stack.add(
      (next) => async (args) => {
        const result = await next(args);
        const { headers, body } = result.response as HttpResponse;
        if (Number(headers['content-length']) > longestList) {
          body.destroy();
          throw codedError('NotImplemented', 'This is no list of annotations.');
        }
        return result;
      },
      // Before the client reads it.
      { name: 'corvaneRefuseContent', step: 'deserialize', priority: 'low' },
    ),
};
