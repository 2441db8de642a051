import { createRequire } from 'node:module';

export interface FileAttributes {
  mtime: Date;
  atime: Date;
  ctime: Date;
  nlink: number;
  size: number;
  mode: number;
  uid: number;
  gid: number;
}

type Done<Result = void> = (error: number, result?: Result) => void;

/** Calls of the file system, each with a function that ends it: with 0, or with the negative number of an error. */
export interface FileSystemCalls {
  getattr(path: string, done: Done<FileAttributes>): void;
  fgetattr(path: string, fd: number, done: Done<FileAttributes>): void;
  readdir(path: string, done: Done<string[]>): void;
  open(path: string, flags: number, done: Done<number>): void;
  create(path: string, mode: number, done: Done<number>): void;
  /** Ends with how many bytes there were. */
  read(path: string, fd: number, buffer: Buffer, length: number, position: number, done: Done): void;
  write(path: string, fd: number, buffer: Buffer, length: number, position: number, done: Done): void;
  truncate(path: string, size: number, done: Done): void;
  ftruncate(path: string, fd: number, size: number, done: Done): void;
  flush(path: string, fd: number, done: Done): void;
  release(path: string, fd: number, done: Done): void;
  unlink(path: string, done: Done): void;
  rmdir(path: string, done: Done): void;
  mkdir(path: string, mode: number, done: Done): void;
  rename(from: string, to: string, done: Done): void;
  chmod(path: string, mode: number, done: Done): void;
  chown(path: string, uid: number, gid: number, done: Done): void;
  utimens(path: string, atime: number, mtime: number, done: Done): void;
}

interface Mount {
  mount(done: (error: Error | null) => void): void;
  unmount(done: (error: Error | null) => void): void;
}

interface FuseModule {
  new (folder: string, calls: FileSystemCalls, options: object): Mount;
  unmount(folder: string, done: (error: Error | null) => void): void;
}

/** Loaded only in a process of its own: it can take that along when it fails. */
export const Fuse = createRequire(import.meta.url)('fuse-native') as FuseModule;
