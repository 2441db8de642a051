/** Why a fix cannot be made. The message is for the user. */
export class LifecycleFixError extends Error {
  override readonly name = 'LifecycleFixError';
  readonly code: string;

  constructor(code: string, message: string) {
    super(message);
    this.code = code;
  }
}
