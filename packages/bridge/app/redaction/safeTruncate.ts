/** Stands for a last token that was dropped whole. */
export const TRUNCATED_TOKEN_MARK = '[truncated]';
/** How far below the limit the cut may move to reach a place between two tokens. */
export const CUT_WINDOW = 256;

const DELIMITER = /[\s"',;:=&?/()[\]{}<>|]/;
const BASE64 = /[A-Za-z\d+/=]/;

/** The highest place at or a little below `max` where the text can be cut without splitting a token, else -1. */
export function safeCutIndex(text: string, max: number): number {
  if (max >= text.length) return text.length;
  if (max <= 0) return 0;
  const authority = lastAuthority(text, max);
  for (let cut = max; cut >= Math.max(1, max - CUT_WINDOW); cut--) {
    const insideAuthority = cut > authority.start && cut < authority.end;
    if (!insideAuthority && isBetweenTokens(text.charAt(cut - 1), text.charAt(cut))) return cut;
  }
  return -1;
}

/**
 * Shortens a text to `max` characters, `mark` included, and never leaves half a key or token behind:
 * half a secret is still one, but no longer looks like one to the redaction that follows.
 */
export function safeTruncate(text: string, max: number, mark = ''): string {
  if (text.length <= max) return text;
  const room = Math.max(0, max - mark.length);
  const cut = safeCutIndex(text, room);
  if (cut >= 0) return text.slice(0, cut) + mark;
  let start = Math.max(0, room - TRUNCATED_TOKEN_MARK.length);
  while (start > 0 && !/\s/.test(text.charAt(start - 1))) start--;
  return text.slice(0, start) + TRUNCATED_TOKEN_MARK + mark;
}

function isBetweenTokens(before: string, after: string): boolean {
  return (DELIMITER.test(before) || DELIMITER.test(after)) && !(BASE64.test(before) && BASE64.test(after));
}

/** Where user, password, host and port of the last URL before `max` stand. */
function lastAuthority(text: string, max: number): { start: number; end: number } {
  const scheme = text.lastIndexOf('://', max - 1);
  if (scheme < 0) return { start: 0, end: 0 };
  const start = scheme + 3;
  let end = start;
  while (end <= max && end < text.length && !/[\s/]/.test(text.charAt(end))) end++;
  return { start, end };
}
