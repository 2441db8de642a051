import { randomUUID } from 'node:crypto';
import { resolve } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { S3Client } from '@aws-sdk/client-s3';
import { withinTime } from '../../../async/withinTime.ts';
import {
  extractAwsErrorCode,
  isExpiredSignIn,
  isOffline,
  isPreconditionFailedError,
} from '../../../errors/awsErrors.ts';
import { messageOf } from '../../../errors/messageOf.ts';
import {
  MultipartNotStoredError,
  MultipartPartsError,
  MultipartSourceChangedError,
  MultipartStatePersistenceError,
  MultipartTransferController,
} from '../../multipart/index.ts';
import type { JournalRequests } from '../journalRequests.ts';
import { type CompleteMessage, type FromUploadWorker, largestWhole, type UploadTask } from '../messages.ts';
import { decideRedirect } from '../regionRedirect.ts';
import type { CurrentSession } from '../session/currentSession.ts';
import { OwnClients, SignInGoneError } from '../session/ownClients.ts';
import type { UploadSignIn } from '../session/uploadSession.ts';
import { AttemptRecord } from './attemptRecord.ts';
import {
  describeFailure,
  isIdentityChangeError,
  isLastingRefusal,
  isNoSuchUploadError,
  mayBeRefusedForAcl,
} from './failures.ts';
import { ProgressReport } from './progressReport.ts';
import { sendInParts } from './sendInParts.ts';
import { type Sent, sendWhole } from './sendWhole.ts';
import { SourceFile } from './sourceFile.ts';
import { UploadRow } from './uploadRow.ts';

/** How an upload ended. */
export type Ending = Omit<CompleteMessage, 'type' | 'uploadKey' | 's3Key' | 'filePath' | 'sessionId'>;

export interface Pause {
  /** Why, when the user did not ask for it. */
  reason?: string | undefined;
  /** The upload goes on by itself after the next start or sign-in. */
  resumes?: boolean | undefined;
}

interface UploadRunOptions {
  task: UploadTask;
  signIn: CurrentSession;
  journal: Pick<JournalRequests, 'write'>;
  post(message: FromUploadWorker): void;
  /** Where buckets turned out to be, for the next uploads to them. */
  regions: Map<string, string>;
}

const attempts = 5;
const hour = 3_600_000;
/** Milliseconds between two looks for the network. */
const offlineWait = 5000;
/** How long a cancel may take at S3: so short that the user still hears how it ended. */
const longestAbort = 10_000;

const expiredSignIn = 'The sign-in has expired. The upload goes on after the next one.';
const changedSource = 'Warning: file was modified during upload (size or mtime changed)';
const otherSource: Ending = {
  success: false,
  code: 'SourceChanged',
  error: 'The file has changed meanwhile, and was not uploaded.',
};
const foreignEdit =
  'The signed-in identity changed, so this edit-in-place save was not uploaded or retried. Sign back in with the original profile and resume the session.';

/** Writes one file to one object, with several attempts. It ends once, whatever happens. */
export class UploadRun {
  readonly task: UploadTask;
  readonly #options: UploadRunOptions;
  readonly #row: UploadRow;
  readonly #clients: OwnClients;
  readonly #client = (): S3Client => this.#clients.get(this.#row.region);
  readonly #progress: ProgressReport;
  readonly #controller = new MultipartTransferController();
  readonly #completionToken = randomUUID();
  #pause: Pause = {};
  #hasRedirected = false;
  #hasWebsiteAcl: boolean;
  #bandwidthLimit: number | undefined;
  #failedAttempts = 0;
  /** Milliseconds. */
  #waitedForNetwork = 0;

  constructor(options: UploadRunOptions) {
    const { task, post } = options;
    const { uploadKey, s3Key, filePath } = task;
    this.task = task;
    this.#options = options;
    this.#row = new UploadRow(task, options.journal);
    this.#row.region = options.regions.get(bucketOf(task)) ?? task.region;
    this.#clients = new OwnClients(task, options.signIn);
    this.#progress = new ProgressReport((progress) =>
      post({ type: 'progress', uploadKey, s3Key, filePath, ...progress }),
    );
    this.#hasWebsiteAcl = task.hasWebsiteHosting;
    this.#bandwidthLimit = task.bandwidthLimitBps;
  }

  get session(): UploadSignIn | undefined {
    return this.#clients.session;
  }

  /** In bytes per second. Parts that are under way keep theirs. */
  limit(bandwidthLimit: number): void {
    this.#bandwidthLimit = bandwidthLimit;
  }

  cancel(): void {
    this.#controller.stop('cancel');
  }

  /** Pauses the upload, unless it was told to stop before. */
  pause(pause: Pause = {}): void {
    if (this.#controller.requestedStop) return;
    this.#pause = pause;
    this.#controller.stop('pause');
  }

  async run(): Promise<Ending> {
    for (;;) {
      const stopped = await this.#endIfStopped();
      if (stopped) return stopped;
      const record = new AttemptRecord(this.task);
      const ending = await this.#attempt(record).catch((error) => this.#afterFailure(error, record));
      if (!ending) continue;
      const hasFailed = !ending.success && !this.#controller.requestedStop;
      const isUseless = this.task.isNeverResumed || (this.#row.isUnanswered && !ending.paused);
      if (hasFailed && isUseless) await this.#row.abandon(this.#client).catch(logIgnored);
      return ending;
    }
  }

  async #attempt(record: AttemptRecord): Promise<Ending> {
    const filePath = resolve(this.task.filePath);
    let source: SourceFile;
    try {
      source = await SourceFile.open(filePath);
    } catch (error) {
      return { ...failure(error), error: `File not found or inaccessible: ${messageOf(error)}` };
    }
    using file = source;
    const { decidedOn } = this.task;
    if (decidedOn && file.differsFrom(decidedOn)) return otherSource;
    try {
      const sent = await this.#send(file, filePath, record);
      const changed = file.hasChanged() && changedSource;
      const warnings = [sent.warning, changed].filter(Boolean);
      return {
        success: true,
        location: sent.Location,
        checksumCRC32: sent.ChecksumCRC32,
        etag: sent.ETag,
        versionId: sent.VersionId,
        ...(warnings.length && { error: warnings.join('; ') }),
      };
    } finally {
      this.#progress.stop();
    }
  }

  async #send(source: SourceFile, filePath: string, record: AttemptRecord): Promise<Sent> {
    const client = this.#client();
    const { size } = source.stats;
    const task = await withTrueEncoding(this.task, source);
    const common = { client, task, hasWebsiteAcl: this.#hasWebsiteAcl };
    if (size <= largestWhole) {
      // The file was larger when its upload began.
      await this.#row.abandon(() => client);
      this.#progress.sendWhole(size);
      const { signal } = this.#controller;
      return await sendWhole({ ...common, source, completionToken: this.#completionToken, signal });
    }
    this.#progress.prepare(size);
    return await sendInParts({
      ...common,
      filePath,
      row: this.#row,
      getLimit: () => this.#bandwidthLimit,
      controller: this.#controller,
      onProgress: (loaded, total) => {
        record.progress(loaded);
        if (!this.#controller.requestedStop) this.#progress.real(loaded, total);
      },
      onOffline: () => {
        record.hasWaited = true;
        this.#progress.waitForNetwork();
      },
    });
  }

  /** Answers nothing when there is to be another attempt. */
  async #afterFailure(error: unknown, record: AttemptRecord): Promise<Ending | undefined> {
    const stopped = await this.#endIfStopped();
    if (stopped) return stopped;
    if (error instanceof SignInGoneError) {
      return await this.#endPaused({ reason: error.message, resumes: true });
    }
    if (record.hasBroughtParts) {
      this.#failedAttempts = 0;
      this.#waitedForNetwork = 0;
    }
    const attempt = ++this.#failedAttempts;
    console.warn(
      `[uploadWorker] Attempt ${attempt}/${attempts} failed: ${this.task.s3Key}`,
      describeFailure(error),
    );

    if (isIdentityChangeError(error))
      return await this.#endPaused({ reason: messageOf(error), resumes: true });
    if (isNoSuchUploadError(error)) await this.#row.remove().catch(logIgnored);
    // The next upload begins anew.
    if (error instanceof MultipartPartsError) await this.#row.abandon(this.#client).catch(logIgnored);
    const { ifMatch, ifNoneMatch, decidedOn } = this.task;
    // With a cause, only the way to the file has changed something.
    if (decidedOn && error instanceof MultipartSourceChangedError && !error.cause) return otherSource;
    if ((ifMatch || ifNoneMatch) && isPreconditionFailedError(error)) return await this.#refused();
    if (error instanceof MultipartStatePersistenceError && !error.cleanupError) {
      await this.#row.remove().catch(logIgnored);
      return failure(error);
    }
    const decision = decideRedirect({
      error,
      currentRegion: this.#row.region,
      hasRedirected: this.#hasRedirected,
    });
    if (decision.kind === 'redirect') {
      this.#failedAttempts--;
      return await this.#moveTo(decision.newRegion);
    }
    // The ACL goes with the request that opens an upload in parts.
    if (this.#hasWebsiteAcl && !this.#row.isOpen && mayBeRefusedForAcl(error)) {
      this.#hasWebsiteAcl = false;
      return attempt < attempts ? undefined : failure(error);
    }
    if (isOffline(error) && record.hasWaited) return failure(error);
    return await this.#backOff(error);
  }

  /** Waits for the next attempt; ends the run when there is none. */
  async #backOff(error: unknown): Promise<Ending | undefined> {
    let wait = Math.min(2 ** this.#failedAttempts, 32) * 1000 * (1 + Math.random() * 0.3);
    if (isOffline(error) && this.#waitedForNetwork < hour) {
      this.#failedAttempts--;
      wait = offlineWait;
      this.#waitedForNetwork += wait;
      this.#progress.waitForNetwork();
    } else if (isExpiredSignIn(error)) {
      // Renewed keys of the same sign-in may be about to come; but not for one that is over.
      const { isOver, session } = this.#clients;
      session?.clearClients();
      this.#progress.waitForKeys();
      if (isOver || this.#failedAttempts >= attempts) {
        if (session) session.hasExpired = true;
        return await this.#endPaused({ reason: expiredSignIn, resumes: true });
      }
    } else if (this.#failedAttempts >= attempts || isLastingRefusal(error)) {
      return failure(error);
    }
    await delay(wait, undefined, { signal: this.#controller.signal }).catch(() => {});
    return undefined;
  }

  /** The object is not what the upload expected: whoever started it decides what happens now. */
  async #refused(): Promise<Ending> {
    await this.#row.abandon(this.#client).catch(logIgnored);
    return {
      success: false,
      preconditionFailed: true,
      error:
        this.task.ifMatch || this.task.editInPlace
          ? 'The object changed on S3 since it was opened (precondition failed); nothing was overwritten.'
          : 'An object with this name has appeared on S3 meanwhile; nothing was overwritten.',
    };
  }

  async #moveTo(newRegion: string): Promise<undefined> {
    const { uploadKey, bucketName } = this.task;
    const oldRegion = this.#row.region;
    this.#hasRedirected = true;
    console.info(`[uploadWorker] ${uploadKey}: from ${oldRegion} to the bucket's own Region ${newRegion}`);
    await this.#row.abandon(this.#client);
    this.#row.region = newRegion;
    this.#options.regions.set(bucketOf(this.task), newRegion);
    this.#options.post({ type: 'regionRedirect', uploadKey, bucketName, oldRegion, newRegion });
    this.#progress.switchRegion(newRegion);
  }

  async #endIfStopped(): Promise<Ending | undefined> {
    const { requestedStop } = this.#controller;
    if (requestedStop === 'cancel') return await this.#endCanceled();
    if (requestedStop === 'pause') return await this.#endPaused(this.#pause);
    if (this.#options.signIn.editIdentityMismatch(this.task)) return await this.#endCanceled(true);
    return undefined;
  }

  /** Keeps the parts at S3 and the row, so that the upload can go on. */
  async #endPaused({ reason, resumes }: Pause): Promise<Ending> {
    await this.#row.write({ status: resumes ? 'uploading' : 'paused' });
    // The user has thought better of it meanwhile.
    if (this.#controller.requestedStop === 'cancel') return await this.#endCanceled();
    return {
      success: false,
      paused: true,
      error: reason ? `Upload paused: ${reason}` : 'Upload paused by user',
    };
  }

  /** Throws away the parts at S3. When that fails the row stays, as nothing else tells of them. */
  async #endCanceled(identityChanged = false): Promise<Ending> {
    let cleanupError: string | undefined;
    try {
      if (this.#row.isOpen) {
        // The new sign-in's keys are not for this upload.
        const client = identityChanged ? this.#clients.getLast(this.#row.region) : this.#client();
        await withinTime(this.#row.abort(client), longestAbort, 'The server did not answer in time.');
      }
    } catch (error) {
      console.warn(`[uploadWorker] Could not abort ${this.task.s3Key}`, describeFailure(error));
      cleanupError = messageOf(error) || 'Failed to abort multipart upload';
    }
    await (cleanupError
      ? this.#row.write({ status: 'cleanup-required', canceled: true, cleanupError })
      : this.#row.remove()
    ).catch(logIgnored);
    if (identityChanged) return { success: false, identityChanged, error: foreignEdit };
    const error = cleanupError
      ? `Upload canceled, but remote multipart cleanup will retry: ${cleanupError}`
      : 'Upload canceled by user';
    return { success: false, manuallyCanceled: true, error };
  }
}

/** Nobody could read a plain file that is marked as compressed, as the object was that it replaces. */
async function withTrueEncoding(task: UploadTask, source: SourceFile): Promise<UploadTask> {
  const { preserve } = task;
  if (!/gzip/i.test(preserve?.contentEncoding ?? '') || (await source.isGzipped())) return task;
  return { ...task, preserve: { ...preserve, contentEncoding: undefined } };
}

const bucketOf = ({ endpoint, bucketName }: UploadTask) => `${endpoint}::${bucketName}`;

const failure = (error: unknown): Ending => ({
  success: false,
  error: messageOf(error) || 'Unknown S3 upload error',
  code: extractAwsErrorCode(error),
  // Whoever tries again knows what is there, and wants to replace it.
  ...(error instanceof MultipartNotStoredError && error.isTaken && { preconditionFailed: true }),
});

/** The upload's own outcome matters more. */
function logIgnored(error: unknown): void {
  console.warn('[uploadWorker] Could not clean up:', messageOf(error));
}
