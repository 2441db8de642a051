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

/** What the server has of an earlier upload cannot be of this file: nobody can go on with it. */
export class MultipartPartsError extends Error {
  override readonly name = 'MultipartPartsError';
}

/** The server takes what it is sent, but says nothing. What it has can still be gone on with. */
export class MultipartUnansweredError extends Error {
  override readonly name = 'MultipartUnansweredError';
}

/** The server has confirmed the upload, but does not have the file. Nothing is left to go on with. */
export class MultipartNotStoredError extends Error {
  override readonly name = 'MultipartNotStoredError';
  /** There is an object of that name, but not this file. */
  readonly isTaken: boolean;

  constructor(finding: string, { isTaken }: { isTaken: boolean }) {
    super(`The server confirmed the upload, but ${finding}. The file on this computer is unchanged.`);
    this.isTaken = isTaken;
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
