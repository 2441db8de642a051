import { messageOf } from '../../messageOf.ts';

type FailureName = 'DialogError' | 'UploadCanceledError' | 'UploadInitiationError' | 'IPCCommunicationError';

/** Why nothing is uploaded, told apart by its name. An `UploadCanceledError` is the user's own wish. */
export class UploadStartError extends Error {
  override readonly name: FailureName;
  /** What the failure itself says. */
  readonly details: string | undefined;

  constructor(name: FailureName, message: string, cause?: unknown) {
    super(message, { cause });
    this.name = name;
    this.details = cause === undefined ? undefined : messageOf(cause, String(cause));
  }
}
