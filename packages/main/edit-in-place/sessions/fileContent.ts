import { constants } from 'node:fs';
import { open } from 'node:fs/promises';
import type { FileContent } from '@corvane/bridge/edit-in-place/editSession.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { startReading } from '../../transfers/index.ts';

/** Reads what a local copy holds. Fails for what is no file by now: a link could lead to any of the user's files. */
export async function readContent(path: string): Promise<Required<FileContent>> {
  await using file = await open(path, constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0)).catch((error) => {
    throw hasCode(error, 'ELOOP') ? noFile() : error;
  });
  const stats = await file.stat();
  if (!stats.isFile()) throw noFile();
  const { size, mtimeMs, ctimeMs } = stats;
  const { sha256 } = await startReading({ fd: file.fd, length: size, md5: false, sha256: true }).digests;
  return { sha256, size, mtimeMs, ctimeMs };
}

const noFile = () =>
  new Error(
    'the local file is no longer a regular file (it was replaced by a link or folder); nothing was uploaded',
  );
