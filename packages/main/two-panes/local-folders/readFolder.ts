import type { Dirent } from 'node:fs';
import { opendir } from 'node:fs/promises';
import { sortInPortions } from '../../async/sortInPortions.ts';
import { endOfRequest } from '../../connections/index.ts';

const { compare } = new Intl.Collator();

/** What a folder holds, in the order in which people sort names. Links are not followed. */
export async function readFolder(path: string): Promise<Dirent[]> {
  const entries: Dirent[] = [];
  // Read as a whole, a large folder would hold up this process.
  for await (const entry of await opendir(path, { bufferSize: 1000 })) {
    endOfRequest()?.signal.throwIfAborted();
    entries.push(entry);
  }
  return await sortInPortions(entries, (one, other) => compare(one.name, other.name));
}
