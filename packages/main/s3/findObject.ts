import {
  HeadObjectCommand,
  type HeadObjectCommandInput,
  type HeadObjectCommandOutput,
  type S3Client,
} from '@aws-sdk/client-s3';
import { describeAbsence, describeS3ReadError } from '../connections/index.ts';
import { isMissing } from '../errors/awsErrors.ts';
import { codedError } from '../errors/codedError.ts';

export type ObjectHead = HeadObjectCommandOutput;

/**
 * What S3 tells of an object without its content: of the current version unless another one is named. Its checksum must be
 * asked for.
 */
export async function headObject(
  client: S3Client,
  bucketName: string,
  key: string,
  versionId?: string,
  more: Pick<HeadObjectCommandInput, 'ChecksumMode'> = {},
): Promise<ObjectHead> {
  try {
    const version = versionId && { VersionId: versionId };
    return await client.send(new HeadObjectCommand({ Bucket: bucketName, Key: key, ...version, ...more }));
  } catch (error) {
    throw withReason(error, versionId);
  }
}

/** What S3 tells of an object or a version; nothing when there is none of that key. */
export async function findObject(
  client: S3Client,
  bucketName: string,
  key: string,
  more?: Pick<HeadObjectCommandInput, 'ChecksumMode'>,
): Promise<ObjectHead | undefined> {
  try {
    return await headObject(client, bucketName, key, undefined, more);
  } catch (error) {
    if (isMissing(error)) return undefined;
    throw error;
  }
}

/** Whether nobody has written the object between two looks at it, as far as S3 tells. */
export function isSameObject(before: ObjectHead, after: ObjectHead): boolean {
  return (
    before.ETag === after.ETag &&
    before.VersionId === after.VersionId &&
    before.LastModified?.getTime() === after.LastModified?.getTime()
  );
}

/** Fails as S3 does for a condition if somebody has written the object since it was looked at. */
export async function checkSameObject(
  client: S3Client,
  bucketName: string,
  key: string,
  before: ObjectHead,
): Promise<void> {
  if (isSameObject(before, await headObject(client, bucketName, key))) return;
  throw codedError('PreconditionFailed', 'The object has been changed since.');
}

/** Replies to HeadObject have no body to say what is wrong, only a status. The rest of the error stays as it is. */
function withReason(error: unknown, versionId: string | undefined): unknown {
  if (!(error instanceof Error) || error.message !== 'UnknownError') return error;
  const { code, error: reason } = describeS3ReadError(error, 'Unable to read the object', versionId);
  return Object.assign(error, {
    message: isMissing(error) ? describeAbsence(versionId) : reason,
    Code: code,
  });
}
