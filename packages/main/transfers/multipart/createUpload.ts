import { randomUUID } from 'node:crypto';
import { CreateMultipartUploadCommand } from '@aws-sdk/client-s3';
import { withTransientRetry } from '../../async/transientRetry.ts';
import { repeatHeaders } from '../../s3/repeatHeaders.ts';
import { abortMultipartUpload } from './abortMultipartUpload.ts';
import { MultipartStatePersistenceError } from './errors.ts';
import type { MultipartUploadOptions, MultipartUploadState } from './multipartOptions.ts';
import { COMPLETION_TOKEN_METADATA, SOURCE_SHA_METADATA } from './objectMetadata.ts';
import type { MultipartSourceIdentity } from './sourceIdentity.ts';

export interface NewUpload {
  source: MultipartSourceIdentity;
  /** The parts will come with their checksums. */
  withChecksums: boolean;
  /** In milliseconds. */
  longestStandstill: number;
}

/**
 * Begins a multipart upload, and lets the caller keep what is needed to go on with it. If that fails nothing stays
 * behind at S3.
 */
export async function createUpload(
  options: MultipartUploadOptions,
  { source, withChecksums, longestStandstill }: NewUpload,
): Promise<MultipartUploadState> {
  const { client, bucket, key, filePath, partSize, createParams, condition, controller, onOffline } = options;
  const { signal } = controller;
  const completionToken = randomUUID();
  const command = new CreateMultipartUploadCommand({
    ...createParams,
    Bucket: bucket,
    Key: key,
    Metadata: {
      ...createParams?.Metadata,
      [COMPLETION_TOKEN_METADATA]: completionToken,
      [SOURCE_SHA_METADATA]: source.sha256,
    },
    ...(withChecksums && { ChecksumAlgorithm: 'CRC32' }),
  });
  command.middlewareStack.use(repeatHeaders());
  const send = async () => {
    const late = AbortSignal.timeout(longestStandstill);
    try {
      return await client.send(command, { abortSignal: AbortSignal.any([signal, late]) });
    } catch (error) {
      if (signal.aborted || !late.aborted) throw error;
      const message = `S3 did not begin the upload within ${longestStandstill / 1000} seconds`;
      throw Object.assign(new Error(message), { code: 'ETIMEDOUT' });
    }
  };
  const { UploadId: uploadId } = await withTransientRetry(send, { signal, onOffline });
  if (!uploadId) throw new Error('S3 did not return an UploadId');
  const state: MultipartUploadState = {
    uploadId,
    bucket,
    key,
    filePath,
    partSize,
    size: source.size,
    mtimeMs: source.mtimeMs,
    sha256: source.sha256,
    createdAt: new Date().toISOString(),
    ...(condition?.ifMatch && { expectedRemoteEtag: condition.ifMatch }),
    ...(condition?.ifNoneMatch === '*' && { expectedRemoteAbsent: true }),
    completionToken,
  };
  try {
    options.onState?.(state);
    // No part is sent before the state is stored: otherwise a crash could leave parts that nobody knows of.
    await options.persistState(state);
  } catch (error) {
    const cleanupError = await abortMultipartUpload({ client, bucket, key, uploadId }).then(
      () => undefined,
      (reason) => reason,
    );
    throw new MultipartStatePersistenceError(error, cleanupError);
  }
  return state;
}
