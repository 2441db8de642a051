/** A file in an archive, as the archive's own records name it. */
export interface ZipEntry {
  /** With "/" between folders and file. */
  name: Buffer;
  crc32: number;
  size: number;
  packedSize: number;
  /** Where the file's header begins. */
  offset: number;
  /** Whether it can be started. */
  isProgram?: boolean | undefined;
}

/** What a field of 4 bytes cannot hold stands in a record of its own, and this in its place. */
const most32 = 0xffffffff;
const most16 = 0xffff;
/** The first day that a ZIP file can name, 1 January 1980. */
const date = (1 << 5) | 1;
const deflated = 8;
const utf8Names = 1 << 11;
const version = { plain: 20, zip64: 45 };
const madeOnUnix = 3 << 8;
/** A plain file that everybody can read, and one that everybody can start. */
const attributes = { file: 0o100644 * 0x10000, program: 0o100755 * 0x10000 };

/** What stands before a file's data. It has the same length before and after the data's length is known. */
export function fileHeader({ name, crc32, size, packedSize }: Omit<ZipEntry, 'offset'>): Buffer {
  // The data can be a little longer packed than it was.
  const extra = size > most32 * 0.99 ? zip64Extra(size, packedSize) : none;
  const header = Buffer.alloc(30);
  header.writeUInt32LE(0x04034b50, 0);
  writeShared(header, 4, { name, crc32, size, packedSize }, extra);
  return Buffer.concat([header, name, extra]);
}

/** The record of a file in the list at the archive's end. */
export function directoryRecord(entry: ZipEntry): Buffer {
  const { name, size, packedSize, offset } = entry;
  const isLong = Math.max(size, packedSize, offset) >= most32;
  const extra = isLong ? zip64Extra(size, packedSize, offset) : none;
  const record = Buffer.alloc(46);
  record.writeUInt32LE(0x02014b50, 0);
  record.writeUInt16LE(madeOnUnix | version.zip64, 4);
  writeShared(record, 6, entry, extra);
  record.writeUInt32LE(entry.isProgram ? attributes.program : attributes.file, 38);
  record.writeUInt32LE(isLong ? most32 : offset, 42);
  return Buffer.concat([record, name, extra]);
}

/** What ends the archive, and tells where the list is. */
export function endRecords(count: number, offset: number, length: number): Buffer {
  const end = Buffer.alloc(22);
  const isLong = count >= most16 || Math.max(offset, length) >= most32;
  end.writeUInt32LE(0x06054b50, 0);
  end.writeUInt16LE(isLong ? most16 : count, 8);
  end.writeUInt16LE(isLong ? most16 : count, 10);
  end.writeUInt32LE(isLong ? most32 : length, 12);
  end.writeUInt32LE(isLong ? most32 : offset, 16);
  if (!isLong) return end;
  const long = Buffer.alloc(24);
  long.writeUInt32LE(0x06064b50, 0);
  // The record's length without what stands before this field and the field itself.
  long.writeUInt32LE(44, 4);
  long.writeUInt16LE(madeOnUnix | version.zip64, 12);
  long.writeUInt16LE(version.zip64, 14);
  const locator = Buffer.alloc(20);
  locator.writeUInt32LE(0x07064b50, 0);
  locator.writeBigUInt64LE(BigInt(offset + length), 8);
  locator.writeUInt32LE(1, 16);
  return Buffer.concat([long, longs(count, count, length, offset), locator, end]);
}

const none = Buffer.alloc(0);

function zip64Extra(...values: number[]): Buffer {
  const head = Buffer.alloc(4);
  head.writeUInt16LE(1, 0);
  head.writeUInt16LE(8 * values.length, 2);
  return Buffer.concat([head, longs(...values)]);
}

/** 8 bytes for each. */
function longs(...values: number[]): Buffer {
  const bytes = Buffer.alloc(8 * values.length);
  for (const [i, value] of values.entries()) bytes.writeBigUInt64LE(BigInt(value), 8 * i);
  return bytes;
}

/** The fields that the header and the list have in common. */
function writeShared(record: Buffer, at: number, entry: Omit<ZipEntry, 'offset'>, extra: Buffer): void {
  const isLong = extra.length > 0;
  record.writeUInt16LE(isLong ? version.zip64 : version.plain, at);
  record.writeUInt16LE(utf8Names, at + 2);
  record.writeUInt16LE(deflated, at + 4);
  record.writeUInt16LE(date, at + 8);
  record.writeUInt32LE(entry.crc32, at + 10);
  record.writeUInt32LE(isLong ? most32 : entry.packedSize, at + 14);
  record.writeUInt32LE(isLong ? most32 : entry.size, at + 18);
  record.writeUInt16LE(entry.name.length, at + 22);
  record.writeUInt16LE(extra.length, at + 24);
}
