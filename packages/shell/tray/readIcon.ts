import { readFileSync } from 'node:fs';

/** A picture of a square icon: four bytes for each pixel, alpha first. */
interface IconPicture {
  size: number;
  pixels: Buffer;
}

/** Reads the pictures of an icon file, which has each size as an uncompressed bitmap with 32 bits for a pixel. */
export function readIcon(path: string): IconPicture[] {
  const file = readFileSync(path);
  return Array.from({ length: file.readUInt16LE(4) }, (_, index) => {
    const bitmap = file.subarray(file.readUInt32LE(6 + 16 * index + 12));
    const size = bitmap.readInt32LE(4);
    const row = size * 4;
    const start = bitmap.readUInt32LE(0);
    // Its lowest row comes first.
    const rows = Array.from({ length: size }, (_, y) =>
      bitmap.subarray(start + (size - 1 - y) * row).subarray(0, row),
    );
    return { size, pixels: Buffer.concat(rows).swap32() };
  });
}
