/*
 * Compares the object size that a client announces with the summed sizes of the parts it chose,
 * which are read from moto page by page. It resolves to `undefined` when there is nothing to
 * object to, and to a 400 reply when the sums differ.
 */
import { ListPartsCommand, type ListPartsCommandOutput, type S3Client } from '@aws-sdk/client-s3';
import { errorReply } from '../awsError.ts';
import type { AwsRequest } from '../request.ts';

/** Checks the size that a CompleteMultipartUpload expects: moto joins the parts whatever it is. */
export async function refuseSize(
  request: AwsRequest,
  body: string,
  moto: S3Client,
): Promise<Response | undefined> {
  const expected = request.headers['x-amz-mp-object-size'];
  if (!expected) return undefined;
  // An upload can hold parts that the body leaves out, so their sizes must not count. With parts
  // of 5, 7 and 3 bytes and only the first and last listed, the expected size is 8.
  const chosen = new Set([...body.matchAll(/<PartNumber>(\d+)</g)].map(([, number]) => Number(number)));
  const upload = { Bucket: request.bucket, Key: request.key, UploadId: request.query.uploadId };
  let size = 0;
  let page: ListPartsCommandOutput | undefined;
  do {
    const after = page?.NextPartNumberMarker;
    page = await moto
      .send(new ListPartsCommand({ ...upload, ...(after && { PartNumberMarker: after }) }))
      .catch(() => undefined);
    if (!page) return undefined; // moto then tells what is wrong with the upload
    for (const part of page.Parts ?? []) if (chosen.has(part.PartNumber!)) size += part.Size!;
  } while (page.IsTruncated);
  if (size === Number(expected)) return undefined;
  return errorReply(request, {
    status: 400,
    code: 'InvalidRequest',
    message: `The provided 'x-amz-mp-object-size' header does not match what was computed: ${size}`,
  });
}
