import { type BigIntStats, constants } from 'node:fs';
import { type FileHandle, lstat, open, realpath } from 'node:fs/promises';
import { isAbsolute } from 'node:path';
import { isInside } from '../../disk/isInside.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { startReading } from '../../transfers/index.ts';
import { DriveError } from './driveError.ts';
import type { DriveServices } from './driveServices.ts';
import { trustedDirectory } from './trustedFolder.ts';

/** A local file that is to be uploaded, as it was when it was checked: no other content may be sent. */
export interface UploadSource {
  path: string;
  size: number;
  mtimeMs: number;
  /** In hexadecimal digits. */
  md5: string;
  sha256: string;
}

const badRequest = (message: string) => new DriveError('BAD_REQUEST', message);
const onlyFiles = () => badRequest('Only regular files can be uploaded.');
const gone = () => new DriveError('NOT_FOUND', 'The local file to upload is gone.');

/**
 * Looks at a file that a drive's component hands over. It must lie in a folder of the drive, also when a link is put in its
 * place meanwhile: otherwise that component could read any file of the user.
 */
export async function readUploadSource(
  { folders }: Pick<DriveServices, 'folders'>,
  driveId: string,
  sourcePath: unknown,
): Promise<UploadSource> {
  if (typeof sourcePath !== 'string' || !isAbsolute(sourcePath))
    throw badRequest('An absolute source path is required.');
  const trusted = await Promise.allSettled(
    folders.uploadRoots(driveId).map((root) => trustedDirectory(root)),
  );
  const roots = trusted.flatMap((root) => (root.status === 'fulfilled' ? root.value : []));
  const path = await findInside(roots, sourcePath);
  await using file = await openPlain(path);
  const found = await file.stat({ bigint: true });
  if (!found.isFile()) throw onlyFiles();
  if (!isSameFile(found, await lstat(await findInside(roots, sourcePath), { bigint: true })))
    throw badRequest('The local file changed while it was being opened; it will be retried.');
  const { size, mtimeMs } = await file.stat();
  const { md5 = '', sha256 } = await startReading({ fd: file.fd, length: size, md5: true }).digests;
  return { path, size, mtimeMs, md5, sha256 };
}

async function findInside(roots: readonly string[], sourcePath: string): Promise<string> {
  const path = await realpath(sourcePath).catch(() => {
    throw gone();
  });
  if (roots.some((root) => isInside(root, path))) return path;
  throw badRequest("Uploads are only read from the drive's own folders.");
}

/** Never follows a link, and does not wait for the other end of a pipe. */
async function openPlain(path: string): Promise<FileHandle> {
  const { O_RDONLY, O_NOFOLLOW = 0, O_NONBLOCK = 0 } = constants;
  return await open(path, O_RDONLY | O_NOFOLLOW | O_NONBLOCK).catch((error) => {
    throw hasCode(error, 'ENOENT') ? gone() : onlyFiles();
  });
}

function isSameFile(one: BigIntStats, other: BigIntStats): boolean {
  return other.isFile() && one.dev === other.dev && one.ino === other.ino;
}
