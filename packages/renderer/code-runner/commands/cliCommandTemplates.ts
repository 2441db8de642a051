/*
 * Turns values that the user gives into AWS CLI command text. An entry joins an id and its display
 * texts to a template function, which takes the values and returns the finished string; short
 * commands are put together here from the quoting helpers, longer ones come from their own
 * modules. The lists of required and optional names are data for the caller: the templates do not
 * consult them, and some throw on input that they cannot write. Callers pick from
 * listCliTemplateOptions, then pass the chosen value to findCliTemplate to get the whole entry.
 */
import type { CliCommandTemplate } from './cliCommandTemplate.ts';
import { batchJobCommand } from './longer/batchJobCommand.ts';
import { bucketSizeCommand } from './longer/bucketSizeCommand.ts';
import { lifecycleCommand } from './longer/lifecycleCommand.ts';
import { presignCommands } from './longer/presignCommands.ts';
import { selectCommand } from './longer/selectCommand.ts';
import { bucketOption, option, s3Uri } from './parts.ts';
import { localPath, quoted, sentAsIs, word } from './quoting.ts';

/** The commands that the terminal can write for the user, in the order of its list. */
export const cliCommandTemplates: readonly CliCommandTemplate[] = [
  {
    operation: 'listBuckets',
    label: 'List Buckets',
    description: 'List all S3 buckets',
    category: 'bucket',
    // option() brings its own leading space and gives an empty string for a missing value, so the
    // pieces join without a separator: "aws s3 ls --region eu-west-1" with a Region, "aws s3 ls"
    // without.
    template: (given) => `aws s3 ls${option('region', given.region)}`,
    requiredParams: [],
    optionalParams: ['region'],
  },
  {
    operation: 'listObjects',
    label: 'List Objects',
    description: 'List objects in a bucket',
    category: 'object',
    template: (given) =>
      `aws s3 ls ${word(s3Uri(given.bucketName, given.prefix))}${option('region', given.region)}`,
    requiredParams: ['bucketName'],
    optionalParams: ['prefix', 'region'],
  },
  {
    operation: 'uploadFile',
    label: 'Upload File',
    description: 'Upload a file to S3',
    category: 'object',
    // localPath needs a string, hence the default; an empty one becomes a pair of quotes, which
    // keeps its place as the first argument. A file named "-a.txt" is written as "./-a.txt", so
    // that the CLI does not read it as an option.
    template: ({ localFile = '', bucketName, s3Key, acl, region }) =>
      `aws s3 cp ${localPath(localFile)} ${word(s3Uri(bucketName, s3Key))}${option('region', region)}${option('acl', acl)}`,
    requiredParams: ['localFile', 'bucketName', 's3Key'],
    optionalParams: ['region', 'acl'],
  },
  {
    operation: 'downloadFile',
    label: 'Download File',
    description: 'Download a file from S3',
    category: 'object',
    // The order of the two places is what makes this a download: source first, then destination.
    // Swapped, the same command would upload.
    template: ({ localFile = '', bucketName, s3Key, region }) =>
      `aws s3 cp ${word(s3Uri(bucketName, s3Key))} ${localPath(localFile)}${option('region', region)}`,
    requiredParams: ['bucketName', 's3Key', 'localFile'],
    optionalParams: ['region'],
  },
  {
    operation: 'deleteObject',
    label: 'Delete Object',
    description: 'Delete an object from S3',
    category: 'object',
    // There is no --recursive, so the command removes the one object with this key and not what
    // lies under it as a prefix.
    template: (given) =>
      `aws s3 rm ${word(s3Uri(given.bucketName, given.s3Key))}${option('region', given.region)}`,
    requiredParams: ['bucketName', 's3Key'],
    optionalParams: ['region'],
  },
  {
    operation: 'copyObject',
    label: 'Copy Object',
    description: 'Copy an object within S3',
    category: 'object',
    template: ({ sourceBucket, sourceKey, destBucket, destKey, region }) =>
      `aws s3 cp ${word(s3Uri(sourceBucket, sourceKey))} ${word(s3Uri(destBucket, destKey))}${option('region', region)}`,
    requiredParams: ['sourceBucket', 'sourceKey', 'destBucket', 'destKey'],
    optionalParams: ['region'],
  },
  {
    operation: 'syncDirectory',
    label: 'Sync Directory',
    description: 'Sync a local directory to/from S3',
    category: 'object',
    // The local directory is the source, so --delete removes objects under the prefix that have no
    // local counterpart. deleteFlag is judged by truthiness: undefined or an empty string leaves
    // the option out, and any other text adds it.
    template: ({ localDir = '', bucketName, prefix, region, deleteFlag }) =>
      `aws s3 sync ${localPath(localDir)} ${word(s3Uri(bucketName, prefix))}${option('region', region)}${deleteFlag ? ' --delete' : ''}`,
    requiredParams: ['localDir', 'bucketName'],
    optionalParams: ['prefix', 'region', 'deleteFlag'],
  },
  {
    operation: 'presignUrl',
    label: 'Generate Presigned URL',
    description: 'Generate a presigned URL for an object',
    category: 'object',
    // "||" rather than "??" lets an emptied field fall back as well. The value is in seconds, so
    // 3600 makes a link that lasts one hour.
    template: ({ bucketName, s3Key, expiresIn, region }) =>
      `aws s3 presign ${word(s3Uri(bucketName, s3Key))}${option('expires-in', expiresIn || '3600')}${option('region', region)}`,
    requiredParams: ['bucketName', 's3Key'],
    optionalParams: ['expiresIn', 'region'],
  },
  {
    operation: 'createBucket',
    label: 'Create Bucket',
    description: 'Create a new S3 bucket',
    category: 'bucket',
    // Only the bucket goes into the address, as a key has no meaning here. A missing Region would
    // simply be left out of the text, and the CLI would then use its configured one.
    template: (given) => `aws s3 mb ${word(s3Uri(given.bucketName))}${option('region', given.region)}`,
    requiredParams: ['bucketName', 'region'],
  },
  {
    operation: 'deleteBucket',
    label: 'Delete Bucket',
    description: 'Delete an S3 bucket (must be empty)',
    category: 'bucket',
    // --force makes the CLI delete the objects first and then the bucket; without it, S3 refuses
    // to remove a bucket that still holds something. It is added for any truthy value.
    template: (given) =>
      `aws s3 rb ${word(s3Uri(given.bucketName))}${option('region', given.region)}${given.force ? ' --force' : ''}`,
    requiredParams: ['bucketName'],
    optionalParams: ['region', 'force'],
  },
  {
    operation: 'headObject',
    label: 'Get Object Metadata',
    description: 'Get metadata for an object without downloading it',
    category: 'object',
    template: (given) =>
      `aws s3api head-object ${bucketOption(given.bucketName)} --key=${quoted(sentAsIs(given.s3Key ?? ''))}${option('region', given.region)}`,
    requiredParams: ['bucketName', 's3Key'],
    optionalParams: ['region'],
  },
  {
    operation: 'listObjectVersions',
    label: 'List Object Versions',
    description: 'List all versions of an object',
    category: 'object',
    template: (given) => {
      // Written by hand because option() puts a space between name and value, and a prefix that
      // begins with "-" needs the "=". For "logs/" this gives --prefix="logs/" with a space in
      // front; an empty prefix gives nothing, and the versions of the whole bucket are listed.
      const prefix = given.prefix ? ` --prefix=${quoted(sentAsIs(given.prefix))}` : '';
      return `aws s3api list-object-versions ${bucketOption(given.bucketName)}${prefix}${option('region', given.region)}`;
    },
    requiredParams: ['bucketName'],
    optionalParams: ['prefix', 'region'],
  },
  {
    operation: 'setBucketVersioning',
    label: 'Set Bucket Versioning',
    description: 'Enable or disable versioning for a bucket',
    category: 'bucket',
    // Name and value are quoted together as one word. "Status=Enabled" has only characters that
    // word() leaves alone, so it appears without quotes; S3 knows the states Enabled and
    // Suspended.
    template: (given) =>
      `aws s3api put-bucket-versioning ${bucketOption(given.bucketName)} --versioning-configuration ${word(`Status=${given.status}`)}${option('region', given.region)}`,
    requiredParams: ['bucketName', 'status'],
    optionalParams: ['region'],
  },
  {
    operation: 'getBucketLocation',
    label: 'Get Bucket Location',
    description: 'Get the region where a bucket is located',
    category: 'bucket',
    // No Region is asked for, as it is the answer. An empty bucket name becomes "my-bucket" in
    // bucketOption, so the command stays complete as an example.
    template: (given) => `aws s3api get-bucket-location ${bucketOption(given.bucketName)}`,
    requiredParams: ['bucketName'],
  },
  {
    operation: 'getLifecycleConfiguration',
    label: 'Get Lifecycle Configuration',
    description: 'Get lifecycle rules for a bucket',
    category: 'advanced',
    // S3 answers with an error, not with an empty list, when the bucket has no lifecycle rules.
    template: (given) => `aws s3api get-bucket-lifecycle-configuration ${bucketOption(given.bucketName)}`,
    requiredParams: ['bucketName'],
  },
  {
    operation: 'putLifecycleConfiguration',
    label: 'Put Lifecycle Configuration',
    description: 'Set lifecycle rules on a bucket. This replaces all rules that the bucket has.',
    category: 'advanced',
    template: lifecycleCommand,
    requiredParams: ['bucketName'],
  },
  {
    operation: 'getNotificationConfiguration',
    label: 'Get Notification Configuration',
    description: 'Get event notification config for a bucket',
    category: 'advanced',
    template: (given) => `aws s3api get-bucket-notification-configuration ${bucketOption(given.bucketName)}`,
    requiredParams: ['bucketName'],
  },
  {
    operation: 'getReplication',
    label: 'Get Replication Configuration',
    description: 'Get replication rules for a bucket',
    category: 'advanced',
    // As with lifecycle rules, a bucket without replication makes the command end in an error.
    template: (given) => `aws s3api get-bucket-replication ${bucketOption(given.bucketName)}`,
    requiredParams: ['bucketName'],
  },
  {
    operation: 's3Select',
    label: 'S3 Select Query',
    description: 'Query CSV/JSON/Parquet objects with SQL',
    category: 'advanced',
    template: selectCommand,
    requiredParams: ['bucketName', 'key'],
  },
  {
    operation: 'getBucketMetrics',
    label: 'Get Bucket Metrics',
    description: 'Get CloudWatch metrics for a bucket',
    category: 'advanced',
    template: bucketSizeCommand,
    requiredParams: ['bucketName'],
    optionalParams: ['startTime', 'endTime', 'region'],
  },
  {
    operation: 'listBatchJobs',
    label: 'List Batch Jobs',
    description: 'List all S3 Batch Operations jobs for an account',
    category: 'advanced',
    // Batch jobs belong to an account and not to a bucket, so s3control wants the account id. A
    // number has only plain characters and is written without quotes.
    template: (given) =>
      `aws s3control list-jobs${option('account-id', given.accountId)}${option('region', given.region)}`,
    requiredParams: ['accountId'],
    optionalParams: ['region'],
  },
  {
    operation: 'createBatchJob',
    label: 'Create Batch Job',
    description: 'Create an S3 Batch Operations job (tagging, copy, restore)',
    category: 'advanced',
    template: batchJobCommand,
    requiredParams: ['accountId', 'bucketName', 'manifestKey'],
    optionalParams: ['region'],
  },
  {
    operation: 'describeBatchJob',
    label: 'Describe Batch Job',
    description: 'Get details of a specific S3 Batch Operations job',
    category: 'advanced',
    // Job ids are looked up within one account and Region, so all three values take part. Each
    // option() result starts with its own space, which is why they stand side by side.
    template: ({ accountId, jobId, region }) =>
      `aws s3control describe-job${option('account-id', accountId)}${option('job-id', jobId)}${option('region', region)}`,
    requiredParams: ['accountId', 'jobId'],
    optionalParams: ['region'],
  },
  {
    operation: 'updateBatchJobStatus',
    label: 'Update Batch Job Status',
    description: 'Confirm or cancel an S3 Batch Operations job',
    category: 'advanced',
    // The parts are joined with an empty string because each option carries its leading space.
    // "reason &&" keeps an absent reason away from sentAsIs, which needs a string; option() then
    // drops it. Passing quoted as the writer puts even a single word in quotes: "done" appears as
    // --status-update-reason "done".
    template: ({ accountId, jobId, status, reason, region }) =>
      [
        `aws s3control update-job-status${option('account-id', accountId)}${option('job-id', jobId)}`,
        option('requested-job-status', status),
        option('status-update-reason', reason && sentAsIs(reason), quoted),
        option('region', region),
      ].join(''),
    requiredParams: ['accountId', 'jobId', 'status'],
    optionalParams: ['reason', 'region'],
  },
  {
    operation: 'syncUpload',
    label: 'Sync Upload (Local → S3)',
    description: 'Sync a local directory to an S3 prefix',
    category: 'advanced',
    // The parameter is renamed to path because its own name would hide the imported localPath
    // function that is called here. An exclude pattern such as *.tmp contains "*", so quoted()
    // puts it in single quotes; otherwise the shell could replace it with matching file names
    // before the CLI sees it.
    template: ({ localPath: path = '', bucketName, prefix, exclude, region }) =>
      `aws s3 sync ${localPath(path)} ${quoted(s3Uri(bucketName, prefix))}${option('exclude', exclude, quoted)}${option('region', region)}`,
    requiredParams: ['localPath', 'bucketName'],
    optionalParams: ['prefix', 'exclude', 'region'],
  },
  {
    operation: 'syncDownload',
    label: 'Sync Download (S3 → Local)',
    description: 'Sync an S3 prefix to a local directory',
    category: 'advanced',
    // The same pieces as for the upload with the two places exchanged, and the same renaming of
    // the parameter. The exclude pattern stays behind both places, as it belongs to neither.
    template: ({ localPath: path = '', bucketName, prefix, exclude, region }) =>
      `aws s3 sync ${quoted(s3Uri(bucketName, prefix))} ${localPath(path)}${option('exclude', exclude, quoted)}${option('region', region)}`,
    requiredParams: ['localPath', 'bucketName'],
    optionalParams: ['prefix', 'exclude', 'region'],
  },
  {
    operation: 'syncDryRun',
    label: 'Sync Dry Run',
    description: 'Preview sync changes without executing',
    category: 'advanced',
    template: ({ localPath: path = '', bucketName, prefix, direction, region }) => {
      // Starts in upload order: local path first, bucket second. The array is new for each call,
      // so reversing it in place changes nothing elsewhere.
      const places = [localPath(path), word(s3Uri(bucketName, prefix))];
      // Only the exact text "download" turns the order round. A missing direction, or another
      // value, previews an upload.
      if (direction === 'download') places.reverse();
      // --dryrun is part of the fixed text and depends on no parameter, so the CLI only prints
      // what it would transfer.
      return `aws s3 sync ${places.join(' ')} --dryrun${option('region', region)}`;
    },
    requiredParams: ['localPath', 'bucketName'],
    optionalParams: ['prefix', 'direction', 'region'],
  },
  {
    operation: 'presignBulk',
    label: 'Bulk Presign URLs',
    description: 'Generate presigned URLs for multiple objects',
    category: 'object',
    template: presignCommands,
    requiredParams: ['bucketName', 'keys'],
    optionalParams: ['expires', 'region'],
  },
  {
    operation: 'crossBucketCopy',
    label: 'Cross-Bucket Copy',
    description: 'Copy objects between two S3 buckets',
    category: 'advanced',
    template: ({ sourceBucket, sourceKey, destBucket, destKey, region }) =>
      `aws s3 cp ${quoted(s3Uri(sourceBucket, sourceKey))} ${quoted(s3Uri(destBucket, destKey || sourceKey))}${option('region', region)}`,
    requiredParams: ['sourceBucket', 'sourceKey', 'destBucket'],
    optionalParams: ['destKey', 'region'],
  },
  {
    operation: 'listLambdaFunctions',
    label: 'List Lambda Functions',
    description: 'List all Lambda functions in the account',
    category: 'advanced',
    // The query is fixed text in double quotes, which keep the shell from expanding its braces and
    // brackets. It picks three fields of each function and renames FunctionName to Name, which
    // becomes a column heading of the table.
    template: (given) =>
      `aws lambda list-functions --query "Functions[].{Name:FunctionName,Runtime:Runtime,Description:Description}"${option('region', given.region)} --output table`,
    requiredParams: [],
    optionalParams: ['region'],
  },
];

/** The template with this id, if there is one. */
export function findCliTemplate(operation: string): CliCommandTemplate | undefined {
  // Ids are compared exactly, capitals included. If two entries had the same id, the earlier one
  // would win and the later could not be reached.
  return cliCommandTemplates.find((template) => template.operation === operation);
}

/** What the terminal's list shows of a template. */
export interface CliTemplateOption extends Pick<CliCommandTemplate, 'label' | 'description' | 'category'> {
  /** The template's id. */
  value: string;
}

/** All templates, as the terminal lists them. */
export function listCliTemplateOptions(): CliTemplateOption[] {
  // The fields are named one by one so that the template function and the parameter lists stay out
  // of the result. What is left is plain text, with operation renamed to value.
  return cliCommandTemplates.map(({ operation: value, label, description, category }) => ({
    value,
    label,
    description,
    category,
  }));
}
