import type { Readable } from 'node:stream';
import { codedError } from '../../errors/codedError.ts';

const limits = { maxBytes: 100 * 1024 ** 2, timeoutMs: 60_000 };

/** Reads a whole stream into memory. One that is too large or takes too long is broken off, which fails. */
export async function streamToBuffer(
  stream: Readable,
  { maxBytes, timeoutMs }: typeof limits = limits,
): Promise<Buffer<ArrayBuffer>> {
  const late = setTimeout(
    () => stream.destroy(new Error(`Stream read timed out after ${timeoutMs}ms`)),
    timeoutMs,
  );
  try {
    const chunks: Uint8Array[] = [];
    let size = 0;
    for await (const chunk of stream) {
      size += chunk.length;
      if (size > maxBytes) {
        throw codedError('TooLarge', `Stream exceeded maximum buffer size of ${maxBytes} bytes`);
      }
      chunks.push(chunk);
    }
    return Buffer.concat(chunks, size);
  } finally {
    clearTimeout(late);
  }
}
