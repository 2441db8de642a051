import { AbortMultipartUploadCommand, type S3Client } from '@aws-sdk/client-s3';
import type { EmptyingRefusal } from '@corvane/bridge/objects/emptyBucket.ts';
import { hasCode, httpStatusOf } from '../../errors/awsErrors.ts';
import { failureOf } from '../../requests/answer.ts';
import { everyPage } from '../../s3/listing/everyPage.ts';
import { listUploadPage } from '../../s3/listing/listByMarkers.ts';
import { MAX_EMPTY_BUCKET_ERRORS_KEPT } from './refusedItems.ts';

/** What became of a bucket's uploads that were begun and never finished. */
export interface AbortedUploads {
  aborted: number;
  failed: number;
  /** The first refusals. */
  errors: EmptyingRefusal[];
  /** Why not all unfinished uploads could be found. */
  listError?: { code: string; message: string };
}

interface UploadPlace {
  KeyMarker: string | undefined;
  UploadIdMarker: string | undefined;
}

/** Uploads are ended one by one, and the window need not hear of each. */
const uploadsPerReport = 20;

/** Ends all unfinished uploads of a bucket, one after another. `onAborted` hears how many are gone. */
export async function abortIncompleteMultipartUploads(
  client: () => S3Client,
  bucketName: string,
  onAborted?: (aborted: number) => void,
): Promise<AbortedUploads> {
  const result: AbortedUploads = { aborted: 0, failed: 0, errors: [] };
  const pages = everyPage(async (place?: UploadPlace) => {
    const page = await listUploadPage(client(), { Bucket: bucketName, ...place });
    const { Uploads = [], NextKeyMarker, NextUploadIdMarker } = page;
    return {
      entries: Uploads.flatMap(({ Key, UploadId }) => (Key && UploadId ? { Key, UploadId } : [])),
      next:
        page.IsTruncated !== false && (NextKeyMarker || NextUploadIdMarker)
          ? { KeyMarker: NextKeyMarker || undefined, UploadIdMarker: NextUploadIdMarker || undefined }
          : undefined,
    };
  });
  try {
    for await (const uploads of pages) {
      for (const upload of uploads) {
        await abort(client(), bucketName, upload, result);
        if ((result.aborted + result.failed) % uploadsPerReport === 0) onAborted?.(result.aborted);
      }
    }
  } catch (error) {
    // Fails as well when the whole run is to end, for which no listing is to blame.
    client();
    const { code, error: message } = failureOf(error, 'The listing failed');
    result.listError = { code, message };
  } finally {
    onAborted?.(result.aborted);
  }
  return result;
}

async function abort(
  client: S3Client,
  bucketName: string,
  upload: { Key: string; UploadId: string },
  result: AbortedUploads,
): Promise<void> {
  try {
    await client.send(new AbortMultipartUploadCommand({ Bucket: bucketName, ...upload }));
    result.aborted += 1;
  } catch (error) {
    if (hasCode(error, 'NoSuchUpload')) {
      // Somebody else has ended the upload.
      result.aborted += 1;
      return;
    }
    const { code, error: message } = failureOf(error, 'Unknown error aborting the upload.');
    result.failed += 1;
    if (result.errors.length < MAX_EMPTY_BUCKET_ERRORS_KEPT)
      result.errors.push({ key: upload.Key, code, message });
    // Where no server answers, each of thousands would take as long to fail.
    if (httpStatusOf(error) === undefined) throw error;
  }
}
