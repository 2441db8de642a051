/*
 * Collects the parts of an upload page by page, since S3 answers with a limited number at a time.
 * Each page's marker leads to the next request, and the list is returned only when S3 says that
 * nothing follows.
 */
import { ListPartsCommand, type S3Client } from '@aws-sdk/client-s3';

/** Where a multipart upload is. */
export interface MultipartUploadAddress {
  client: S3Client;
  bucket: string;
  key: string;
  uploadId: string;
}

export interface UploadedPart {
  PartNumber: number;
  ETag: string;
  Size: number;
  ChecksumCRC32?: string | undefined;
}

/** All parts that S3 has of a multipart upload. */
export async function listAllMultipartParts(
  { client, bucket, key, uploadId }: MultipartUploadAddress,
  signal?: AbortSignal,
): Promise<UploadedPart[]> {
  const parts: UploadedPart[] = [];
  let marker: string | undefined;
  for (;;) {
    const page = await client.send(
      new ListPartsCommand({ Bucket: bucket, Key: key, UploadId: uploadId, PartNumberMarker: marker }),
      { ...(signal && { abortSignal: signal }) },
    );
    for (const { PartNumber, ETag, Size, ChecksumCRC32 } of page.Parts ?? []) {
      // One incomplete record fails the whole listing, as later checks compare numbers and sizes,
      // and completing needs the ETag.
      if (PartNumber === undefined || !ETag || Size === undefined) {
        throw new Error('S3 returned an incomplete multipart part record');
      }
      parts.push({ PartNumber, ETag, Size, ChecksumCRC32 });
    }
    if (!page.IsTruncated) return parts;
    marker = page.NextPartNumberMarker;
    // Without a marker the next request would begin at the first part again, and the loop might
    // never end.
    if (!marker) throw new Error('S3 returned a truncated ListParts response without a continuation marker');
  }
}
