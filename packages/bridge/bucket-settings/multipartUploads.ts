import { request } from '../declare.ts';

/** Uploads in parts that were begun and never finished. */
export const multipartUploadRequests = {
  listMultipartUploads: request('listMultipartUploads', 'reads'),
  listUploadParts: request('listUploadParts', 'reads'),
  abortMultipartUpload: request('abortMultipartUpload', 'changes'),
};
