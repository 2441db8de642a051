/*
 * Turns a transfer job into one job of S3 Batch Operations. The managed options are checked first,
 * then a short-lived S3 client finds the ETag of the manifest and the Region of the destination
 * bucket. That Region decides the settings, the account lookup and the partition in the ARNs, so
 * all of these wait for it. An S3 Control client, loaded on demand, finally sends the job; both
 * clients are destroyed even after a failure.
 */
import { HeadBucketCommand } from '@aws-sdk/client-s3';
import { type BatchJobConfig, CSV_MANIFEST_FORMAT } from '@corvane/bridge/bucket-settings/batchJobs.ts';
import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import { type AccountClients, endWithRequest } from '../../connections/index.ts';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { toBucketArn } from '../../s3/bucketArn.ts';
import { createBatchJob } from '../../s3/createBatchJob.ts';
import { headObject } from '../../s3/findObject.ts';
import { partitionOf } from '../../s3/partitionOf.ts';

/** Has S3 Batch Operations copy what a manifest lists, and answers the id of its job. The same one when called again. */
export async function startManagedJob(
  accounts: AccountClients,
  job: CrossProfileTransferJob,
  abortSignal: AbortSignal,
): Promise<string> {
  const { managed, destinationStorageClass, destinationKmsKeyId } = job.options;
  // Empty strings count as missing too. A report bucket is not required, as the job can run
  // without a report.
  if (!managed?.roleArn || !managed.manifestBucket || !managed.manifestKey)
    throw new Error('Managed transfer requires a role ARN and CSV manifest location.');
  const { accountId, bucket } = job.destination;
  // Has to come first: the calls below need the Region that the bucket really has, which may
  // differ from the one in `job.destination`.
  const { region, manifestETag } = await lookAtPlaces(accounts, job.destination, managed, abortSignal);
  const [settings, { awsAccountId }] = await Promise.all([
    accounts.awsSettingsFor(accountId, region),
    accounts.getAccountIdentity(accountId, region, { abortSignal }),
  ]);
  if (!settings || !awsAccountId)
    throw new Error('Could not resolve the destination AWS account ID for S3 Batch Operations.');

  // For a bucket "reports" and the Region cn-north-1 this gives "arn:aws-cn:s3:::reports". All
  // buckets of the job get the partition of the destination.
  const arnOf = (name: string) => toBucketArn(name, partitionOf(region));
  const config: BatchJobConfig = {
    // By it, AWS knows a job that it has begun already when its answer was lost.
    clientRequestToken: job.id,
    confirmationRequired: false,
    roleArn: managed.roleArn,
    description: `Corvane cross-profile transfer ${job.id}`,
    operation: {
      type: 'S3PutObjectCopy',
      targetResource: arnOf(bucket),
      storageClass: destinationStorageClass,
      kmsKeyId: destinationKmsKeyId,
    },
    manifest: {
      spec: { format: CSV_MANIFEST_FORMAT, fields: ['Bucket', 'Key'] },
      location: { objectArn: `${arnOf(managed.manifestBucket)}/${managed.manifestKey}`, eTag: manifestETag },
    },
    report: managed.reportBucket
      ? { bucket: arnOf(managed.reportBucket), prefix: `mirelo-transfer-reports/${job.id}` }
      : { enabled: false },
  };
  // This client takes long to load, and is of no use to the start of the program.
  const { S3Control } = await import('@aws-sdk/client-s3-control');
  const control = endWithRequest(new S3Control(settings));
  try {
    // The `await` matters: without it, the client would be destroyed while the request is still
    // under way.
    return await createBatchJob(control, awsAccountId, config, { abortSignal });
  } finally {
    control.destroy();
  }
}

/** Batch Operations work in the Region of the bucket that they write to. */
async function lookAtPlaces(
  accounts: AccountClients,
  { accountId, bucket, region, expectedBucketOwner }: CrossProfileTransferJob['destination'],
  { manifestBucket, manifestKey }: { manifestBucket: string; manifestKey: string },
  abortSignal: AbortSignal,
): Promise<{ region: string; manifestETag: string }> {
  const client = await accounts.createS3ClientForAccount(accountId, region);
  try {
    // The manifest is read with the destination's account, not the source's.
    const { ETag } = await headObject(client, manifestBucket, manifestKey).catch((error) => {
      const reason = messageOf(error);
      // The code of the first error is kept, so callers can still tell the cases apart by it.
      throw codedError(extractAwsErrorCode(error), `The managed-job manifest could not be read: ${reason}`);
    });
    // Batch Operations demand the ETag with the location of a manifest.
    if (!ETag) throw new Error('The managed-job manifest has no ETag.');
    // With an expected owner, S3 refuses the request if the bucket belongs to another account.
    const destination = new HeadBucketCommand({ Bucket: bucket, ExpectedBucketOwner: expectedBucketOwner });
    // Where the reply names no Region, that of the client is taken.
    const { BucketRegion = await client.config.region() } = await client.send(destination, { abortSignal });
    return { region: BucketRegion, manifestETag: ETag };
  } finally {
    client.destroy();
  }
}
