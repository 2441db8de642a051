import {
  GetBucketLoggingCommand,
  type LoggingEnabled,
  PutBucketLoggingCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { BucketLogging, LogTarget } from '@corvane/bridge/bucket-settings/logging.ts';
import { refuseListOrPage } from '../../s3/settings/refuseReply.ts';
import { replaceSetting } from '../../s3/settings/replaceSetting.ts';

/** Where a bucket writes its access log; nothing when it writes none. */
export async function readLogging(client: S3Client, bucketName: string): Promise<LoggingEnabled | undefined> {
  const get = new GetBucketLoggingCommand({ Bucket: bucketName });
  get.middlewareStack.use(refuseListOrPage());
  return (await client.send(get)).LoggingEnabled;
}

/** A bucket's logging as the window knows it. */
export function describeLogging(logging: LoggingEnabled | undefined): BucketLogging | null {
  if (!logging) return null;
  const { TargetBucket = '', TargetPrefix = '', TargetGrants = [] } = logging;
  return {
    targetBucket: TargetBucket,
    targetPrefix: TargetPrefix,
    targetGrants: TargetGrants.map(({ Grantee = {}, Permission }) => ({
      grantee: {
        type: Grantee.Type,
        id: Grantee.ID,
        uri: Grantee.URI,
        displayName: Grantee.DisplayName,
      },
      permission: Permission,
    })),
  };
}

/** The setting with another target. As long as that stays the same, so do the rights to the logs, and how they are named. */
export function changeTarget(
  now: LoggingEnabled | undefined,
  { targetBucket, targetPrefix = '' }: LogTarget,
): LoggingEnabled {
  const kept = now?.TargetBucket === targetBucket ? now : undefined;
  return { ...kept, TargetBucket: targetBucket, TargetPrefix: targetPrefix };
}

/** Without `logging` it is switched off. */
export async function writeLogging(
  client: () => S3Client,
  bucketName: string,
  logging: LoggingEnabled | undefined,
): Promise<void> {
  const put = new PutBucketLoggingCommand({
    Bucket: bucketName,
    BucketLoggingStatus: { LoggingEnabled: logging },
  });
  await replaceSetting(client, put, {
    isMade: async () => isSameTarget(await readLogging(client(), bucketName), logging),
    otherwise: 'The server has not taken over this setting. It may not write logs.',
  });
}

/** Whether logs go to the same place, or nowhere. */
export function isSameTarget(one: LoggingEnabled | undefined, other: LoggingEnabled | undefined): boolean {
  return (
    one?.TargetBucket === other?.TargetBucket && (one?.TargetPrefix ?? '') === (other?.TargetPrefix ?? '')
  );
}
