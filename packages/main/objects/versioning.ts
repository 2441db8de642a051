import { GetBucketVersioningCommand, type S3Client } from '@aws-sdk/client-s3';
import { messageOf } from '../messageOf.ts';

/** Whether a bucket keeps what is deleted as an earlier version; taken for no when it does not tell. */
export async function keepsVersions(client: S3Client, bucketName: string): Promise<boolean> {
  try {
    const { Status } = await client.send(new GetBucketVersioningCommand({ Bucket: bucketName }));
    return Status === 'Enabled';
  } catch (error) {
    console.warn(`[Objects] The versioning of ${bucketName} could not be read: ${messageOf(error)}`);
    return false;
  }
}
