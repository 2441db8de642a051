import { visibleName } from '@corvane/bridge/visibleText.ts';
import { findDirectory, type PackedEntry, packedEntries, unpack } from '../../disk/zip/packedEntries.ts';
import { readAsText } from './readAsText.ts';

const MAX_ZIP_ENTRIES = 50_000;
/** The same as Lambda's own limit. */
const MAX_UNZIPPED_PACKAGE_BYTES = 250 * 1024 * 1024;
const MAX_TEXT_ENTRY_BYTES = 1024 * 1024;

export interface ZipEntry {
  name: string;
  /** Only of chosen files that have one. */
  text?: string;
}

/**
 * Lists what is in a function's package, and reads the files that are chosen of it. It fails for one that could use up this
 * program's memory, before any of it is unpacked.
 */
export function readZipEntries(
  zip: Buffer,
  choose: (fileNames: string[]) => ReadonlySet<string>,
): ZipEntry[] {
  const directory = findDirectory(zip);
  if (!directory) throw new Error('The deployed package is not a readable ZIP file.');
  if (directory.count > MAX_ZIP_ENTRIES)
    throw new Error(
      `The deployed package lists ${inWords(directory.count)} files, more than the ${inWords(MAX_ZIP_ENTRIES)} Lambda Builder reads. Redeploy was stopped.`,
    );
  const entries: PackedEntry[] = [];
  let unpackedSize = 0;
  for (const entry of packedEntries(zip, directory)) {
    entries.push(entry);
    unpackedSize += entry.size;
    if (unpackedSize > MAX_UNZIPPED_PACKAGE_BYTES)
      throw new Error(
        "The deployed package expands to more than 250 MB, Lambda's unzipped size limit. Redeploy was stopped.",
      );
  }
  const chosen = choose(entries.map(({ name }) => name).filter(isFile));
  return entries.map((entry) => {
    const { name, size } = entry;
    if (!chosen.has(name) || !isFile(name) || size > MAX_TEXT_ENTRY_BYTES) return { name };
    const data = unpack(zip, entry);
    if (data === 'too long') throw zipBombError(entry);
    const text = data === 'unreadable' ? undefined : readAsText(data);
    return text === undefined ? { name } : { name, text };
  });
}

function isFile(name: string): boolean {
  return !name.endsWith('/');
}

function zipBombError({ name, size }: PackedEntry): Error {
  return new Error(
    `The deployed package can't be read safely: "${visibleName(name.slice(0, 120))}" expands to more than its declared ${inWords(size)} bytes (a ZIP bomb or a corrupt file). Redeploy was stopped.`,
  );
}

function inWords(count: number): string {
  return count.toLocaleString('en-US');
}
