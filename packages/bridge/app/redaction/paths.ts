import { endOf, replaceSpans, splitTrailing, startOfNext } from './spans.ts';

/** A file URL, a drive, a network share, an absolute path or one in the home folder. */
const PATH_START = String.raw`(?:file:\/\/\/?|[a-z]:[\\/]|\\{2,}[^\s\\/"'\`<>|]+[\\/]|\/(?![\s/"'\`<>|])|~[\\/])`;
/** Leaves the closing quote, as the text tells not whether it opens the next path. */
const QUOTED_PATH = new RegExp(`(["'\`])(?=${PATH_START})([^"'\`\\n]*)(?=\\1)`, 'gi');
const FRAME = new RegExp(`\\((?=${PATH_START})`, 'gi');
const PARENTHESIS = /[()\n]/g;
/** The closing tag of an XML error is no path. */
const BARE_PATH = new RegExp(`(?<![^\\s=:,;[{<(])(?!(?<=<)/[\\w:.-]+>)${PATH_START}`, 'gi');

const TOKEN_CHARS = /[^\s"'`<>|()]*/y;
const BLANKS = /[ \t]+/y;
const WORD = /\S+/y;
/** An address, or what was masked on its own before. */
const STANDS_ALONE = /:\/\/|\[(?:path|bucket|key)\]/;
const SLASH_OR_FILE_ENDING = /[\\/]|.\.[A-Za-z\d]{1,8}(?:[.,:;!?]|$)/;

const SCRIPT = String.raw`\.(?:[cm]?[jt]s|[jt]sx)`;
const CODE_FILE_RE = new RegExp(`^.+(?:${SCRIPT}|\\.node)(?::\\d+){0,2}$`, 's');
const URL_CODE_FRAME_RE = new RegExp(`^.+${SCRIPT}(?::\\d+){1,2}$`, 's');

/** Masks absolute paths; of the program's own code, the file's name and position stay readable. */
export function redactPaths(text: string): string {
  const unquoted = text.replace(QUOTED_PATH, (_, quote, value) => quote + maskPath(value));
  return redactBarePaths(redactFramePaths(unquoted));
}

/** The last part of a path or URL when it names a script and a place in it, as in a stack trace. */
export function codeFrameIn(path: string): string | undefined {
  const name = path.slice(lastSeparator(path) + 1);
  return URL_CODE_FRAME_RE.test(name) ? name : undefined;
}

/** Where a path or key that goes on behind blanks ends: such words hold a slash or are a file's name. */
export function endOfContinuation(text: string, from: number): number {
  let end = from;
  for (;;) {
    const start = endOf(BLANKS, text, end);
    if (start === end) return end;
    const word = text.slice(start, endOf(WORD, text, start));
    if (word.startsWith('arn:') || STANDS_ALONE.test(word)) return end;
    const next = endOfToken(text, start);
    if (!SLASH_OR_FILE_ENDING.test(text.slice(start, next))) return end;
    end = next;
  }
}

/** Where the part of a key or path without blanks ends. */
export function endOfToken(text: string, from: number): number {
  return endOf(TOKEN_CHARS, text, from);
}

function redactFramePaths(text: string): string {
  return replaceSpans(text, FRAME, ({ index }) => {
    const start = index + 1;
    const end = closingParenthesis(text, start);
    const value = text.slice(start, end);
    return /:\d+:\d+$/.test(value) ? { start, end, text: maskPath(value) } : undefined;
  });
}

/** The end of the parenthesis open at `from`, which may hold others but none within those; else `from`. */
function closingParenthesis(text: string, from: number): number {
  let inner = false;
  for (let at = startOfNext(PARENTHESIS, text, from); ; at = startOfNext(PARENTHESIS, text, at + 1)) {
    const found = text.charAt(at);
    if (found === ')' && !inner) return at;
    if (found === '(' ? inner : found !== ')') return from;
    inner = found === '(';
  }
}

function redactBarePaths(text: string): string {
  return replaceSpans(text, BARE_PATH, ({ 0: opening, index }) => {
    const end = endOfContinuation(text, endOfToken(text, index + opening.length));
    const [path, punctuation] = splitTrailing(text.slice(index, end));
    return { start: index, end, text: maskPath(path) + punctuation };
  });
}

function maskPath(path: string): string {
  const prefix = /^file:/i.test(path) ? 'file://' : '';
  const separator = lastSeparator(path);
  const codeFile = CODE_FILE_RE.test(path.slice(separator + 1)) ? path.slice(separator) : '';
  return `${prefix}[path]${codeFile}`;
}

function lastSeparator(path: string): number {
  return Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\'));
}
