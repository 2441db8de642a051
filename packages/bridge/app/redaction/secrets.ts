import { endOf, replaceSpans, type Span, startOfNext, startOfRun } from './spans.ts';

const REDACTED = '[redacted]';
/** Up to the last at sign before the host, as a password may hold one. A file URL has no user. */
const USER_INFO = /(?<=(?<!file):\/\/)[^\s/?#"'`<>]+(?=@)/g;
const COMMAND = /(?<=Command failed:)[^\r\n]*/g;
/** An error of a process shows its command line again in the fields `spawnargs` and `cmd`. */
const COMMAND_ARGUMENTS = /(?<=\bspawnargs["'\\]*: ?)\[[^\]]*\]?/g;
const BEARER = /\b(Bearer\s+)(?!Bearer\b)[^\s"'`,;<>()]+/gi;
const ACCESS_KEY_ID = /(?:AKIA|ASIA|AIDA|AROA|ABIA|ASCA)[A-Z\d]{12,}/g;
const LONG_TOKEN = /(?<![A-Za-z\d+/=])[A-Za-z\d+/=]{100,}/g;
const LONG_URL_TOKEN = /(?<![\w-])[\w-]{100,}/g;
const SECRET_KEY = /(?<![A-Za-z\d+/])[A-Za-z\d+/]{40}(?![A-Za-z\d+/])/g;

/**
 * Masks secrets in any text: passwords and tokens by the name before them or the form they have, access key ids
 * down to their ends, and the home folder's path. Applied to its own output it changes nothing.
 */
export function redactSecrets(text: string, homeDir = ''): string {
  // What shortens a text comes first: the last steps go by the length of a run of characters.
  const named = redactNamedSecrets(
    shortenHome(text, homeDir)
      .replace(USER_INFO, REDACTED)
      .replace(COMMAND, ' [command hidden]')
      .replace(COMMAND_ARGUMENTS, '[command hidden]')
      .replace(BEARER, '$1[redacted]'),
  );
  return redactWebTokens(named)
    .replace(ACCESS_KEY_ID, (id) => `${id.slice(0, 4)}…${id.slice(-4)}`)
    .replace(LONG_TOKEN, '[redacted-token]')
    .replace(LONG_URL_TOKEN, (run) => (looksRandom(run) ? '[redacted-token]' : run))
    .replace(SECRET_KEY, (run) => (looksRandom(run) ? '[redacted-secret]' : run));
}

function looksRandom(run: string): boolean {
  return /[A-Z]/.test(run) && /[a-z]/.test(run) && /\d/.test(run);
}

/** Writes "~" for the home folder, but leaves a longer name that only begins like it to the path rules. */
function shortenHome(text: string, homeDir: string): string {
  const home = homeDir.slice(0, startOfRun(/[\\/]/, homeDir, homeDir.length));
  if (home.length < 2) return text;
  return text.replaceAll(home, (found, at: number) => {
    const next = at + home.length;
    return /^\.?[\p{L}\p{N}_%-]/u.test(text.slice(next, next + 3)) ? found : '~';
  });
}

/** The names of secrets in configuration, JSON, headers, environments and signed URLs, however they are spelled. */
const NAME = new RegExp(
  [
    'secret[ _-]?(?:access[ _-]?)?key',
    '(?:session|security|access|refresh|authorization|drive)[ _-]?token',
    'client[ _-]?secret',
    'password',
    '_pass',
    'x-amz-(?:credential|signature)',
    'authorization',
    '\\bcmd',
  ].join('|'),
  'gi',
);
const SEPARATOR = /(?:\\*["'`])?\s*(?:[:=]+>?|%3[AD])/iy;
const OPENING_QUOTE = /\s*\\*["'`]/y;
const QUOTE_OR_END = /["'`\r\n]/g;
const BLANKS = /[ \t]*/y;
const SCHEME = /[a-z][a-z\d-]*[ \t]+(?=[^\s"'`])/iy;
const NEXT_CREDENTIAL = /[ \t]+[\w-]+=/y;
/** Ends a value without quotes; an ampersand only before the next parameter, as a password may hold one. */
const VALUE_END = /[\s"'`]|&[\w.%-]+=|%26/g;

function redactNamedSecrets(text: string): string {
  return replaceSpans(text, NAME, ({ 0: name, index }) => {
    const separator = index + name.length;
    const from = endOf(SEPARATOR, text, separator);
    if (from === separator) return undefined;
    const quoted = endOf(OPENING_QUOTE, text, from);
    const start = quoted > from ? quoted : endOf(BLANKS, text, from);
    if (text.startsWith(REDACTED, start)) return undefined;
    if (quoted > from) return redacted(start, endOfQuoted(text, start));
    const end = /^authorization$/i.test(name)
      ? endOfCredentials(text, start)
      : startOfNext(VALUE_END, text, start);
    return redacted(start, startOfRun(/[,;)}]/, text, end, start));
  });
}

function redacted(start: number, end: number): Span | undefined {
  return end > start ? { start, end, text: REDACTED } : undefined;
}

/** Authorization without quotes: a scheme, its token, and further "name=value" parts after commas. */
function endOfCredentials(text: string, start: number): number {
  let end = startOfNext(VALUE_END, text, endOf(SCHEME, text, start));
  while (text.charAt(end - 1) === ',') {
    const next = endOf(NEXT_CREDENTIAL, text, end);
    if (next === end) break;
    end = startOfNext(VALUE_END, text, next);
  }
  return end;
}

/**
 * Where a quoted value ends: at the same quote with the same number of backslashes before it, so that JSON
 * inside JSON is understood, else at the end of the line.
 */
function endOfQuoted(text: string, start: number): number {
  const quote = text.charAt(start - 1);
  const depth = start - 1 - startOfRun(/\\/, text, start - 1);
  for (let at = startOfNext(QUOTE_OR_END, text, start); ; at = startOfNext(QUOTE_OR_END, text, at + 1)) {
    const found = text.charAt(at);
    if (!/["'`]/.test(found)) return at;
    const backslashes = at - startOfRun(/\\/, text, at, start);
    if (found === quote && backslashes % (2 * (depth + 1)) === depth) return at - depth;
  }
}

/** JSON Web Tokens: three parts, of which the first is the start of a JSON object in base64url. */
function redactWebTokens(text: string): string {
  return replaceSpans(
    text,
    /(?<![\w-])[\w-]{11,}(?=(\.[\w-]{8,}\.[\w-]{8,}))/g,
    ({ 0: header, 1: rest = '', index }) => {
      const at = header.search(/\beyJ[\w-]{8}/);
      if (at < 0) return undefined;
      return { start: index + at, end: index + header.length + rest.length, text: '[redacted-jwt]' };
    },
  );
}
