import { randomBytes } from 'node:crypto';
import {
  accessSync,
  chmodSync,
  chownSync,
  constants,
  readdirSync,
  readFileSync,
  readlinkSync,
  realpathSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { basename, dirname, join, resolve } from 'node:path';
import { renameFile } from '@corvane/shell/storage/replaceFile.ts';

/** A text file as it was read. Each character stands for one byte, so that any encoding survives a change. */
interface FileToChange {
  /** The file itself, where the given path was a link. */
  path: string;
  /** Absent when there is no such file yet. */
  text?: string;
}

/** Reads a file that is about to be changed. Fails when it is there but cannot be read. */
export function readFileToChange(path: string): FileToChange {
  const target = followLinks(path);
  const text = readBytes(target);
  return { path: target, ...(text !== undefined && { text }) };
}

/**
 * Gives files their new texts, all or none, each in one step: whenever the process ends, a file has its old text or
 * the new one, whole. Permissions stay. Fails when another program has changed a file since it was read.
 */
export function replaceFiles(
  files: readonly (FileToChange & { newText: string })[],
  purpose: 'creating' | 'deleting',
): void {
  const staged: string[] = [];
  const stage = ({ path, text }: FileToChange, content: string, kind: 'next' | 'rollback') => {
    const name = [basename(path), process.pid, Date.now(), randomBytes(6).toString('hex'), kind].join('.');
    const file = join(dirname(path), `.${name}`);
    staged.push(file);
    writeFileSync(file, content, { encoding: 'latin1', flag: 'wx', mode: 0o600, flush: true });
    if (text !== undefined) copyPermissions(path, file);
    return file;
  };
  const committed: { path: string; newText: string; rollback?: string | undefined }[] = [];
  try {
    const ready = files.map((file) => {
      removeAbandoned(file.path);
      const next = stage(file, file.newText, 'next');
      return {
        ...file,
        next,
        rollback: file.text === undefined ? undefined : stage(file, file.text, 'rollback'),
      };
    });
    for (const file of ready) {
      if (readBytes(file.path) !== file.text)
        throw new Error(`AWS file changed while ${purpose} the profile: ${file.path}`);
      renameFile(file.next, file.path);
      committed.push(file);
    }
  } catch (error) {
    for (const { path, newText, rollback } of committed.reverse())
      attempt(() => {
        if (rollback && readBytes(path) === newText) renameFile(rollback, path);
      });
    throw error;
  } finally {
    for (const file of staged) attempt(() => rmSync(file, { force: true }));
  }
}

/** Where a new file has to go so that every link on the way stays, also one that leads to nothing yet. */
function followLinks(path: string): string {
  try {
    return realpathSync(path);
  } catch (error) {
    if (!isAbsent(error)) throw error;
  }
  try {
    return followLinks(resolve(dirname(path), readlinkSync(path)));
  } catch (error) {
    if (isAbsent(error)) return path;
    throw error;
  }
}

function readBytes(path: string): string | undefined {
  try {
    return readFileSync(path, 'latin1');
  } catch (error) {
    if (isAbsent(error)) return undefined;
    throw error;
  }
}

function isAbsent(error: unknown): boolean {
  return (error as NodeJS.ErrnoException).code === 'ENOENT';
}

/** Fails for a file that may not be written: its folder would allow to replace it all the same. */
function copyPermissions(from: string, to: string): void {
  accessSync(from, constants.W_OK);
  const { mode, uid, gid } = statSync(from);
  const own = statSync(to);
  if (own.uid !== uid || own.gid !== gid) chownSync(to, uid, gid);
  chmodSync(to, mode & 0o777);
}

/** A process that was killed leaves its staged files behind, and they hold keys. */
function removeAbandoned(path: string): void {
  const folder = dirname(path);
  for (const name of readdirSync(folder)) {
    const [, file, time] = /^\.(.+)\.\d+\.(\d+)\.[\da-f]+\.(?:next|rollback)$/.exec(name) ?? [];
    if (file === basename(path) && Date.now() - Number(time) > 60_000)
      attempt(() => rmSync(join(folder, name)));
  }
}

/** For what must not hide the error that is being reported. */
function attempt(work: () => void): void {
  try {
    work();
  } catch {
    // The first error says what went wrong.
  }
}
