import { ListMultipartUploadsCommand } from '@aws-sdk/client-s3';
import { isDefiniteRefusal } from '../../errors/awsErrors.ts';
import { listAllMultipartParts, type MultipartUploadAddress } from './listParts.ts';

/**
 * The answer to a request that began an upload may get lost, and with it the upload's name. Finds those of a key that have no
 * parts yet. If somebody else has begun one of them at this moment, they begin again.
 */
export async function findUnansweredUploads(
  { client, bucket, key }: Omit<MultipartUploadAddress, 'uploadId'>,
  signal?: AbortSignal,
): Promise<string[]> {
  const found: string[] = [];
  try {
    const { Uploads = [] } = await client.send(
      new ListMultipartUploadsCommand({ Bucket: bucket, Prefix: key }),
      { ...(signal && { abortSignal: signal }) },
    );
    for (const { Key, UploadId: uploadId } of Uploads) {
      if (Key !== key || !uploadId) continue;
      const parts = await listAllMultipartParts({ client, bucket, key, uploadId }, signal);
      if (parts.length === 0) found.push(uploadId);
    }
  } catch (error) {
    // Not everybody may look, and not every server can tell.
    if (!isDefiniteRefusal(error)) throw error;
  }
  return found;
}
