import type { SourceFile } from '@corvane/bridge/lambda/functions.ts';
import { findDirectory, packedEntries, unpack } from '../../disk/zip/packedEntries.ts';
import { readAsText } from './readAsText.ts';

/** Of all files together, in bytes. */
const mostText = 1024 * 1024;
/** A small package can be made to hold far more than that, and none of it text. */
const mostUnpacked = 20 * mostText;

/** What nobody has written by hand. */
const leftOut =
  /node_modules\/|__pycache__\/|\.woff|\.(pyc|pyo|so|dylib|dll|exe|bin|png|jpg|jpeg|gif|ico|ttf|eot|map)$/;

/** Reads the source files in a function's package, as far as they fit. What cannot be read is left out. */
export function extractFilesFromZip(zip: Buffer): SourceFile[] {
  const files: SourceFile[] = [];
  let read = 0;
  let unpacked = 0;
  for (const entry of entriesOf(zip)) {
    const { name, size } = entry;
    if (!isFile(name) || leftOut.test(name) || size === 0 || read + size > mostText) continue;
    unpacked += size;
    if (unpacked > mostUnpacked) break;
    const data = unpack(zip, entry);
    const content = typeof data === 'string' ? undefined : readAsText(data);
    if (content === undefined) continue;
    files.push({ path: name, content });
    read += data.length;
  }
  return files;
}

/** How many files are in a package, those that are left out above included. */
export function zipFileEntryCount(zip: Buffer): number {
  return entriesOf(zip).filter(({ name }) => isFile(name)).length;
}

function entriesOf(zip: Buffer) {
  const directory = findDirectory(zip);
  return directory ? packedEntries(zip, directory).toArray() : [];
}

function isFile(name: string): boolean {
  return !name.endsWith('/');
}
