import { crc32, deflateRawSync } from 'node:zlib';
import { directoryRecord, endRecords, fileHeader } from '../disk/zip/zipRecords.ts';

interface TestZipFile {
  name: string;
  content?: string | Buffer;
  /** How long the archive says that it is. */
  size?: number;
  /** 0 when it is not packed; 8 unless given. */
  method?: number;
}

/** Makes an archive, which may tell untruths about its files, and as many of them as is said. */
export function makeZip(files: readonly TestZipFile[], count = files.length): Buffer {
  const parts: Buffer[] = [];
  const directory: Buffer[] = [];
  let offset = 0;
  for (const { name, content = '', size = Buffer.byteLength(content), method = 8 } of files) {
    const data = method === 8 ? deflateRawSync(content) : Buffer.from(content);
    const entry = { name: Buffer.from(name), size, packedSize: data.length, crc32: crc32(content), offset };
    const header = fileHeader(entry);
    const record = directoryRecord(entry);
    header.writeUInt16LE(method, 8);
    record.writeUInt16LE(method, 10);
    parts.push(header, data);
    directory.push(record);
    offset += header.length + data.length;
  }
  const list = Buffer.concat(directory);
  return Buffer.concat([...parts, list, endRecords(count, offset, list.length)]);
}
