import type { IncomingMessage } from 'node:http';
import { safeTruncate } from '@corvane/bridge/app/redaction/index.ts';
import { extractAwsErrorCode, hasCode, isOffline } from '../../errors/awsErrors.ts';

/** What the source's server has answered instead of the file. */
export class SourceFailure extends Error {
  override readonly name = 'SourceFailure';
  readonly statusCode: number;
  readonly contentRange: string | undefined;
  /** Only another address helps, or other headers. */
  readonly needsLink: boolean;

  constructor(answer: IncomingMessage, text: string) {
    const { statusCode = 0, statusMessage = '', headers } = answer;
    const isExpired = saysExpired.test(text);
    const status = safeTruncate(`HTTP ${statusCode} ${statusMessage}`.trim(), 100);
    super(`${status}: ${isExpired ? expired : adviceFor(statusCode)}`);
    this.statusCode = statusCode;
    this.contentRange = headers['content-range'];
    this.needsLink = isExpired || [401, 403, 404, 410].includes(statusCode);
  }
}

const ofDisk = ['ENOSPC', 'EDQUOT', 'EFBIG', 'EACCES', 'EPERM', 'EROFS', 'EINVAL'];
/** What Node.js says of typed headers that cannot be sent. */
const ofHeaders = ['ERR_INVALID_CHAR', 'ERR_INVALID_HTTP_TOKEN'];

/** Whether only the user can help: the source has refused, or the computer's own disk. */
export function isTerminalUrlSourceError(error: unknown): boolean {
  const { statusCode } = error as { statusCode?: unknown };
  if (typeof statusCode === 'number') {
    return statusCode >= 400 && statusCode < 500 && ![408, 416, 429].includes(statusCode);
  }
  return hasCode(error, ...ofDisk, ...ofHeaders);
}

/** Says in plain words how a connection failed. */
export function explainConnectionFailure(error: unknown): unknown {
  const code = extractAwsErrorCode(error);
  const explain = (message: string) => Object.assign(new Error(message, { cause: error }), { code });
  if (isOffline(error)) {
    return explain('The source server cannot be reached. Check the URL and your network connection.');
  }
  if (hasCode(error, 'ECONNRESET', 'ETIMEDOUT')) {
    return explain('The connection to the source server was lost.');
  }
  if (hasCode(error, 'EPROTO')) {
    return explain('No secure connection to the source server could be made. Check the URL.');
  }
  if (/CERT|SELF_SIGNED|^UNABLE_TO_/.test(code)) {
    return explain(`The certificate of the source server is not trusted (${code}). Check the URL.`);
  }
  return error;
}

/** Reads as much of a refusal as is needed to tell why. */
export async function readSourceFailure(answer: IncomingMessage): Promise<SourceFailure> {
  let text = '';
  if ([400, 401, 403, 410].includes(answer.statusCode!)) {
    // The reason is worth no long wait.
    const patience = setTimeout(() => answer.destroy(), 5000);
    try {
      for await (const chunk of answer) {
        text += (chunk as Buffer).toString('latin1');
        if (text.length > 4096) break;
      }
    } catch {
      // What has come may tell it.
    }
    clearTimeout(patience);
  }
  answer.destroy();
  return new SourceFailure(answer, text);
}

/** S3, Google, Azure and others sign links for a time, and each says in its own words that it is over. */
const saysExpired =
  /\b(link|url|request|signature|token|policy)\b[^<>\n]{0,40}\bexpired|ExpiredToken|not valid in the specified time frame/i;

const expired =
  'The link has expired. Get a fresh link to the same file and retry with it: the upload goes on from where it stopped.';

function adviceFor(statusCode: number): string {
  if (statusCode === 404 || statusCode === 410) {
    return 'The source file was not found. Check the URL and start a new upload with a working link.';
  }
  if (statusCode === 401 || statusCode === 403) {
    return 'The source server denied access. Check the URL and any required request headers.';
  }
  return 'The source server could not provide the file. Check the URL or try again later.';
}
