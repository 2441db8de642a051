import { CreateMultipartUploadCommand, S3Client } from '@aws-sdk/client-s3';
import type { HttpHandlerOptions } from '@smithy/types';
import { holdClient, isSameOwner, uninterrupted } from '../../connections/index.ts';
import { attemptsOf, isExpiredSignIn, isFailedCondition, isOffline } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { preserveRequestParams } from '../../s3/preservation.ts';
import type { PreserveSet } from '../../s3/preserveSet.ts';
import type { WriteCondition } from '../../s3/writeOnCondition.ts';
import {
  MultipartPartsError,
  MultipartSourceChangedError,
  MultipartStoppedError,
  MultipartTransferController,
  type MultipartUploadState,
  maybeThrottle,
  uploadFileMultipart,
} from '../../transfers/index.ts';
import type { PlannedUpload } from '../plan/planPush.ts';
import { computeAdaptivePartSize } from './adaptivePartSize.ts';
import { discardUpload } from './discardUpload.ts';
import { beginningEntry, entryOf, findPending, isResumable, stateOf } from './pendingUpload.ts';
import { keyOf, type RunScope, type StepControl } from './step.ts';
import { createServerWait } from './waitForServer.ts';

export interface LargeUpload {
  upload: Pick<PlannedUpload, 'relPath' | 'absolutePath' | 'size' | 'md5'>;
  condition: WriteCondition;
  contentType: string;
  /** What is noted about the content. */
  metadata: Record<string, string>;
  /** What is kept of the object that it replaces. */
  preserve?: PreserveSet | undefined;
  /** Go on with an earlier upload or fail: for who does not know all that a new object is to have. */
  isOnlyResumed?: boolean | undefined;
}

export type UploadScope = Omit<RunScope, 'deviceId' | 'isOtherFolder' | 'folder' | 'bucket'>;

const partsAtOnce = 4;

/** Sends a large file in parts. What was sent before a crash, a pause or a failure is not sent again. Answers the ETag. */
export async function uploadInParts(
  scope: UploadScope,
  large: LargeUpload,
  control: StepControl,
): Promise<string | undefined> {
  const { relPath } = large.upload;
  const earlier = findPending(scope, relPath);
  if (earlier && !isResumable(scope, large, earlier)) {
    await discardUpload(scope, earlier, 'Multipart cannot be resumed safely');
  }
  try {
    return await uninterrupted(() => new PatientUpload(scope, large, control).run());
  } catch (error) {
    const left = findPending(scope, relPath);
    if (left && isGivenUp(error)) await discardUpload(scope, left, 'Multipart cancellation cleanup pending');
    throw error;
  }
}

/** Whether nobody will go on with an upload that has failed so. */
function isGivenUp(error: unknown): boolean {
  if (error instanceof MultipartStoppedError) return error.mode === 'cancel';
  const isUseless = error instanceof MultipartSourceChangedError || error instanceof MultipartPartsError;
  return isUseless || isFailedCondition(error);
}

/** An upload that goes on by itself after an end of the network or of the keys. */
class PatientUpload {
  readonly #scope: UploadScope;
  readonly #large: LargeUpload;
  readonly #control: StepControl;
  readonly #controller = new MultipartTransferController();
  /** How often the server was asked to begin. */
  #beginnings = 0;
  readonly #waitForServer: () => Promise<void>;

  constructor(scope: UploadScope, large: LargeUpload, control: StepControl) {
    this.#scope = scope;
    this.#large = large;
    this.#control = control;
    this.#waitForServer = createServerWait(scope, control.signal);
  }

  async run(): Promise<string | undefined> {
    const { signal } = this.#control;
    const stop = () => this.#controller.stop((signal.reason as MultipartStoppedError).mode);
    signal.addEventListener('abort', stop);
    if (signal.aborted) stop();
    try {
      for (;;) {
        try {
          return await this.#send();
        } catch (error) {
          if (!isOffline(error) && !isExpiredSignIn(error)) throw error;
          await this.#waitForServer();
        }
      }
    } catch (error) {
      this.#controller.throwIfStopped();
      throw error;
    } finally {
      signal.removeEventListener('abort', stop);
    }
  }

  async #send(): Promise<string | undefined> {
    const { services, store, profile } = this.#scope;
    const { upload, condition, contentType, metadata, preserve, isOnlyResumed } = this.#large;
    const { relPath, absolutePath: filePath, size, md5 } = upload;
    const kept = preserveRequestParams(preserve);
    const getLimit = () => services.transferJournal.effectiveBandwidthLimit(profile.bandwidthLimitBps);
    // Each part has a limit of its own: together they keep to that of the file.
    const queueSize = getLimit() ? 1 : partsAtOnce;
    const { output } = await uploadFileMultipart({
      client: this.#createClient(),
      bucket: profile.bucketName,
      key: keyOf(this.#scope, relPath),
      filePath,
      partSize: computeAdaptivePartSize(size),
      queueSize,
      controller: this.#controller,
      existingState: stateOf(findPending(this.#scope, relPath), filePath),
      restartOnSourceMismatch: !isOnlyResumed,
      createParams: { ...kept, ContentType: contentType, Metadata: { ...kept.Metadata, ...metadata } },
      condition: { ifMatch: condition.IfMatch, ifNoneMatch: condition.IfNoneMatch },
      expectedSourceMd5: md5,
      transformBody: (body) => maybeThrottle(body, getLimit() / queueSize),
      persistState: (state) => this.#persist(state),
      clearState: () => store.pendingUploads.removePendingUpload(profile.id, relPath),
      onProgress: this.#control.onProgress,
      onOffline: () => void this.#waitForServer().catch(() => {}),
    });
    return output.ETag;
  }

  async #persist(state: MultipartUploadState): Promise<void> {
    const entry = entryOf(this.#scope, this.#large, state);
    await this.#scope.store.pendingUploads.addPendingUpload(entry);
    if (this.#beginnings === 1) return;
    await discardUpload(this.#scope, { ...entry, uploadId: '' }, 'The server began it twice');
  }

  /** Its requests take up renewed keys, and speak for nobody but the run's owner. They wait for nothing. */
  #createClient(): S3Client {
    const { services, owner } = this.#scope;
    if (!isSameOwner(owner, services.identity.currentOwner())) {
      throw codedError('ConnectionChanged', 'Another account has signed in.');
    }
    const hold = holdClient(services);
    const send = (command: Parameters<S3Client['send']>[0], options: HttpHandlerOptions) =>
      command instanceof CreateMultipartUploadCommand
        ? this.#begin(() => hold().send(command, options))
        : hold().send(command, options);
    return Object.create(S3Client.prototype, {
      config: { get: () => hold().config },
      send: { value: send },
    });
  }

  /** The journal knows of the upload even if the answer never comes. */
  async #begin<Reply extends { $metadata: { attempts?: number | undefined } }>(
    send: () => Promise<Reply>,
  ): Promise<Reply> {
    await this.#scope.store.pendingUploads.addPendingUpload(beginningEntry(this.#scope, this.#large));
    try {
      const reply = await send();
      this.#beginnings += attemptsOf(reply);
      return reply;
    } catch (error) {
      this.#beginnings += attemptsOf(error);
      throw error;
    }
  }
}
