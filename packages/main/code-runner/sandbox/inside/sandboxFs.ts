import fs, { type PathLike } from 'node:fs';
import { basename, join } from 'node:path';
import { bare } from './bare.ts';

/** The file system of a script: whatever folder a path names, the file lies in the script's own. */
export function createSandboxFs(scratchDir: string) {
  const rooted = (path: unknown): string => {
    if (typeof path !== 'string' || path === '')
      throw new Error('fs path must be a non-empty string in the sandbox');
    const name = basename(path);
    return join(scratchDir, name === '' || name === '.' || name === '..' ? 'scratch.bin' : name);
  };
  const inFolder =
    <Rest extends unknown[], Result>(operation: (path: PathLike, ...rest: Rest) => Result) =>
    (path: unknown, ...rest: Rest): Result =>
      operation(rooted(path), ...rest);
  const asked =
    <Rest extends unknown[], Result>(operation: (path: PathLike, ...rest: Rest) => Promise<Result>) =>
    async (path: unknown, ...rest: Rest): Promise<Result> =>
      operation(rooted(path), ...rest);

  const { writeFile, readFile, unlink, mkdir, stat } = fs.promises;
  return bare({
    createWriteStream: (path: unknown, options?: unknown) =>
      fs.createWriteStream(rooted(path), ownFileOnly(options)),
    createReadStream: (path: unknown, options?: unknown) =>
      fs.createReadStream(rooted(path), ownFileOnly(options)),
    writeFileSync: inFolder(fs.writeFileSync),
    readFileSync: inFolder(fs.readFileSync),
    existsSync: inFolder(fs.existsSync),
    statSync: inFolder(fs.statSync),
    unlinkSync: inFolder(fs.unlinkSync),
    mkdirSync: inFolder(fs.mkdirSync),
    promises: bare({
      writeFile: asked(writeFile),
      readFile: asked(readFile),
      unlink: asked(unlink),
      mkdir: asked(mkdir),
      stat: asked(stat),
    }),
    constants: bare({ ...fs.constants }),
  });
}

/** A stream could otherwise be one of an open file, or of another file system. */
function ownFileOnly(options: unknown) {
  if (typeof options !== 'object' || options === null) return options as BufferEncoding | undefined;
  const own = { ...options } as { fd?: unknown; fs?: unknown };
  if (own.fd !== undefined || own.fs !== undefined)
    throw new Error('A stream of the sandbox takes neither "fd" nor "fs"');
  return own as object;
}
