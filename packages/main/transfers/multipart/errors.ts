export type StopMode = 'pause' | 'cancel';

/** The transfer ended because someone asked for it. */
export class MultipartStoppedError extends Error {
  override readonly name = 'MultipartStoppedError';
  readonly mode: StopMode;

  constructor(mode: StopMode) {
    super(mode === 'pause' ? 'Upload paused by user' : 'Upload canceled by user');
    this.mode = mode;
  }
}

/** The file is no longer the one that the upload began with. */
export class MultipartSourceChangedError extends Error {
  override readonly name = 'MultipartSourceChangedError';

  constructor(options?: ErrorOptions) {
    super('The local file changed during upload; the multipart upload was not completed', options);
  }
}

/** What a new multipart upload needs to go on later could not be kept, so nothing was sent. */
export class MultipartStatePersistenceError extends Error {
  override readonly name = 'MultipartStatePersistenceError';
  /** Why the new upload is still there. */
  readonly cleanupError?: unknown;

  constructor(cause: unknown, cleanupError?: unknown) {
    super(
      cleanupError
        ? 'Could not persist multipart recovery state or abort the untracked upload'
        : 'Could not persist multipart recovery state; the new multipart upload was aborted',
      { cause },
    );
    if (cleanupError) this.cleanupError = cleanupError;
  }
}
