import { constants, type Stats } from 'node:fs';
import { type FileHandle, lstat, mkdir, open } from 'node:fs/promises';
import { dirname } from 'node:path';
import { hasCode } from '../../errors/awsErrors.ts';
import { isDiskFull, isWriteForbidden } from '../../errors/diskErrors.ts';
import { PartialFile, type PartialFileEvents } from '../downloads/partialFile.ts';
import { hasRunSince } from '../downloads/resumeState.ts';
import type { UrlSpoolRecord } from './spoolRecord.ts';

/** Left for everything else on the computer, in bytes. */
const reserve = 64 * 1024 * 1024;

/** How much the spool holds. Fails when there is anything else than a file of its own. */
export async function spoolLength(path: string): Promise<number> {
  try {
    return checkedLength(await lstat(path));
  } catch (error) {
    if (hasCode(error, 'ENOENT')) return 0;
    throw error;
  }
}

/** Opens the spool to go on at its end, but not after bytes that a power cut may have taken. */
export async function openSpool(
  path: string,
  { flushedBytes, bootedAt }: Pick<UrlSpoolRecord, 'flushedBytes' | 'bootedAt'>,
  events: PartialFileEvents,
): Promise<PartialFile> {
  await mkdir(dirname(path), { recursive: true, mode: 0o700 });
  await spoolLength(path);
  // Windows does not know the last one.
  const flags = constants.O_RDWR | constants.O_CREAT | (constants.O_NOFOLLOW ?? 0);
  const handle = await open(path, flags, 0o600);
  await cutBack(handle, hasRunSince(bootedAt) ? Number.POSITIVE_INFINITY : flushedBytes);
  return await PartialFile.take(handle, Number.POSITIVE_INFINITY, events);
}

async function cutBack(handle: FileHandle, length: number): Promise<void> {
  try {
    if (checkedLength(await handle.stat()) > length) await handle.truncate(length);
  } catch (error) {
    await handle.close();
    throw error;
  }
}

function checkedLength(stats: Stats): number {
  if (stats.isFile()) return stats.size;
  throw Object.assign(new Error('URL spool path is not a regular file'), { code: 'EINVAL' });
}

/** Fails when so many more bytes, or any when nobody knows how many come, would leave too little room on the disk. */
export async function ensureSpoolCapacity(
  path: string,
  missingBytes: number | undefined,
  freeBytes: (folder: string) => Promise<number | undefined>,
): Promise<void> {
  const folder = dirname(path);
  const free = await freeBytes(folder);
  if (free === undefined || (missingBytes ?? 1) <= Math.max(0, free - reserve)) return;
  const message = missingBytes
    ? `Not enough disk space to stage this URL (${missingBytes} more bytes required).`
    : diskIsFull;
  throw Object.assign(new Error(`${message} ${freeSomeSpace(folder)}`), { code: 'ENOSPC' });
}

/** Says of a failure of the computer's own disk what the user can do; any other stays as it is. */
export function explainSpoolFailure(error: unknown, path: string): unknown {
  const { syscall } = error as NodeJS.ErrnoException;
  if (!syscall || syscall === 'connect') return error;
  const folder = dirname(path);
  const explain = (message: string, code: string) =>
    Object.assign(new Error(message, { cause: error }), { code });
  if (isDiskFull(error)) {
    return explain(`${diskIsFull} ${freeSomeSpace(folder)}`, 'ENOSPC');
  }
  if (isWriteForbidden(error)) {
    const message = `Corvane cannot write to its own folder ${folder}. Give it the right to, then retry the upload.`;
    return explain(message, 'EACCES');
  }
  return error;
}

const diskIsFull = "The disk with Corvane's own data is full.";

function freeSomeSpace(folder: string): string {
  return `Free some space on the disk with ${folder}, then retry the upload: it goes on from where it stopped.`;
}
