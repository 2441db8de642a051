import type { Stats } from 'node:fs';
import { type FileHandle, open, stat } from 'node:fs/promises';
import { MultipartSourceChangedError } from './errors.ts';
import { startReading } from './hashing/hashThreads.ts';
import type { Digests, Reading } from './hashing/messages.ts';
import type { MultipartTransferController } from './transferController.ts';

/** What tells one version of a file from another. */
export interface MultipartSourceIdentity {
  size: number;
  mtimeMs: number;
  /** In lower-case hexadecimal digits, like MD5. */
  sha256: string;
  /** Only when MD5 was asked for: it takes more than twice as long as SHA-256. */
  md5?: string | undefined;
}

/** What to learn from the same reading. */
type MoreDigests = Pick<Reading, 'md5' | 'partSize'>;

/** With the CRC32 of each part, when it was asked for. */
export type MultipartSource = MultipartSourceIdentity & Pick<Digests, 'crc32'>;

/** Reads a whole file, by its path or through the open file. Other threads do the work. */
export async function readMultipartSourceIdentity(
  path: string,
  controller?: MultipartTransferController,
  file?: FileHandle,
  more: MoreDigests = {},
): Promise<MultipartSource> {
  if (!file) {
    await using opened = await openSource(path);
    return await readMultipartSourceIdentity(path, controller, opened, more);
  }
  const before = await file.stat();
  checkIsFile(before, path);
  const { length, ...digests } = await hashOpenFile(
    { fd: file.fd, length: before.size, ...more },
    controller,
  );
  const { size, mtimeMs } = await file.stat();
  if (length !== size || size !== before.size || Math.abs(mtimeMs - before.mtimeMs) > 1) {
    throw new MultipartSourceChangedError();
  }
  return { size, mtimeMs, ...digests };
}

/** Looks first, since opening a pipe would wait for its other end. */
export async function openSource(path: string): Promise<FileHandle> {
  checkIsFile(await stat(path), path);
  return await open(path);
}

/** The SHA-256 of a whole file in hexadecimal digits. */
export async function hashFileSha256(
  path: string,
  controller?: MultipartTransferController,
): Promise<string> {
  await using file = await open(path);
  const { size } = await file.stat();
  const { sha256 } = await hashOpenFile({ fd: file.fd, length: size }, controller);
  return sha256;
}

/** Two versions are the same when their bytes are, whenever they were written. */
export function sameIdentity(
  one: Pick<MultipartSourceIdentity, 'size' | 'sha256'>,
  other: Pick<MultipartSourceIdentity, 'size' | 'sha256'>,
): boolean {
  return one.size === other.size && one.sha256 === other.sha256;
}

function checkIsFile(stats: Stats, path: string): void {
  if (!stats.isFile()) throw new Error(`Upload source is not a regular file: ${path}`);
}

async function hashOpenFile(reading: Reading, controller?: MultipartTransferController): Promise<Digests> {
  try {
    return await startReading(reading, controller?.signal).digests;
  } catch (error) {
    controller?.throwIfStopped();
    throw error;
  }
}
