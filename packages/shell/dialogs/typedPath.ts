import { homedir } from 'node:os';
import nodePath from 'node:path';

/** The absolute path that a typed one means, seen from a folder; `~` is the home folder. */
export function readTypedPath(typed: string, folder: string, path = nodePath, home = homedir()): string {
  let text = typed;
  if (path.sep === '\\') {
    // The file manager copies paths in quotes, and a drive alone would mean the last folder used on it.
    text = text.trim().replace(/^"(.*)"$/, '$1');
    if (/^[a-z]:$/i.test(text)) text += '\\';
  }
  if (text === '~' || text.startsWith('~/') || text.startsWith(`~${path.sep}`)) text = home + text.slice(1);
  return path.resolve(folder, text);
}

/** A typed path, cut before its last part: that part may still be incomplete. */
export function splitTypedPath(typed: string, path = nodePath): { folder: string; begin: string } {
  const end = Math.max(typed.lastIndexOf('/'), typed.lastIndexOf(path.sep)) + 1;
  return { folder: typed.slice(0, end), begin: typed.slice(end) };
}
