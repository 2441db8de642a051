import { randomUUID } from 'node:crypto';
import type { S3Client } from '@aws-sdk/client-s3';
import type {
  BatchJobPreview,
  BatchManifestSummary,
  BatchOperation,
  BatchPreviewRefusal,
} from '@corvane/bridge/bucket-settings/batchJobs.ts';
import type { S3ClientManager } from '../../connections/index.ts';
import { extractAwsErrorCode, hasCode, isPreconditionFailedError } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { locateBucket } from '../locateBucket.ts';
import { estimateBatchJobCost } from './estimateBatchJobCost.ts';
import { inspectBatchManifest } from './manifest/inspectBatchManifest.ts';
import { bucketInArn } from './review/jobArns.ts';
import { validateBatchJobConfig } from './review/validateBatchJobConfig.ts';

/** Looks over a job before it is made: which objects it is for, where AWS takes it, and what it costs. */
export async function previewBatchJob(
  client: () => S3Client,
  clients: Pick<S3ClientManager, 'locateBucket'>,
  given: unknown,
): Promise<({ success: true } & BatchJobPreview) | BatchPreviewRefusal> {
  const review = validateBatchJobConfig(given);
  const { warnings, errors } = review;
  if (!review.ok) return { success: false, error: errors.join('\n'), errors, warnings };
  // One for each review: whoever asks for its job twice still gets one.
  const config = { ...review.config, clientRequestToken: review.config.clientRequestToken || randomUUID() };
  const { manifest, operation } = config;
  try {
    const summary = await inspectBatchManifest(client, manifest);
    const region = await locateJob(clients, operation, summary);
    // Fails if somebody else has signed in meanwhile.
    client();
    const estimate = estimateBatchJobCost(operation.type, summary.objects);
    return { success: true, config, region, warnings, manifest: summary, estimate };
  } catch (error) {
    const reason = reasonOf(error);
    const code = extractAwsErrorCode(error);
    const { currentETag } = error as { currentETag?: string };
    return { success: false, error: reason, errors: [reason], code, currentETag, warnings };
  }
}

/** AWS takes a job only in the Region of its objects, and a copy only in that of the bucket that gets it. */
async function locateJob(
  clients: Pick<S3ClientManager, 'locateBucket'>,
  operation: BatchOperation,
  { sourceBucket, bucket }: BatchManifestSummary,
): Promise<string> {
  const target = operation.type === 'S3PutObjectCopy' && bucketInArn(operation.targetResource);
  const name = target || sourceBucket || bucket;
  return await locateBucket(clients, name).catch((error) => {
    const of = target ? 'The copies go to' : 'The manifest lists objects of';
    throw codedError('UnknownBucket', `${of} “${name}”, which was not found: ${messageOf(error)}`);
  });
}

function reasonOf(error: unknown): string {
  if (hasCode(error, 'ManifestETagMismatch', 'UnknownBucket')) return messageOf(error);
  if (isPreconditionFailedError(error))
    return 'The manifest changed while it was being read. Update the ETag and review again.';
  return `Couldn't read the manifest: ${messageOf(error) || extractAwsErrorCode(error)}`;
}
