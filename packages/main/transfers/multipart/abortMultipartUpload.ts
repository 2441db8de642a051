import { AbortMultipartUploadCommand } from '@aws-sdk/client-s3';
import { isMissing } from '../../errors/awsErrors.ts';
import type { MultipartUploadAddress } from './listParts.ts';
import { findUnansweredUploads } from './unansweredUploads.ts';

/**
 * Throws a multipart upload and its parts away. One that is gone already is fine. Without a name, it is one that the server
 * may have begun without an answer.
 */
export async function abortMultipartUpload(address: MultipartUploadAddress): Promise<void> {
  const { client, bucket, key } = address;
  const uploadIds = address.uploadId ? [address.uploadId] : await findUnansweredUploads(address);
  for (const uploadId of uploadIds) {
    try {
      await client.send(new AbortMultipartUploadCommand({ Bucket: bucket, Key: key, UploadId: uploadId }));
    } catch (error) {
      if (!isMissing(error)) throw error;
    }
  }
}
