import { RequestFailure } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { ReviewDeclined } from '../../requests/index.ts';

type FailureName =
  | 'DialogError'
  | 'ValidationError'
  | 'UploadCanceledError'
  | 'UploadInitiationError'
  | 'IPCCommunicationError';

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

/** What has become of the request that starts uploads; the message is for one that nobody has answered. */
export function startErrorOf(error: unknown, message: string): UploadStartError {
  if (error instanceof ReviewDeclined)
    return new UploadStartError('UploadCanceledError', `${error.message}.`);
  if (error instanceof RequestFailure) return new UploadStartError('UploadInitiationError', error.message);
  return new UploadStartError('IPCCommunicationError', message, error);
}
