/*
 * Turns the app's description of a batch job into the request that S3 Control takes, sends it and
 * answers the job's id. `toCreateJob` fills in the defaults and leaves the operation to
 * `toOperation`, which builds the one member of `JobOperation` that fits its type.
 */
import { randomUUID } from 'node:crypto';
import type { CreateJobCommandInput, JobOperation, S3Control } from '@aws-sdk/client-s3-control';
import type { BatchJobConfig, BatchOperation } from '@corvane/bridge/bucket-settings/batchJobs.ts';
import { bareETag } from './eTags.ts';

/**
 * Has S3 Batch Operations make a job, and answers its id: the same one each time for the same token, also when an answer was
 * lost. The client must be one for the Region of the job's objects, or for that of the target where they are copied.
 */
export async function createBatchJob(
  control: Pick<S3Control, 'createJob'>,
  accountId: string,
  config: BatchJobConfig,
  options?: { abortSignal: AbortSignal },
): Promise<string> {
  const { JobId } = await control.createJob(toCreateJob(accountId, config), options);
  // The SDK types the id as optional, and without it the caller could not follow the job.
  if (!JobId) throw new Error('S3 Batch Operations did not answer with the id of its job.');
  return JobId;
}

function toCreateJob(AccountId: string, config: BatchJobConfig): CreateJobCommandInput {
  const { spec, location } = config.manifest;
  const { enabled = true, bucket, prefix, format, reportScope } = config.report ?? {};
  // Where `??` is used, a priority of 0 and a confirmation of false are kept; where `||` is used,
  // an empty text counts as missing. Without a token each call gets a random one, so repeating the
  // call makes another job.
  return {
    AccountId,
    ClientRequestToken: config.clientRequestToken || randomUUID(),
    ConfirmationRequired: config.confirmationRequired ?? true,
    Priority: config.priority ?? 10,
    RoleArn: config.roleArn,
    Description: config.description || undefined,
    Operation: toOperation(config.operation),
    Manifest: {
      Spec: { Format: spec.format, Fields: spec.fields as 'Bucket'[] | undefined },
      Location: { ObjectArn: location.objectArn, ETag: bareETag(location.eTag.trim()) },
    },
    Report: enabled
      ? {
          Enabled: true,
          Bucket: bucket,
          Prefix: prefix,
          Format: (format || 'Report_CSV_20180820') as 'Report_CSV_20180820',
          ReportScope: (reportScope || 'AllTasks') as 'AllTasks',
        }
      : { Enabled: false },
  };
}

function toOperation(operation: BatchOperation): JobOperation {
  switch (operation.type) {
    // S3 replaces the whole tag set of each object; tags that are not listed here are gone
    // afterwards.
    case 'S3PutObjectTagging':
      return {
        S3PutObjectTagging: {
          TagSet: operation.tagSet.map(({ key, value }) => ({ Key: key, Value: value })),
        },
      };
    case 'S3DeleteObjectTagging':
      return { S3DeleteObjectTagging: {} };
    case 'S3PutObjectCopy':
      return {
        S3PutObjectCopy: {
          TargetResource: operation.targetResource,
          StorageClass: operation.storageClass as 'STANDARD' | undefined,
          MetadataDirective: operation.metadataDirective ?? 'COPY',
          SSEAwsKmsKeyId: operation.kmsKeyId,
        },
      };
    // 0 days count as not given and become 7.
    case 'S3InitiateRestoreObject':
      return {
        S3InitiateRestoreObject: {
          ExpirationInDays: operation.expirationInDays || 7,
          GlacierJobTier: operation.glacierJobTier || 'STANDARD',
        },
      };
    case 'LambdaInvoke':
      return { LambdaInvoke: { FunctionArn: operation.functionArn } };
    // The types rule this out, but a config of another shape may arrive at run time; it fails here
    // before a request is sent.
    default:
      throw new Error(`Unsupported operation type: ${(operation as { type: unknown }).type}`);
  }
}
