/** A folder could not be read as a whole: what was not seen must not count as deleted. */
export class LocalWalkError extends Error {
  override readonly name = 'LocalWalkError';
  readonly code: string | undefined;

  constructor(path: string, cause: unknown) {
    const { code, message } = cause as NodeJS.ErrnoException;
    super(
      `Cannot read "${path}" (${code || message || 'unknown error'}). Sync aborted so unreadable files are not treated as deleted.`,
      { cause },
    );
    this.code = code;
  }
}
