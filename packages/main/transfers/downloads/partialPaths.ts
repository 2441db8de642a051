import { createHash } from 'node:crypto';
import { basename, dirname, join } from 'node:path';
import { longestName, nameLength } from '@corvane/shell/dialogs/names.ts';
import { shortenName } from './shortenName.ts';

export const PARTIAL_SUFFIX = '.mirelo-part';
const stateSuffix = '.json';

/** Where a file grows until all of it is there. */
export function partialPathFor(finalPath: string, platform = process.platform): string {
  const path = `${finalPath}${PARTIAL_SUFFIX}`;
  if (nameLength(basename(path) + stateSuffix, platform) <= longestName) return path;
  // The file's own name leaves no room for the suffixes, and another one may begin alike.
  const name = basename(finalPath);
  const mark = createHash('sha256').update(name).digest('hex').slice(0, 12);
  const shortened = shortenName(name, `-${mark}${PARTIAL_SUFFIX}${stateSuffix}`, platform);
  return join(dirname(finalPath), shortened.slice(0, -stateSuffix.length));
}

/** The files beside a destination. Only earlier versions kept the state of a download there. */
export function downloadPartialPaths(
  destination: string,
  platform = process.platform,
): { partialPath: string; metadataPath: string } {
  const partialPath = partialPathFor(destination, platform);
  return { partialPath, metadataPath: `${partialPath}${stateSuffix}` };
}
