/*
 * Reads the settings, unfinished uploads and versions of one bucket from S3, and fills them into
 * the work item that later steps use. Each read is guarded by itself and named by the permission
 * it needs, so one refused request leaves an error in its place while the others go on. The order
 * matters: the version list depends on the versioning state, and the metrics filters are asked for
 * only once the exposure is known.
 */
import {
  GetBucketLifecycleConfigurationCommand,
  GetBucketLoggingCommand,
  GetBucketPolicyStatusCommand,
  GetBucketVersioningCommand,
  GetBucketWebsiteCommand,
  ListBucketMetricsConfigurationsCommand,
} from '@aws-sdk/client-s3';
import { MONEY_LEAKS_MAX_DOWNLOAD_FILTERS_PER_BUCKET } from '@corvane/bridge/money-leaks/scanLimits.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { inThousands } from '../../text/inThousands.ts';
import { isScanError, keepsVersions } from '../rules/evidence.ts';
import type { BucketReading } from './bucketReading.ts';
import { readMultipart } from './readMultipart.ts';
import { readVersions } from './readVersions.ts';
import { type BucketWorkItem, guarded } from './workItem.ts';

/** Reads what S3 tells of a bucket. Fails only when the scan has to stop. */
export async function scanBucket(item: BucketWorkItem, reading: BucketReading): Promise<void> {
  const { input, status } = item;
  const { s3, withLogging } = reading;
  const Bucket = item.name;

  input.lifecycle = await guarded(item, 's3:GetLifecycleConfiguration', async () => {
    const get = new GetBucketLifecycleConfigurationCommand({ Bucket });
    // A bucket without lifecycle rules answers with an error. Turning that into an empty list
    // keeps "no rules" apart from "could not be read", on which the detector for Standard data
    // relies.
    const reply = await unlessMissing('NoSuchLifecycleConfiguration', s3.send(get));
    return { rules: reply?.Rules ?? [] };
  });

  const versioning = await guarded(item, 's3:GetBucketVersioning', async () => {
    const get = new GetBucketVersioningCommand({ Bucket });
    // S3 sends no status for a bucket on which versioning was never turned on.
    return (await s3.send(get)).Status ?? 'Disabled';
  });
  if (!isScanError(versioning)) input.versioning = versioning;

  if (withLogging) {
    const target = await guarded(item, 's3:GetBucketLogging', async () => {
      const get = new GetBucketLoggingCommand({ Bucket });
      return (await s3.send(get)).LoggingEnabled;
    });
    // Without a target bucket, logging is off and the work item gets no log target.
    if (!isScanError(target) && target?.TargetBucket)
      item.logTarget = { target: target.TargetBucket, prefix: target.TargetPrefix ?? '' };
  }

  const isPublic = await guarded(item, 's3:GetBucketPolicyStatus', async () => {
    const get = new GetBucketPolicyStatusCommand({ Bucket });
    const reply = await unlessMissing('NoSuchBucketPolicy', s3.send(get));
    // No policy means not public by policy. A failed read becomes undefined in the exposure below
    // instead of false.
    return reply?.PolicyStatus?.IsPublic ?? false;
  });
  const website = await guarded(item, 's3:GetBucketWebsite', async () => {
    const get = new GetBucketWebsiteCommand({ Bucket });
    const reply = await unlessMissing('NoSuchWebsiteConfiguration', s3.send(get));
    return reply !== undefined;
  });
  // A website that could not be read counts as none, since only a plain true passes. Nothing read
  // here tells of CloudFront, so the origin flag starts as false.
  input.exposure = {
    isPublic: isScanError(isPublic) ? undefined : isPublic,
    website: website === true,
    cloudFrontOrigin: false,
  };

  input.multipart = await guarded(item, 's3:ListBucketMultipartUploads', () => readMultipart(item, reading));
  if (!isScanError(input.multipart)) status.dataSources.push('ListMultipartUploads / ListParts');

  // This looks at the input filled above, so the versioning state has to be read before it.
  // Listing versions can take several requests and is spared where none are kept.
  if (keepsVersions(input)) {
    input.versions = await guarded(item, 's3:ListBucketVersions', () => readVersions(s3, Bucket));
    if (!isScanError(input.versions)) {
      const { versionsScanned, truncated } = input.versions;
      status.dataSources.push(
        `ListObjectVersions (${inThousands(versionsScanned)} entries${truncated ? ', sampled' : ''})`,
      );
    }
  }

  // Only exposed buckets are asked for their filters, as the download metrics serve to measure
  // egress from those.
  if (input.exposure.isPublic || input.exposure.website) {
    const ids = await guarded(item, 's3:GetMetricsConfiguration', async () => {
      const list = new ListBucketMetricsConfigurationsCommand({ Bucket });
      const reply = await s3.send(list);
      return (reply.MetricsConfigurationList ?? []).flatMap(({ Id }) => Id || []);
    });
    if (isScanError(ids)) return;
    // The cap limits the CloudWatch queries made for this bucket later. The note below looks at
    // the full list, so it appears only when there is no filter at all.
    item.metricsFilterIds = ids.slice(0, MONEY_LEAKS_MAX_DOWNLOAD_FILTERS_PER_BUCKET);
    if (!ids.length)
      status.notes.push(
        'Public or website bucket without CloudWatch request metrics; egress cannot be measured.',
      );
  }
}

/** Nothing where the bucket has no such setting. */
async function unlessMissing<Reply>(code: string, reply: Promise<Reply>): Promise<Reply | undefined> {
  try {
    return await reply;
  } catch (error) {
    // Only the one expected code means "not set". Any other failure, a refusal or a stopped scan
    // among them, goes on to the guard around the call.
    if (hasCode(error, code)) return undefined;
    throw error;
  }
}
