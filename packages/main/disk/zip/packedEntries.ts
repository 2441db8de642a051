import { inflateRawSync } from 'node:zlib';

/** A file in an archive in memory, as the list at the archive's end names it. Nothing of that need be true. */
export interface PackedEntry {
  name: string;
  /** How it is packed. */
  method: number;
  packedSize: number;
  size: number;
  /** Where the file's header begins. */
  offset: number;
}

interface Directory {
  count: number;
  offset: number;
}

const stored = 0;
const deflated = 8;

/** Finds the list at an archive's end. Undefined when there is none, as in one that was cut off. */
export function findDirectory(zip: Buffer): Directory | undefined {
  const length = 22;
  if (zip.length < length) return undefined;
  const end = zip.lastIndexOf('PK\x05\x06', zip.length - length, 'latin1');
  return end < 0 ? undefined : { count: zip.readUInt16LE(end + 10), offset: zip.readUInt32LE(end + 16) };
}

/** Reads the list up to its end, or to where it is damaged, and no file. */
export function* packedEntries(zip: Buffer, { count, offset }: Directory): Generator<PackedEntry> {
  let at = offset;
  for (let read = 0; read < count && at + 46 <= zip.length; read++) {
    if (zip.readUInt32LE(at) !== 0x02014b50) return;
    const nameEnd = at + 46 + zip.readUInt16LE(at + 28);
    yield {
      name: zip.toString('utf8', at + 46, nameEnd),
      method: zip.readUInt16LE(at + 10),
      packedSize: zip.readUInt32LE(at + 20),
      size: zip.readUInt32LE(at + 24),
      offset: zip.readUInt32LE(at + 42),
    };
    at = nameEnd + zip.readUInt16LE(at + 30) + zip.readUInt16LE(at + 32);
  }
}

/** Unpacks a file, but no more of it than the archive says that there is. */
export function unpack(zip: Buffer, entry: PackedEntry): Buffer | 'unreadable' | 'too long' {
  const { method, packedSize, size, offset } = entry;
  if (offset + 30 > zip.length || zip.readUInt32LE(offset) !== 0x04034b50) return 'unreadable';
  const start = offset + 30 + zip.readUInt16LE(offset + 26) + zip.readUInt16LE(offset + 28);
  if (start + packedSize > zip.length) return 'unreadable';
  const data = zip.subarray(start, start + packedSize);
  if (method === stored) return packedSize > size ? 'too long' : data;
  if (method !== deflated) return 'unreadable';
  try {
    const unpacked = inflateRawSync(data, { maxOutputLength: size + 1 });
    return unpacked.length > size ? 'too long' : unpacked;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ERR_BUFFER_TOO_LARGE' ? 'too long' : 'unreadable';
  }
}
