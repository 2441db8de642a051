import { isOffline } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import {
  MultipartSourceChangedError,
  MultipartStoppedError,
  type OverseenOptions,
  type OwnJournal,
} from '../../transfers/index.ts';
import type { PlannedUpload } from '../plan/planPush.ts';
import { keyOf, type RunScope, type StepControl } from './step.ts';

export type UploadScope = Omit<RunScope, 'deviceId' | 'folder' | 'bucket'>;

/** `refused`: there is another object now. `paused`: the sign-in or the network has ended before it was sent. */
export type Sending = { kind: 'sent'; eTag: string | undefined } | { kind: 'refused' | 'paused' };

export interface FileToSend {
  file: Pick<PlannedUpload, 'relPath' | 'absolutePath' | 'size'>;
  options: OverseenOptions;
  /** Tells the user why it waits. */
  waitForServer(): Promise<void>;
  /** For what is to go on later. */
  journal?: OwnJournal | undefined;
}

/** Sends a file in the thread that all uploads share. */
export async function sendOnce(
  scope: UploadScope,
  { file, options, waitForServer, journal }: FileToSend,
  { signal, onProgress }: StepControl,
): Promise<Sending> {
  const { profile, owner, services } = scope;
  const result = await services.transfers.uploads.uploadOverseen(
    {
      bucketName: profile.bucketName,
      s3Key: keyOf(scope, file.relPath),
      filePath: file.absolutePath,
      owner,
      knownSize: Promise.resolve(file.size),
      overseer: { onProgress, onWaiting: () => void waitForServer().catch(() => {}), journal },
    },
    { bandwidthLimitBps: profile.bandwidthLimitBps, ...options },
    signal,
  );
  if (result.success) return { kind: 'sent', eTag: result.etag };
  signal.throwIfAborted();
  if (result.manuallyCanceled) throw new MultipartStoppedError('cancel');
  if (result.preconditionFailed) return { kind: 'refused' };
  if (result.code === 'SourceChanged') throw new MultipartSourceChangedError();
  const failure = codedError(result.code ?? 'UploadFailed', result.error ?? 'Upload failed');
  if (result.paused || isOffline(failure)) return { kind: 'paused' };
  throw failure;
}
