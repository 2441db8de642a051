/*
 * Replaces the functions of fs and fs.promises in place, for the whole process, by ones that lead
 * paths under "/tmp" into the simulation's folder.
 */
import fs from 'node:fs';
import { join } from 'node:path';
import { projectFiles } from '../journalRecord.ts';

type FileFunction = (...args: unknown[]) => unknown;

/** These take two paths. */
const withTarget = /^(rename|copyFile|cp|link|symlink)(Sync)?$/;

/** Lets a handler write into "/tmp", as at AWS, but in a folder that goes with the simulation's own. */
export function giveTemporaryFolder(ownFolder: string): void {
  const temporary = join(ownFolder, projectFiles.temporary);
  // "/tmp/a.txt" is moved, but "/tmpfile" is not. Paths in the own folder stay, since that folder
  // may itself lie under "/tmp". The replacement is a function so that a "$" in the folder's path
  // is taken literally.
  const place = (path: unknown) =>
    typeof path === 'string' && !path.startsWith(ownFolder)
      ? path.replace(/^[\\/]tmp(?=[\\/]|$)/, () => temporary)
      : path;
  for (const functions of [fs, fs.promises] as unknown as Record<string, FileFunction>[]) {
    for (const [name, original] of Object.entries(functions)) {
      // Capitalized names are classes, such as Stats, which a plain wrapper would break.
      if (typeof original !== 'function' || !/^[a-z]/.test(name)) continue;
      const paths = withTarget.test(name) ? 2 : 1;
      const replacement: FileFunction = function (this: unknown, ...args) {
        return original.apply(
          this,
          args.map((value, index) => (index < paths ? place(value) : value)),
        );
      };
      // Keeps name, length and attached properties, such as the custom form that util.promisify
      // looks for.
      functions[name] = Object.defineProperties(replacement, Object.getOwnPropertyDescriptors(original));
    }
  }
}
