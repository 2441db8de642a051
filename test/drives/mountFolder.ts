import { constants } from 'node:os';
import { promisify } from 'node:util';
import type { DriveErrorCode } from '../../packages/main/native-drive/engine/driveError.ts';
import { RefusedError } from './driveChannel.ts';
import type { DriveFolder, FileStatus } from './driveFolder.ts';
import { type FileAttributes, type FileSystemCalls, Fuse } from './fuse.ts';

const { errno } = constants;
const errors: Record<DriveErrorCode, number> = {
  BAD_REQUEST: errno.EINVAL,
  NOT_FOUND: errno.ENOENT,
  NOT_AUTHENTICATED: errno.EACCES,
  CONFLICT: errno.ESTALE,
  ARCHIVED: errno.EACCES,
  ACCESS_DENIED: errno.EACCES,
  OFFLINE: errno.EHOSTUNREACH,
  NO_SPACE: errno.ENOSPC,
  INTERNAL: errno.EIO,
  ANCHOR_EXPIRED: errno.EIO,
  READ_ONLY: errno.EROFS,
  INVALID_NAME: errno.EINVAL,
  LOCAL_ONLY: errno.EINVAL,
  EXISTS: errno.EEXIST,
  NOT_EMPTY: errno.ENOTEMPTY,
  FOLDER_TOO_LARGE: errno.EFBIG,
  NOT_SUPPORTED: errno.ENOTSUP,
};

/** Ends a call of the file system with what `work` answers, or with the reason in the system's own numbers. */
async function end<Result>(
  done: (error: number, result?: Result) => void,
  work: () => Promise<Result>,
): Promise<void> {
  let result: Result;
  try {
    result = await work();
  } catch (error) {
    if (!(error instanceof RefusedError)) console.error(error);
    done(-(error instanceof RefusedError ? errors[error.code] : errno.EIO));
    return;
  }
  done(0, result);
}

const inDrive = (path: string) => path.slice(1);

function attributesOf({ kind, size, mtime }: FileStatus): FileAttributes {
  const mode = kind === 'folder' ? 0o40700 : 0o100600;
  const [uid, gid] = [process.getuid?.() ?? 0, process.getgid?.() ?? 0];
  return { mtime, atime: mtime, ctime: mtime, nlink: 1, size, mode, uid, gid };
}

function callsOf(drive: DriveFolder): FileSystemCalls {
  const status = async (path: string) => attributesOf(await drive.status(inDrive(path)));
  return {
    getattr: (path, done) => void end(done, () => status(path)),
    fgetattr: (path, _, done) => void end(done, () => status(path)),
    readdir: (path, done) => void end(done, () => drive.list(inDrive(path))),
    open(path, flags, done) {
      void end(done, () => drive.open(inDrive(path), { isEmptied: (flags & 0o1000) !== 0 }));
    },
    create: (path, _, done) => void end(done, () => drive.create(inDrive(path))),
    read(_, fd, buffer, length, position, done) {
      drive.read(fd, buffer.subarray(0, length), position).then(done, () => done(-errno.EIO));
    },
    write(_, fd, buffer, length, position, done) {
      drive.write(fd, buffer.subarray(0, length), position).then(done, () => done(-errno.EIO));
    },
    truncate(path, size, done) {
      void end(done, async () => {
        const fd = await drive.open(inDrive(path), { isEmptied: size === 0 });
        await drive.truncate(fd, size);
        await drive.flush(inDrive(path));
        await drive.close(inDrive(path), fd);
      });
    },
    ftruncate: (_, fd, size, done) => void end(done, () => drive.truncate(fd, size)),
    flush: (path, _, done) => void end(done, () => drive.flush(inDrive(path))),
    release: (path, fd, done) => void end(done, () => drive.close(inDrive(path), fd)),
    unlink: (path, done) => void end(done, () => drive.remove(inDrive(path))),
    rmdir: (path, done) => void end(done, () => drive.remove(inDrive(path))),
    mkdir: (path, _, done) => void end(done, () => drive.makeFolder(inDrive(path))),
    rename: (from, to, done) => void end(done, () => drive.rename(inDrive(from), inDrive(to))),
    // S3 knows no such rights and times.
    chmod: (_path, _mode, done) => done(0),
    chown: (_path, _uid, _gid, done) => done(0),
    utimens: (_path, _atime, _mtime, done) => done(0),
  };
}

/** Shows a drive as a folder, until the returned function is called. */
export async function mountFolder(folder: string, drive: DriveFolder): Promise<() => Promise<void>> {
  await unmount(folder);
  const options = { timeout: false, fsname: 'corvane', attrTimeout: 0, entryTimeout: 0 };
  const mount = new Fuse(folder, callsOf(drive), options);
  await promisify(mount.mount.bind(mount))();
  return promisify(mount.unmount.bind(mount));
}

/** A program that was killed leaves its folder connected to nobody. */
export async function unmount(folder: string): Promise<void> {
  await promisify(Fuse.unmount)(folder).catch(() => {});
}
