import { GetBucketWebsiteCommand, type S3Client } from '@aws-sdk/client-s3';

/** Whether a bucket is a web site, whose new objects everybody may read; taken for no when it does not tell. */
export async function checkBucketHasWebsiteHosting(client: S3Client, bucketName: string): Promise<boolean> {
  try {
    const { IndexDocument } = await client.send(new GetBucketWebsiteCommand({ Bucket: bucketName }));
    return IndexDocument !== undefined;
  } catch {
    return false;
  }
}
