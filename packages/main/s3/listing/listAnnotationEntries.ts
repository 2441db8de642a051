/*
 * Gathers the named annotations page by page, following continuation tokens until none is left or
 * the limit is reached. The result also tells whether the server had more, and the last version ID
 * that a page named.
 */
import {
  type AnnotationEntry,
  ListObjectAnnotationsCommand,
  type ListObjectAnnotationsCommandInput,
  type S3Client,
} from '@aws-sdk/client-s3';
import { MAX_ANNOTATIONS_PER_OBJECT } from '@corvane/bridge/bucket-settings/annotations.ts';
import { codedError } from '../../errors/codedError.ts';
import { refuseLongReply } from '../settings/refuseReply.ts';

/** The annotations of an object or a version, without their texts; `client` is asked anew for each page. */
export async function listAnnotationEntries(
  client: () => S3Client,
  object: Pick<ListObjectAnnotationsCommandInput, 'Bucket' | 'Key' | 'VersionId' | 'AnnotationPrefix'>,
) {
  const entries: (AnnotationEntry & { AnnotationName: string })[] = [];
  // Holds all tokens so far, not just the latest, so that a circle of several pages is noticed,
  // too.
  const tokens = new Set<string>();
  let ObjectVersionId: string | undefined;
  let ContinuationToken: string | undefined;
  do {
    const command = new ListObjectAnnotationsCommand({
      ...object,
      MaxAnnotationResults: MAX_ANNOTATIONS_PER_OBJECT,
      ContinuationToken,
    });
    // This goes on the command's own middleware stack, so each page's new command needs it again
    // before `send`.
    command.middlewareStack.use(refuseLongReply(longestList, noList));
    const page = await client().send(command);
    for (const entry of page.Annotations ?? []) {
      const { AnnotationName } = entry;
      // Entries without a name are dropped; setting the field again gives it the type `string`.
      if (AnnotationName) entries.push({ ...entry, AnnotationName });
    }
    ObjectVersionId = page.ObjectVersionId ?? ObjectVersionId;
    ContinuationToken = page.NextContinuationToken;
    if (ContinuationToken && tokens.has(ContinuationToken))
      throw new Error('S3 returned a repeated annotation continuation token');
    if (ContinuationToken) tokens.add(ContinuationToken);
  } while (ContinuationToken && entries.length < MAX_ANNOTATIONS_PER_OBJECT);
  // A token is left only when the limit ended the loop. Pages are added whole, so there can be
  // more entries than the limit.
  return { entries, ObjectVersionId, isTruncated: !!ContinuationToken };
}

/** A thousand names and what S3 tells of each are shorter. */
const longestList = 4 * 1024 ** 2;

const noList = () => codedError('NotImplemented', 'This is no list of annotations.');
