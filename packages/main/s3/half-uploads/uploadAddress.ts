import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { isKey, requireInput } from '../../requests/inputs.ts';

/** An upload in parts, as the window names it. */
export type NamedUpload = ObjectAddress & { uploadId: string };

/** Without an upload, S3 would take the object of that key for what is to be listed or to go. */
export function uploadAddress({ bucketName, key, uploadId }: NamedUpload) {
  requireInput(isKey(key) && isKey(uploadId), 'key and uploadId are required.');
  return { Bucket: bucketName, Key: key, UploadId: uploadId };
}
