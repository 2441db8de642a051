import {
  CompleteMultipartUploadCommand,
  CreateMultipartUploadCommand,
  type CreateMultipartUploadCommandInput,
  type S3Client,
  UploadPartCommand,
} from '@aws-sdk/client-s3';

/** Writes an object in one part, so that its ETag says nothing of its content. */
export async function putInParts(
  client: S3Client,
  { Body, ...object }: CreateMultipartUploadCommandInput & { Body: string },
): Promise<void> {
  const { Bucket, Key } = object;
  const { UploadId } = await client.send(new CreateMultipartUploadCommand(object));
  const place = { Bucket, Key, UploadId };
  const { ETag } = await client.send(new UploadPartCommand({ ...place, PartNumber: 1, Body }));
  const MultipartUpload = { Parts: [{ PartNumber: 1, ETag }] };
  await client.send(new CompleteMultipartUploadCommand({ ...place, MultipartUpload }));
}
