import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { ObjectAddress } from '../objects/browsing.ts';

export interface MultipartUpload {
  key?: string | undefined;
  uploadId?: string | undefined;
  /** Who began the upload, by name or else by id. */
  initiator?: string | undefined;
  owner?: string | undefined;
  storageClass?: string | undefined;
  /** ISO text in UTC. */
  initiated?: string | undefined;
}

export interface UploadedPart {
  partNumber?: number | undefined;
  /** In bytes. */
  size?: number | undefined;
  eTag?: string | undefined;
  /** ISO text in UTC. */
  lastModified?: string | undefined;
}

/** Where a page of uploads begins: behind this one. */
interface UploadMarkers {
  keyMarker?: string | undefined;
  uploadIdMarker?: string | undefined;
}

interface UploadPage {
  uploads: MultipartUpload[];
  nextKeyMarker?: string | undefined;
  nextUploadIdMarker?: string | undefined;
  isTruncated?: boolean | undefined;
}

interface PartPage {
  parts: UploadedPart[];
  nextPartNumberMarker?: string | undefined;
  isTruncated?: boolean | undefined;
}

/** Uploads in parts that were begun and never finished. Each request lists one page. */
export const multipartUploadRequests = {
  listMultipartUploads: request<
    UploadMarkers & { bucketName: string; prefix?: string | undefined; maxUploads?: number | undefined },
    Answer<UploadPage>
  >('listMultipartUploads', 'reads'),
  listUploadParts: request<
    ObjectAddress & {
      uploadId: string;
      partNumberMarker?: string | undefined;
      maxParts?: number | undefined;
    },
    Answer<PartPage>
  >('listUploadParts', 'reads'),
  abortMultipartUpload: request<ObjectAddress & { uploadId: string }, Answer>(
    'abortMultipartUpload',
    'changes',
  ),
};
