import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';

/** Where in S3 a profile keeps its copy. */
export function addressOf({
  bucketName,
  s3Prefix,
}: Pick<FolderSyncProfile, 'bucketName' | 's3Prefix'>): string {
  return `s3://${bucketName}/${s3Prefix}`;
}
