import { resolve } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { S3Client } from '@aws-sdk/client-s3';
import { abortMultipartUpload, type MultipartUploadState } from '../../multipart/index.ts';
import type { UploadStateEntry } from '../../resume-journal/uploadStateEntry.ts';
import type { JournalRequests } from '../journalRequests.ts';
import type { UploadTask } from '../messages.ts';

type RowStatus = Pick<UploadStateEntry, 'status' | 'canceled' | 'cleanupError'>;

/** The multipart upload of a run, and the row of the journal that stands for it. */
export class UploadRow {
  /** Where the bucket is, as far as it is known. */
  region: string;
  readonly #task: UploadTask;
  readonly #journal: Pick<JournalRequests, 'write'>;
  /** The row in the journal; none when there is none. */
  #entry: UploadStateEntry | undefined;
  #state: MultipartUploadState | undefined;

  constructor(task: UploadTask, journal: Pick<JournalRequests, 'write'>) {
    this.region = task.region;
    this.#task = task;
    this.#journal = journal;
    this.#entry = task.resumeState;
    this.#state = task.resumeState && stateOf(task.resumeState, task);
  }

  /** What can be gone on with. */
  get state(): MultipartUploadState | undefined {
    return this.#state;
  }

  /** Whether a multipart upload may be open at S3, which need not be of any use. */
  get isOpen(): boolean {
    return Boolean(this.#state ?? this.#entry);
  }

  /** Whether S3 may have opened one without saying so. */
  get isUnanswered(): boolean {
    return !this.#state && this.#entry?.uploadId === '';
  }

  /** S3 has opened a new multipart upload. */
  open(state: MultipartUploadState): void {
    this.#state = state;
  }

  /** S3 may have opened a new multipart upload, whose name is known only from its answer. */
  async begin(): Promise<void> {
    await this.#keep(beginningOf(this.#task, this.region), { status: 'uploading' });
  }

  async write(status: RowStatus): Promise<void> {
    const current = this.#entry;
    const entry = this.#state ? entryOf(this.#state, this.#task, this.region) : current;
    if (!entry) return;
    if (entry.uploadId === current?.uploadId && status.status === current.status) return;
    await this.#keep(entry, status);
  }

  /** Throws away the parts at S3. */
  async abort(client: S3Client): Promise<void> {
    if (!this.isOpen) return;
    const { bucketName: bucket, s3Key: key } = this.#entry ?? this.#task;
    const uploadId = this.#state?.uploadId ?? this.#entry?.uploadId ?? '';
    await abortMultipartUpload({ client, bucket, key, uploadId });
  }

  /** Throws away what nothing can go on with. */
  async abandon(getClient: () => S3Client): Promise<void> {
    if (!this.isOpen) return;
    await this.abort(getClient());
    await this.remove();
  }

  /** Forgets the multipart upload, here and in the journal. */
  async remove(): Promise<void> {
    this.#state = undefined;
    if (!this.#entry) return;
    await this.#journal.write(this.#task.uploadKey, null);
    this.#entry = undefined;
  }

  async #keep(entry: UploadStateEntry, status: RowStatus): Promise<void> {
    const { canceled: _, cleanupError: __, ...lasting } = entry;
    const written = { ...lasting, ...status, ...(this.#task.isNeverResumed && { canceled: true }) };
    await this.#journal.write(this.#task.uploadKey, written);
    this.#entry = written;
  }
}

/** Nothing for a row that cannot prove which bytes S3 already has, and for one that was canceled. */
function stateOf(row: UploadStateEntry, task: UploadTask): MultipartUploadState | undefined {
  const { uploadId, sourceSize: size, sourceMtimeMs: mtimeMs, sourceSha256: sha256, partSize } = row;
  const filePath = resolve(task.filePath);
  const isSamePlace =
    row.bucketName === task.bucketName && row.s3Key === task.s3Key && resolve(row.filePath) === filePath;
  if (!isSamePlace || row.canceled || row.status === 'cleanup-required') return undefined;
  // What an edited object keeps was fixed when its upload was opened, and others may have set something else since.
  if (task.editInPlace && !isDeepStrictEqual(row.preserve, task.preserve)) return undefined;
  if (!uploadId || !size || mtimeMs === undefined || !sha256 || !partSize) return undefined;
  return {
    uploadId,
    bucket: row.bucketName,
    key: row.s3Key,
    filePath,
    partSize,
    size,
    mtimeMs,
    sha256,
    createdAt: row.createdAt ?? new Date().toISOString(),
    completionToken: row.completionToken,
    expectedRemoteEtag: task.ifMatch,
    expectedRemoteAbsent: task.ifNoneMatch === '*' ? true : undefined,
  };
}

function beginningOf(task: UploadTask, region: string): UploadStateEntry {
  return {
    filePath: resolve(task.filePath),
    s3Key: task.s3Key,
    uploadId: '',
    bucketName: task.bucketName,
    profileName: task.profileName,
    identity: task.identity,
    endpoint: task.endpoint,
    region,
    ifMatch: task.ifMatch,
    ifNoneMatch: task.ifNoneMatch,
    ...editInPlaceStateFields(task),
  };
}

function entryOf(state: MultipartUploadState, task: UploadTask, region: string): UploadStateEntry {
  return {
    ...beginningOf(task, region),
    uploadId: state.uploadId,
    sourceSize: state.size,
    sourceMtimeMs: state.mtimeMs,
    sourceSha256: state.sha256,
    partSize: state.partSize,
    createdAt: state.createdAt,
    completionToken: state.completionToken,
  };
}

/** What the journal keeps of an upload that saves a file edited in place. */
export function editInPlaceStateFields({ editInPlace, preserve }: UploadTask): Partial<UploadStateEntry> {
  if (!editInPlace) return {};
  const { sessionId: editSessionId, identity: editIdentity } = editInPlace;
  return { origin: 'edit-in-place', editSessionId, editIdentity, preserve };
}
