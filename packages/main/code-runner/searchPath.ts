import { existsSync } from 'node:fs';
import type { posix } from 'node:path';

/**
 * Where a program lies in the folders of a search path. A relative folder is passed over, so that nothing is ever run from
 * the working folder.
 */
export function searchPath(
  path: string | undefined,
  { delimiter, isAbsolute, join }: typeof posix,
  program: string,
): string[] {
  return (path ?? '')
    .split(delimiter)
    .map((folder) => folder.replace(/^"/, '').replace(/"$/, ''))
    .filter((folder) => isAbsolute(folder))
    .map((folder) => join(folder, program))
    .filter((file) => existsSync(file));
}
