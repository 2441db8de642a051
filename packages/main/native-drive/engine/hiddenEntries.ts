import { type HiddenEntry, systemFile } from '../items/itemsFromListing.ts';

/** The entries of a folder that this computer cannot show. */
export interface HiddenEntries {
  count: number;
  sample?: HiddenEntry;
}

/** Counts those of one more page; nobody misses the files of a system. */
export function addHidden(hidden: HiddenEntries, entries: readonly HiddenEntry[]): void {
  for (const entry of entries) {
    if (entry.reason === systemFile) continue;
    hidden.count++;
    hidden.sample ??= entry;
  }
}
