import { promisify } from 'node:util';
import {
  brotliCompress,
  brotliDecompress,
  constants,
  deflate,
  gunzip,
  gzip,
  type InputType,
  inflate,
} from 'node:zlib';
import { codedError } from '../errors/codedError.ts';
import { messageOf } from '../errors/messageOf.ts';

const unpackers = { gzip: promisify(gunzip), deflate: promisify(inflate), br: promisify(brotliDecompress) };

// At its highest level, which is the usual one, brotli takes seconds for a megabyte.
const brotliOptions = { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } };
const packers = {
  gzip: (bytes: InputType) => promisify(gzip)(bytes),
  deflate: (bytes: InputType) => promisify(deflate)(bytes),
  br: (bytes: InputType) => promisify(brotliCompress)(bytes, brotliOptions),
};

/** How an object's content is compressed, of the ways that browsers know. */
export type Packing = keyof typeof packers;

/** What a Content-Encoding says of the stored bytes; "unknown" where they are packed in another way, or more than once. */
export function packingOf(contentEncoding = ''): Packing | 'unknown' | undefined {
  const names = contentEncoding
    .toLowerCase()
    .split(',')
    .map((name) => name.trim().replace(/^x-/, ''))
    // "aws-chunked" tells how an upload was sent, and some servers keep it.
    .filter((name) => name && name !== 'identity' && name !== 'aws-chunked');
  if (names.length === 0) return undefined;
  return names.length === 1 && Object.hasOwn(packers, names[0]!) ? (names[0] as Packing) : 'unknown';
}

/** How the stored bytes can be unpacked. Nothing where they are taken as they are: plain, or packed in an unknown way. */
export function knownPackingOf(contentEncoding: string | undefined): Packing | undefined {
  const packing = packingOf(contentEncoding);
  return packing === 'unknown' ? undefined : packing;
}

/**
 * Unpacks what an object holds. Fails with "TooLarge" as soon as that is more than so many bytes, which a few packed ones can
 * be, and with "NotPacked" where the object is not what it says.
 */
export async function unpack(
  bytes: Buffer,
  packing: Packing,
  maxBytes: number,
): Promise<Buffer<ArrayBuffer>> {
  try {
    return await unpackers[packing](bytes, { maxOutputLength: maxBytes });
  } catch (error) {
    if (error instanceof RangeError)
      throw codedError('TooLarge', `Unpacked, the object has more than ${maxBytes} bytes.`);
    throw codedError(
      'NotPacked',
      `The object is marked as compressed (${packing}), but cannot be unpacked: ${messageOf(error)}.`,
    );
  }
}

/** Packs a content again as its object has it. */
export async function pack(bytes: Buffer, packing: Packing): Promise<Buffer<ArrayBuffer>> {
  return await packers[packing](bytes);
}
