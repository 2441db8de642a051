import { constants } from 'node:fs';
import { open } from 'node:fs/promises';
import type { FileContent } from '@corvane/bridge/edit-in-place/editSession.ts';
import { hasCode } from '../../awsErrors.ts';
import { startReading } from '../../transfers/index.ts';
import { isSameLook, lookAt } from './fileWatch.ts';

/** Reads what a local copy holds. Fails for what is no file by now: a link could lead to any of the user's files. */
export async function readContent(path: string): Promise<Required<FileContent>> {
  await using file = await open(path, constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0)).catch((error) => {
    throw hasCode(error, 'ELOOP') ? noFile() : error;
  });
  const stats = await file.stat();
  if (!stats.isFile()) throw noFile();
  const { size, mtimeMs } = stats;
  const { sha256 } = await startReading({ fd: file.fd, length: size, md5: false, sha256: true }).digests;
  return { sha256, size, mtimeMs };
}

const noFile = () =>
  new Error(
    'the local file is no longer a regular file (it was replaced by a link or folder); nothing was uploaded',
  );

/**
 * Whether a local copy may hold something else than when it was in step with its object. One that is gone does not: nothing is
 * lost with it.
 */
export async function hasChanged(path: string, synced: FileContent | undefined): Promise<boolean> {
  const now = await lookAt(path);
  if (!now || isSameLook(now, synced)) return false;
  if (!synced?.sha256 || synced.size !== now.size) return true;
  const content = await readContent(path).catch(() => undefined);
  return content?.sha256 !== synced.sha256;
}
