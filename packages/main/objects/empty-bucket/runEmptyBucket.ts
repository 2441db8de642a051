/*
 * Empties a bucket in up to two steps and makes one reply of their results. Objects and versions
 * go first, then incomplete multipart uploads if that was asked for. Refused objects decide the
 * reply before failed uploads do, and uploads that could not even be listed leave it a success
 * with a note.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { Emptying, EmptyingCounts } from '@corvane/bridge/objects/emptyBucket.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { inThousands } from '../../text/inThousands.ts';
import { type AbortedUploads, abortIncompleteMultipartUploads } from './abortIncompleteMultipartUploads.ts';
import { describeEmptyBucketFailure } from './describeEmptyBucketFailure.ts';
import { emptyBucketObjects } from './emptyBucketObjects.ts';

interface EmptyBucketOptions {
  abortMultipartUploads: boolean;
  /** Hears after each batch what is gone. */
  onProgress(counts: EmptyingCounts): void;
}

/** Empties a bucket, and tells what remains. `client` is asked anew before each request. */
export async function runEmptyBucket(
  client: () => S3Client,
  bucketName: string,
  { abortMultipartUploads, onProgress }: EmptyBucketOptions,
): Promise<Emptying> {
  // Refusals come back as numbers, so the uploads still get their turn after them. Only an error
  // thrown here ends the run before that.
  const objects = await emptyBucketObjects(client, bucketName, (deleted) =>
    onProgress({ deleted, abortedUploads: 0 }),
  );
  const { deleted, failed, errors } = objects;
  const uploads = abortMultipartUploads
    ? await abortIncompleteMultipartUploads(client, bucketName, (abortedUploads) =>
        onProgress({ deleted, abortedUploads }),
      )
    : undefined;
  // Without the second step the fields for uploads are left out instead of being 0, which would
  // read as if somebody had looked.
  const counts = {
    deleted,
    ...(uploads && { abortedUploads: uploads.aborted, failedUploads: uploads.failed }),
  };
  const note = uploads ? describeUploads(uploads) : '';
  // `errors` then holds refused objects only; uploads that failed as well show in `failedUploads`
  // and in the note.
  if (failed) {
    return {
      success: false,
      ...counts,
      failed,
      errors,
      error: `${describeEmptyBucketFailure(objects)}${note}`,
      code: errors[0]?.code || 'EmptyBucketIncomplete',
    };
  }
  if (uploads?.failed) {
    return {
      success: false,
      ...counts,
      failed,
      errors: uploads.errors,
      error: `All ${inThousands(deleted)} object(s) were deleted, but the bucket still holds incomplete multipart uploads.${note}`,
      code: uploads.errors[0]?.code || 'MultipartAbortIncomplete',
    };
  }
  // Failed uploads have returned above, so a note here can only tell that the uploads could not be
  // listed.
  return { success: true, ...counts, ...(note && { uploadsNote: note.trim() }) };
}

/** What is to be added about uploads, each sentence behind a blank. */
function describeUploads({ failed, errors: [first], listError }: AbortedUploads): string {
  let note = '';
  if (failed) {
    const code = first?.code ? `, ${first.code}` : '';
    const example = first ? ` (first: ${visibleName(first.key ?? '')}${code})` : '';
    // With 2 failures, the first of key `a` and code `AccessDenied`, the note begins " 2
    // incomplete multipart upload(s) could not be aborted (first: a, AccessDenied)".
    note = ` ${inThousands(failed)} incomplete multipart upload(s) could not be aborted${example}; their uploaded parts are still stored and billed.`;
  }
  return listError ? `${note} ${describeMultipartListError(listError)}` : note;
}

function describeMultipartListError({ code, message }: NonNullable<AbortedUploads['listError']>): string {
  const text = `${code} ${message}`;
  let reason = code || 'the listing failed';
  // The code and the message are searched together, permission first. `HTTP_405` becomes "not
  // supported by this storage provider", while a code that fits neither pattern is shown as it is.
  if (/AccessDenied|Forbidden|not authorized|HTTP_403/i.test(text)) reason = 'permission denied';
  else if (/NotImplemented|not implemented|Unsupported|MethodNotAllowed|HTTP_(405|501)/i.test(text))
    reason = 'not supported by this storage provider';
  return `Couldn't check for incomplete uploads (${reason}).`;
}
