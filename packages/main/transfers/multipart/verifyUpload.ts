import { setTimeout as delay } from 'node:timers/promises';
import { HeadObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import { withTransientRetry } from '../../async/transientRetry.ts';
import { isMissing, isNotImplemented, isTransientTransferError } from '../../errors/awsErrors.ts';
import { inThousands } from '../../text/inThousands.ts';
import { MultipartNotStoredError } from './errors.ts';
import type { MultipartUploadState } from './multipartOptions.ts';
import { COMPLETION_TOKEN_METADATA } from './objectMetadata.ts';
import type { MultipartTransferController } from './transferController.ts';

interface UploadToVerify {
  client: S3Client;
  state: MultipartUploadState;
  controller: MultipartTransferController;
  /** Milliseconds for which an object may still look as before. */
  patience: number;
  onOffline?: (() => void) | undefined;
}

/**
 * Looks whether a server has stored all of an upload that it has confirmed. AWS has compared checksums by then; others
 * may have lost parts without noticing. Their ETags tell nothing of the content.
 */
export async function verifyUpload(upload: UploadToVerify): Promise<void> {
  const { client, controller, patience, onOffline } = upload;
  const { signal } = controller;
  if (!client.config.isCustomEndpoint) return;
  for (let wait = patience / 32; ; wait *= 2) {
    const fault = await withTransientRetry(() => findFault(upload), { signal, onOffline });
    if (!fault) return;
    // Some servers show a new object only after a while.
    if (wait >= patience || signal.aborted) throw fault;
    await delay(wait, undefined, { signal }).catch(() => {});
  }
}

async function findFault({
  client,
  state,
  controller,
}: UploadToVerify): Promise<MultipartNotStoredError | undefined> {
  try {
    const { ContentLength, Metadata = {} } = await client.send(
      new HeadObjectCommand({ Bucket: state.bucket, Key: state.key }),
      { abortSignal: controller.signal },
    );
    // Servers that keep objects as plain files may have no place for metadata.
    const token = Metadata[COMPLETION_TOKEN_METADATA] ?? state.completionToken;
    if (token !== state.completionToken) {
      return new MultipartNotStoredError('has another object of this name', { isTaken: true });
    }
    // Proxies that compress answers do not pass the length on.
    if (ContentLength === undefined || ContentLength === state.size) return undefined;
    const [stored, size] = [ContentLength, state.size].map(inThousands);
    return new MultipartNotStoredError(`has ${stored} of ${size} bytes`, { isTaken: true });
  } catch (error) {
    if (isMissing(error)) return new MultipartNotStoredError('does not have the object', { isTaken: false });
    // The upload is confirmed all the same when it is stopped, and who may write may not always look.
    if (controller.requestedStop || isNotImplemented(error) || !isTransientTransferError(error))
      return undefined;
    throw error;
  }
}
