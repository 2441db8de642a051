import { ANNOTATION_MAX_BYTES } from '@corvane/bridge/bucket-settings/annotations.ts';
import { formatCount } from '../../text/formatNumbers.ts';

const ANNOTATION_NAME_MAX_BYTES = 512;

/** The size of a text in UTF-8. A `TextEncoder` takes ten times as long for a million characters. */
export function codePointUtf8Bytes(text: string): number {
  let bytes = 0;
  for (let index = 0; index < text.length; index++) {
    const point = text.codePointAt(index)!;
    bytes += point < 0x80 ? 1 : point < 0x800 ? 2 : point < 0x10000 ? 3 : 4;
    // Such a character takes two places in the text.
    if (point >= 0x10000) index++;
  }
  return bytes;
}

/** What is wrong with the name of an annotation, if anything. `edited` is the one that keeps its name. */
export function validateAnnotationName(
  name: string,
  listed: readonly string[],
  edited?: string,
): string | undefined {
  if (!name) return 'Enter a name.';
  if (name !== name.trim()) return 'Names cannot start or end with spaces.';
  if (/^(aws|s3)/i.test(name)) return 'Names cannot start with "aws" or "s3".';
  // biome-ignore lint/suspicious/noControlCharactersInRegex: nobody could see them, or type them again.
  if (/[\0-\x1f\x7f]/.test(name)) return 'Names cannot contain control characters.';
  if (codePointUtf8Bytes(name) > ANNOTATION_NAME_MAX_BYTES) return 'Names are limited to 512 bytes.';
  if (name !== edited && listed.includes(name))
    return 'An annotation with this name exists. Edit it instead.';
  return undefined;
}

/** What is wrong with an annotation's content, whatever its format. */
export function validateAnnotationContent(content: string): string | undefined {
  if (!content) return 'Content cannot be empty.';
  const bytes = codePointUtf8Bytes(content);
  if (bytes <= ANNOTATION_MAX_BYTES) return undefined;
  return `Content is ${formatCount(bytes)} bytes; the limit is ${formatCount(ANNOTATION_MAX_BYTES)} bytes (1 MiB).`;
}
