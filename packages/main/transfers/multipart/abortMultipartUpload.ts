import { AbortMultipartUploadCommand } from '@aws-sdk/client-s3';
import { isMissing } from '../../errors/awsErrors.ts';
import type { MultipartUploadAddress } from './listParts.ts';

/** Throws a multipart upload and its parts away. One that is gone already is fine. */
export async function abortMultipartUpload(address: MultipartUploadAddress): Promise<void> {
  const { client, bucket, key, uploadId } = address;
  try {
    await client.send(new AbortMultipartUploadCommand({ Bucket: bucket, Key: key, UploadId: uploadId }));
  } catch (error) {
    if (!isMissing(error)) throw error;
  }
}
