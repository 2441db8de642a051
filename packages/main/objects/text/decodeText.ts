import { hasCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { type Packing, packingOf, unpack } from '../../text/packing.ts';
import { largestText, tooLarge } from './textLimit.ts';

export interface DecodedText {
  text: string;
  /** The byte-order mark of a text in UTF-8, which is none of its letters. */
  mark: Buffer;
  /** How the text was stored. */
  packing?: Packing | undefined;
  /** Why the object would not be the same if the text was written back in UTF-8. */
  notEditable?: string | undefined;
}

const marks = [
  { charset: 'utf-8', mark: Buffer.of(0xef, 0xbb, 0xbf) },
  { charset: 'utf-16le', mark: Buffer.of(0xff, 0xfe) },
  { charset: 'utf-16be', mark: Buffer.of(0xfe, 0xff) },
];

/** Reads bytes as a browser does: unpacked, and in the encoding of their byte-order mark or else of their type. */
export async function decodeText(
  stored: Buffer,
  contentEncoding = '',
  charset = 'utf-8',
): Promise<DecodedText> {
  const packing = packingOf(contentEncoding);
  const isKnown = packing !== 'unknown';
  const bytes = packing && isKnown ? await unpackText(stored, packing) : stored;
  const marked = marks.find(({ mark }) => bytes.subarray(0, mark.length).equals(mark));
  const mark = bytes.subarray(0, marked?.mark.length ?? 0);
  const content = bytes.subarray(mark.length);
  const decoded = decode(content, marked?.charset ?? charset);
  // Texts that have nothing but ASCII are the same in most encodings.
  const isInUtf8 =
    decoded !== undefined &&
    Buffer.from(decoded).equals(content) &&
    (!marked || marked.charset === 'utf-8') &&
    // A text in UTF-16 may not say so.
    !/^\uFEFF|\0/.test(decoded);
  const fault = isKnown
    ? !isInUtf8 && 'not stored as plain text in UTF-8'
    : `stored compressed (${contentEncoding.trim()})`;
  return {
    text: decoded ?? content.toString(),
    mark,
    packing: isKnown ? packing : undefined,
    notEditable: fault ? `The object is ${fault}, so it can be read here, but not edited.` : undefined,
  };
}

/** Nothing for an encoding that nobody knows. */
function decode(bytes: Buffer, charset: string): string | undefined {
  try {
    return new TextDecoder(charset, { ignoreBOM: true }).decode(bytes);
  } catch {
    return undefined;
  }
}

async function unpackText(stored: Buffer, packing: Packing): Promise<Buffer> {
  try {
    return await unpack(stored, packing, largestText);
  } catch (error) {
    throw hasCode(error, 'TooLarge') ? tooLarge() : codedError('NotText', messageOf(error));
  }
}
