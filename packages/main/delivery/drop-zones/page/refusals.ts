/** Why a file did not arrive, in words for somebody who knows nothing of the storage. */
export interface Refusal {
  text: string;
  /** It may go well when it is tried again. */
  passes: boolean;
}

const askForNew = 'Ask whoever sent you this page for a new one.';

const passing = { text: 'The storage is busy.', passes: true };
const ended = { text: `This page has expired. ${askForNew}`, passes: false };
const invalid = {
  text: `The storage no longer accepts files from this page: its permission has been withdrawn, or the page was changed. ${askForNew}`,
  passes: false,
};

/** By the codes of S3. Many servers send no sentence with them. */
const byCode: Record<string, Refusal> = {
  EntityTooLarge: { text: 'This file is too large for this page.', passes: false },
  MaxMessageLengthExceeded: { text: 'This file is too large for this page.', passes: false },
  EntityTooSmall: { text: 'This file is empty, and the storage does not accept that.', passes: false },
  KeyTooLongError: {
    text: 'The name of this file is too long. Rename it, then choose it again.',
    passes: false,
  },
  ExpiredToken: ended,
  RequestExpired: ended,
  InvalidToken: invalid,
  InvalidAccessKeyId: invalid,
  SignatureDoesNotMatch: invalid,
  InvalidPolicyDocument: invalid,
  NoSuchBucket: { text: `The place for these files is gone. ${askForNew}`, passes: false },
  QuotaExceeded: { text: 'The storage is full. Tell whoever sent you this page.', passes: false },
  NotImplemented: {
    text: 'This storage cannot take files from a web page. Tell whoever sent you this page.',
    passes: false,
  },
  RequestTimeout: passing,
  SlowDown: passing,
  ServiceUnavailable: passing,
  InternalError: passing,
};

/** Says why a server refused a file. */
export function explainRefusal(status: number, reply: string): Refusal {
  const textOf = (name: string) => new RegExp(`<${name}>([^<]*)</${name}>`).exec(reply)?.[1] ?? '';
  const [code, message] = [textOf('Code'), textOf('Message')];
  const known = Object.hasOwn(byCode, code) && byCode[code];
  if (known) return known;
  if (status >= 500 || status === 429) return passing;
  if (/expired/i.test(message)) return ended;
  if (/policy/i.test(message) && /content-type/i.test(message))
    return { text: 'Files of this type are not accepted here.', passes: false };
  if (/policy/i.test(message) && /\$?key\b/i.test(message))
    return {
      text: `The storage accepts no file under this name: the page was changed. ${askForNew}`,
      passes: false,
    };
  if (status === 403) return invalid;
  const reason = code ? ` It answered with “${code}”.` : '';
  return {
    text: `The storage did not accept this file.${reason} Tell whoever sent you this page.`,
    passes: false,
  };
}

/** For a connection that broke off, or never came to be. */
export const unreachable: Refusal = { text: 'The connection was lost.', passes: true };

/** For a storage that cannot be reached however often it is tried. */
export const stillUnreachable =
  'The storage could not be reached. Check your connection, then try again. If other websites work, tell whoever sent you this page that its storage may not accept files from web pages yet.';
