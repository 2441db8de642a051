import { HeadBucketCommand } from '@aws-sdk/client-s3';
import {
  CreateJobCommand,
  type CreateJobCommandInput,
  S3ControlClient,
  type S3StorageClass,
} from '@aws-sdk/client-s3-control';
import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import { type AccountClients, endWithRequest } from '../../connections/index.ts';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { toBucketArn } from '../../s3/bucketArn.ts';
import { headObject } from '../../s3/findObject.ts';
import { partitionOf } from '../../s3/partitionOf.ts';

/** Has S3 Batch Operations copy what a manifest lists, and answers the id of its job. The same one when called again. */
export async function startManagedJob(
  accounts: AccountClients,
  job: CrossProfileTransferJob,
  abortSignal: AbortSignal,
): Promise<string> {
  const { managed, destinationStorageClass, destinationKmsKeyId } = job.options;
  if (!managed?.roleArn || !managed.manifestBucket || !managed.manifestKey)
    throw new Error('Managed transfer requires a role ARN and CSV manifest location.');
  const { accountId, bucket } = job.destination;
  const { region, manifestETag } = await lookAtPlaces(accounts, job.destination, managed, abortSignal);
  const [settings, { awsAccountId }] = await Promise.all([
    accounts.awsSettingsFor(accountId, region),
    accounts.getAccountIdentity(accountId, region, { abortSignal }),
  ]);
  if (!settings || !awsAccountId)
    throw new Error('Could not resolve the destination AWS account ID for S3 Batch Operations.');

  const arnOf = (name: string) => toBucketArn(name, partitionOf(region));
  const input: CreateJobCommandInput = {
    AccountId: awsAccountId,
    // By it, AWS knows a job that it has begun already when its answer was lost.
    ClientRequestToken: job.id,
    ConfirmationRequired: false,
    Priority: 10,
    RoleArn: managed.roleArn,
    Description: `Corvane cross-profile transfer ${job.id}`,
    Operation: {
      S3PutObjectCopy: {
        TargetResource: arnOf(bucket),
        StorageClass: destinationStorageClass as S3StorageClass | undefined,
        SSEAwsKmsKeyId: destinationKmsKeyId,
      },
    },
    Manifest: {
      Spec: { Format: 'S3BatchOperations_CSV_20180820', Fields: ['Bucket', 'Key'] },
      Location: {
        ObjectArn: `${arnOf(managed.manifestBucket)}/${managed.manifestKey}`,
        ETag: manifestETag,
      },
    },
    Report: managed.reportBucket
      ? {
          Enabled: true,
          Bucket: arnOf(managed.reportBucket),
          Format: 'Report_CSV_20180820',
          ReportScope: 'AllTasks',
          Prefix: `mirelo-transfer-reports/${job.id}`,
        }
      : { Enabled: false },
  };
  const control = endWithRequest(new S3ControlClient(settings));
  try {
    const { JobId } = await control.send(new CreateJobCommand(input), { abortSignal });
    if (!JobId) throw new Error('S3 Batch Operations did not answer with the id of its job.');
    return JobId;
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
    const { ETag } = await headObject(client, manifestBucket, manifestKey).catch((error) => {
      const reason = messageOf(error);
      throw codedError(extractAwsErrorCode(error), `The managed-job manifest could not be read: ${reason}`);
    });
    if (!ETag) throw new Error('The managed-job manifest has no ETag.');
    const destination = new HeadBucketCommand({ Bucket: bucket, ExpectedBucketOwner: expectedBucketOwner });
    const { BucketRegion = await client.config.region() } = await client.send(destination, { abortSignal });
    return { region: BucketRegion, manifestETag: ETag.replace(/^"|"$/g, '') };
  } finally {
    client.destroy();
  }
}
