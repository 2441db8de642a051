import { createHash } from 'node:crypto';

/** The bytes of an object, a part or a request, or only how many they were. */
export type Content = Buffer | CountedBytes;

/** Bytes that nobody kept. Whoever reads them gets others in their place. */
export interface CountedBytes {
  length: number;
  /** Of the bytes that there were, where somebody worked it out. */
  md5?: string;
}

export const isKept = (content: Content): content is Buffer => Buffer.isBuffer(content);

/** In hexadecimal digits; made up for bytes that were only counted. */
export function md5Of(content: Content): string {
  if (!isKept(content) && content.md5) return content.md5;
  return createHash('md5')
    .update(isKept(content) ? content : String(content.length))
    .digest('hex');
}

/** The bytes from one place to before another. */
export function cutOut(content: Content, from: number, to: number): Content {
  return isKept(content) ? content.subarray(from, to) : { length: to - from };
}

export function join(contents: readonly Content[]): Content {
  if (contents.every(isKept)) return Buffer.concat(contents);
  return { length: contents.reduce((sum, { length }) => sum + length, 0) };
}
