import type { ByteRange } from './messages.ts';

/** The first lines of an HTTP answer. */
export interface AnswerHead {
  status: number;
  /** With names in lower case. */
  headers: Record<string, string>;
}

/** Reads an answer's first lines; nothing when they are none. */
export function parseAnswerHead(text: string): AnswerHead | undefined {
  const [first = '', ...lines] = text.split('\r\n');
  const [, status] = /^HTTP\/1\.[01] (\d{3})(?: |$)/.exec(first) ?? [];
  if (!status) return undefined;
  const headers: Record<string, string> = {};
  for (const line of lines) {
    const colon = line.indexOf(':');
    if (colon < 1) return undefined;
    const name = line.slice(0, colon).toLowerCase();
    const value = line.slice(colon + 1).trim();
    headers[name] = name in headers ? `${headers[name]}, ${value}` : value;
  }
  return { status: Number(status), headers };
}

/** Whether a server's Content-Range names the range that was asked for. */
export function isContentRange(contentRange: string | undefined, { start, end }: ByteRange): boolean {
  const [, first, last] = /^bytes (\d+)-(\d+)\//.exec(contentRange ?? '') ?? [];
  return Number(first) === start && Number(last) === end - 1;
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
