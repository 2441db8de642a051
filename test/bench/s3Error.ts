/** An error in the words of S3. */
export class S3Error extends Error {
  readonly status: number;
  readonly code: string;
  /** Further elements of the answer. */
  readonly details: Record<string, string>;

  constructor(status: number, code: string, message: string, details: Record<string, string> = {}) {
    super(message);
    this.status = status;
    this.code = code;
    this.details = details;
  }
}

export const notImplemented = (what: string) =>
  new S3Error(501, 'NotImplemented', `This server does not know ${what}.`);
