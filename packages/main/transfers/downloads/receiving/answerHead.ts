import type { ByteRange } from './messages.ts';

/** The first lines of an HTTP answer. */
export interface AnswerHead {
  status: number;
  /** With names in lower case. */
  headers: Record<string, string>;
}

/** Reads an answer's first lines; nothing when they are none of HTTP 1.1. */
export function parseAnswerHead(text: string): AnswerHead | undefined {
  const [first = '', ...lines] = text.split('\r\n');
  const [, status] = /^HTTP\/1\.1 (\d{3})(?: |$)/.exec(first) ?? [];
  if (!status) return undefined;
  const headers: Record<string, string> = {};
  for (const line of lines) {
    const [, name, value = ''] = /^([^\s:]+):(.*)$/.exec(line) ?? [];
    if (!name) return undefined;
    const key = name.toLowerCase();
    headers[key] = Object.hasOwn(headers, key) ? `${headers[key]}, ${value.trim()}` : value.trim();
  }
  return { status: Number(status), headers };
}

/** The range of an object that an answer says to bring; nothing when it does not say so. */
export function parseContentRange(contentRange: string | undefined): ByteRange | undefined {
  const [, first, last] = /^bytes (\d+)-(\d+)\//.exec(contentRange ?? '') ?? [];
  return first && last ? { start: Number(first), end: Number(last) + 1 } : undefined;
}

/** The body out of its chunks, as far as they have arrived; `isWhole` once the last of them has. */
export function joinChunks(encoded: Buffer): { body: Buffer; isWhole: boolean } {
  const chunks: Buffer[] = [];
  let position = 0;
  for (;;) {
    const lineEnd = encoded.indexOf('\r\n', position);
    const length = Number.parseInt(encoded.toString('latin1', position, Math.max(position, lineEnd)), 16);
    const start = lineEnd + 2;
    const isWhole = lineEnd >= 0 && length === 0;
    if (lineEnd < 0 || !(length > 0) || start + length > encoded.length) {
      return { body: Buffer.concat(chunks), isWhole };
    }
    chunks.push(encoded.subarray(start, start + length));
    position = start + length + 2;
  }
}
