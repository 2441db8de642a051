import type { S3Client } from '@aws-sdk/client-s3';
import { withTransientRetry } from '../../async/transientRetry.ts';
import { isMissing } from '../../errors/awsErrors.ts';
import { isWrittenAlready } from '../uploads/session/isWrittenAlready.ts';
import type { UrlSpoolRecord } from './spoolRecord.ts';

interface StagedUpload {
  client: S3Client;
  record: Pick<UrlSpoolRecord, 'status' | 'bucketName' | 's3Key'>;
  spoolPath: string;
  /** Aborted when nobody needs the answer any more. */
  signal: AbortSignal;
}

/**
 * Looks whether a spool has arrived at S3 already, as when the program ended before it could note that down. Without a
 * network it waits for one.
 */
export async function reconcileStagedUrlCommit({
  client,
  record,
  spoolPath,
  signal,
}: StagedUpload): Promise<'committed' | 'different' | 'unknown'> {
  if (record.status !== 'staged') return 'different';
  const { bucketName, s3Key } = record;
  const look = () => isWrittenAlready(client, { bucketName, s3Key, filePath: spoolPath });
  try {
    const isThere = await withTransientRetry(look, { signal, onOffline() {} });
    return isThere ? 'committed' : 'different';
  } catch (error) {
    return isMissing(error) ? 'different' : 'unknown';
  }
}
