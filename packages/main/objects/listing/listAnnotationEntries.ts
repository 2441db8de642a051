import {
  type AnnotationEntry,
  ListObjectAnnotationsCommand,
  type ListObjectAnnotationsCommandInput,
  type ListObjectAnnotationsCommandOutput,
  type S3Client,
} from '@aws-sdk/client-s3';
import { MAX_ANNOTATIONS_PER_OBJECT } from '@corvane/bridge/bucket-settings/annotations.ts';
import type { HttpResponse, Pluggable } from '@smithy/types';
import { codedError } from '../../codedError.ts';

/** Those of an object, or of its version, without their texts; `client` is asked anew for each page. */
export async function listAnnotationEntries(
  client: () => S3Client,
  object: Pick<ListObjectAnnotationsCommandInput, 'Bucket' | 'Key' | 'VersionId' | 'AnnotationPrefix'>,
) {
  const entries: (AnnotationEntry & { AnnotationName: string })[] = [];
  const tokens = new Set<string>();
  let ObjectVersionId: string | undefined;
  let ContinuationToken: string | undefined;
  do {
    const command = new ListObjectAnnotationsCommand({
      ...object,
      MaxAnnotationResults: MAX_ANNOTATIONS_PER_OBJECT,
      ContinuationToken,
    });
    command.middlewareStack.use(refuseContent);
    const page = await client().send(command);
    for (const entry of page.Annotations ?? []) {
      const { AnnotationName } = entry;
      if (AnnotationName) entries.push({ ...entry, AnnotationName });
    }
    ObjectVersionId = page.ObjectVersionId ?? ObjectVersionId;
    ContinuationToken = page.NextContinuationToken;
    if (ContinuationToken && tokens.has(ContinuationToken))
      throw new Error('S3 returned a repeated annotation continuation token');
    if (ContinuationToken) tokens.add(ContinuationToken);
  } while (ContinuationToken && entries.length < MAX_ANNOTATIONS_PER_OBJECT);
  return { entries, ObjectVersionId, isTruncated: !!ContinuationToken };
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
