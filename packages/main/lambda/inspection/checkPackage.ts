import { isText, requireInput } from '../../requests/inputs.ts';

const megabyte = 1024 * 1024;

/** Fails unless a file can be brought to Lambda as the package of a function, as far as its beginning and its size tell. */
export function checkPackage(base64: unknown): { sizeBytes: number; sizeMB: string } {
  const zip = Buffer.from(isText(base64) ? base64 : '', 'base64');
  requireInput(zip.length >= 4, 'Invalid ZIP file: too small');
  requireInput(zip.readUInt32LE(0) === 0x04034b50, 'Invalid ZIP file: missing magic bytes');
  const sizeMB = (zip.length / megabyte).toFixed(2);
  requireInput(zip.length <= 50 * megabyte, `ZIP file too large: ${sizeMB}MB (max 50MB for direct upload)`);
  return { sizeBytes: zip.length, sizeMB };
}
