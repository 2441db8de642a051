/*
 * Builds the structured options as objects and writes them as JSON, each quoted as one shell word.
 * The Region decides the partition that the bucket, manifest and role ARNs share.
 */
import { partition as partitionOf } from '@aws-sdk/core/client';
import type { CliParameters } from '../cliCommandTemplate.ts';
import { continued, option } from '../parts.ts';
import { shellSingleQuote, word } from '../quoting.ts';

/** Tags all objects that a manifest lists. What stands in capitals is left to the user. */
export function batchJobCommand(given: CliParameters): string {
  const { accountId = '', bucketName, manifestKey, region } = given;
  // ARNs begin differently outside the standard partition: cn-north-1 gives
  // arn:aws-cn:s3:::photos, us-east-1 gives arn:aws:s3:::photos.
  const partition = partitionOf(region || 'us-east-1').name;
  const bucket = `arn:${partition}:s3:::${bucketName}`;
  // JSON escapes double quotes within a value; the shell quoting afterwards takes care of
  // apostrophes, as in "it's.csv".
  const json = (value: object) => shellSingleQuote(JSON.stringify(value));
  return continued(
    'aws s3control create-job',
    `--account-id ${word(accountId)}`,
    `--operation ${json({ S3PutObjectTagging: { TagSet: [{ Key: 'batch', Value: 'true' }] } })}`,
    `--manifest ${json({
      Spec: { Format: 'S3BatchOperations_CSV_20180820', Fields: ['Bucket', 'Key'] },
      Location: { ObjectArn: `${bucket}/${manifestKey}`, ETag: 'YOUR_ETAG' },
    })}`,
    `--report ${json({
      Bucket: bucket,
      Prefix: 'batch-reports/',
      Format: 'Report_CSV_20180820',
      Enabled: true,
      ReportScope: 'AllTasks',
    })}`,
    '--priority 10',
    `--role-arn ${word(`arn:${partition}:iam::${accountId}:role/YOUR_BATCH_ROLE`)}`,
    `--confirmation-required${option('region', given.region)}`,
  );
}
