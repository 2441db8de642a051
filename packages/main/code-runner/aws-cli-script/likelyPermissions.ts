/*
 * Guesses IAM actions from a parsed command's service, operation and words. Tables hold the names
 * that cannot be derived, and other operations are turned into an action by their spelling. For
 * `cp`, `mv` and `sync` the answer depends on which ends are on S3, as `findCopyEnds` judges them.
 */
import { findCopyEnds } from './isMutatingAwsCliCommand.ts';
import type { ParsedAwsCliCommand } from './parseAwsCliScript.ts';

const s3Permissions: Record<string, string[]> = {
  presign: ['s3:GetObject'],
  mb: ['s3:CreateBucket'],
  rb: ['s3:DeleteBucket'],
  rm: ['s3:DeleteObject'],
};

/**
 * Here several operations share one action: `delete-objects` spelled out would give
 * "s3:DeleteObjects", but it is s3:DeleteObject that is needed.
 */
const s3apiPermissions: Record<string, string> = {
  'head-object': 's3:GetObject',
  'get-object': 's3:GetObject',
  'select-object-content': 's3:GetObject',
  'put-object': 's3:PutObject',
  'delete-object': 's3:DeleteObject',
  'delete-objects': 's3:DeleteObject',
  'list-objects': 's3:ListBucket',
  'list-objects-v2': 's3:ListBucket',
  'list-buckets': 's3:ListAllMyBuckets',
};

/** The IAM actions that a command will probably need, for the user to look over. Some may come twice. */
export function likelyPermissions(command: ParsedAwsCliCommand): string[] {
  const { service, operation, args } = command;
  const name = operation.toLowerCase();
  // IAM has the actions of `s3api` under the prefix "s3".
  const other = `${service === 's3api' ? 's3' : service}:${iamOperationName(name)}`;
  if (service === 's3api') return [s3apiPermissions[name] ?? other];
  if (service !== 's3') return [other];
  if (name === 'ls')
    return args.slice(2).some((word) => !word.startsWith('-')) ? ['s3:ListBucket'] : ['s3:ListAllMyBuckets'];
  // Must come before the table, where `rb` stands for s3:DeleteBucket alone.
  if (emptiesBucket(command)) return ['s3:DeleteBucket', 's3:DeleteObject'];
  if (!['cp', 'mv', 'sync'].includes(name)) return s3Permissions[name] ?? [other];
  const { fromS3, toS3 } = findCopyEnds(args);
  // `mv` from S3 also deletes its source, while a local source needs no such permission.
  return [
    ...(fromS3 ? ['s3:GetObject'] : []),
    ...(toS3 ? ['s3:PutObject'] : []),
    ...(name === 'mv' && fromS3 ? ['s3:DeleteObject'] : []),
    ...(name === 'sync' ? ['s3:ListBucket'] : []),
    ...(args.includes('--delete') ? ['s3:DeleteObject'] : []),
  ];
}

/** Whether a command removes a bucket with all that is in it. */
export function emptiesBucket({ service, operation, args }: ParsedAwsCliCommand): boolean {
  return service === 's3' && operation.toLowerCase() === 'rb' && args.includes('--force');
}

/** "get-metric-data" is GetMetricData for IAM. */
function iamOperationName(operation: string): string {
  // "put-insight-rule" becomes "PutInsightRule"; the caller has already put the name in lower
  // case.
  return operation
    .split('-')
    .map((part) => part.slice(0, 1).toUpperCase() + part.slice(1))
    .join('');
}
