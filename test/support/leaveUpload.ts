import {
  CreateMultipartUploadCommand,
  type CreateMultipartUploadCommandInput,
  type S3Client,
  UploadPartCommand,
} from '@aws-sdk/client-s3';

const day = 86_400_000;

interface LeftUpload extends CreateMultipartUploadCommandInput {
  Bucket: string;
  Key: string;
  /** The content of its parts. */
  parts?: (string | Uint8Array)[];
  daysAgo?: number;
}

/** Begins an upload to the local AWS, as if so many days ago, and never finishes it. Answers its id. */
export async function leaveUpload(
  client: S3Client,
  { parts = [], daysAgo = 0, ...upload }: LeftUpload,
): Promise<string> {
  const begun = new Date(Date.now() - daysAgo * day).toISOString();
  const { UploadId = '' } = await client.send(
    new CreateMultipartUploadCommand({ ...upload, Metadata: { ...upload.Metadata, 'test-begun': begun } }),
  );
  const { Bucket, Key } = upload;
  for (const [index, Body] of parts.entries())
    await client.send(new UploadPartCommand({ Bucket, Key, UploadId, PartNumber: index + 1, Body }));
  return UploadId;
}
