import { safeTruncate } from './safeTruncate.ts';

/** The longest text that is redacted; a longer one is cut first. */
export const REDACT_MAX_TOTAL_CHARS = 2 * 1024 * 1024;
/** The longest line that is redacted; a longer one is cut first. */
export const REDACT_MAX_LINE_CHARS = 4096;

const TEXT_TRUNCATED_MARK = '\n… [truncated]';
const LINE_TRUNCATED_MARK = ' … [line truncated]';
/** Markers can make a line that was cut longer again, so it is cut anew only when it is far too long. */
const RECUT_THRESHOLD = 4 * REDACT_MAX_LINE_CHARS;

/** Bounds the work of the redaction: cuts an overlong text and its overlong lines, never through a token. */
export function capForRedaction(text: string): string {
  const capped = safeTruncate(text, REDACT_MAX_TOTAL_CHARS, TEXT_TRUNCATED_MARK);
  return hasOverlongLine(capped) ? capped.split('\n').map(capLine).join('\n') : capped;
}

function hasOverlongLine(text: string): boolean {
  let start = 0;
  while (text.length - start > REDACT_MAX_LINE_CHARS) {
    const end = text.indexOf('\n', start);
    if (end < 0 || end - start > REDACT_MAX_LINE_CHARS) return true;
    start = end + 1;
  }
  return false;
}

function capLine(line: string): string {
  const wasCut = line.length <= RECUT_THRESHOLD && line.endsWith(LINE_TRUNCATED_MARK);
  return wasCut ? line : safeTruncate(line, REDACT_MAX_LINE_CHARS, LINE_TRUNCATED_MARK);
}
