import { open } from 'node:fs/promises';
import { endOfRequest } from '../../../connections/index.ts';
import { startReading } from '../../../transfers/index.ts';

/** The SHA-256 of a file in Base64. Another thread reads it. */
export async function hashLocalFile(path: string): Promise<string> {
  const { sha256 } = await readDigests(path, { sha256: true });
  return Buffer.from(sha256, 'hex').toString('base64');
}

/** The MD5 of a file in hexadecimal digits. */
export async function hashLocalFileMd5(path: string): Promise<string | undefined> {
  return (await readDigests(path, { md5: true, sha256: false })).md5;
}

async function readDigests(path: string, wanted: { sha256: boolean; md5?: true }) {
  await using file = await open(path);
  const { size } = await file.stat();
  return await startReading({ fd: file.fd, length: size, ...wanted }, endOfRequest()?.signal).digests;
}
