/*
 * Reads the versioning status of a bucket, with "Disabled" where S3 names none, as for a bucket
 * that never had versioning.
 */
import { GetBucketVersioningCommand, type S3Client } from '@aws-sdk/client-s3';
import type { VersioningStatus } from '@corvane/bridge/bucket-settings/versions.ts';
import { refuseListOrPage } from '../../s3/settings/refuseReply.ts';

/** Whether a bucket keeps the versions of its objects. */
export async function readVersioning(client: S3Client, bucketName: string): Promise<VersioningStatus> {
  const get = new GetBucketVersioningCommand({ Bucket: bucketName });
  // Otherwise a reply to some other question would have no status either, and would pass for
  // "Disabled".
  get.middlewareStack.use(refuseListOrPage());
  const { Status, MFADelete } = await client.send(get);
  return { status: Status || 'Disabled', mfaDelete: MFADelete || 'Disabled' };
}
