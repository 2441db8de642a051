import type { Details, Listing } from '../messages.ts';

/** Something in a folder. It stays the same object while the folder is shown, also when it is read anew. */
export interface Entry {
  readonly name: string;
  readonly isFolder: boolean;
  readonly isHidden: boolean;
  /** Unknown until asked for; null when the system does not tell. */
  details?: Details | null;
  /** The details belong to the latest look at the folder. */
  isRead?: boolean;
}

export interface Order {
  by: 'name' | 'size' | 'modified';
  descending: boolean;
}

/** The entries of a listing, with those known from `before` kept. */
export function entriesOf(
  { folders, files, hidden }: Extract<Listing, { state: 'listed' }>,
  before: readonly Entry[] = [],
): Entry[] {
  const known = new Map(before.map((entry) => [entry.name, entry]));
  const hiddenNames = new Set(hidden);
  const entry = (name: string, isFolder: boolean): Entry => {
    const same = known.get(name);
    if (same?.isFolder !== isFolder) return { name, isFolder, isHidden: hiddenNames.has(name) };
    same.isRead = false;
    return same;
  };
  return [...folders.map((name) => entry(name, true)), ...files.map((name) => entry(name, false))];
}

/** The entries that are to be seen: files of the wanted types, hidden ones only on demand. */
export function visibleEntries(
  entries: readonly Entry[],
  { extensions, showHidden }: { extensions: readonly string[]; showHidden: boolean },
): Entry[] {
  const endings = extensions.includes('*')
    ? []
    : extensions.map((extension) => `.${extension.toLowerCase()}`);
  const isWanted = ({ name, isFolder }: Entry) => {
    if (isFolder || endings.length === 0) return true;
    const lowerCase = name.toLowerCase();
    return endings.some((ending) => lowerCase.endsWith(ending));
  };
  return entries.filter((entry) => (showHidden || !entry.isHidden) && isWanted(entry));
}

// Numbers count by their value; names that differ only in case or accents keep a steady order.
const names = new Intl.Collator(undefined, { numeric: true });

/** What is hidden comes last, folders come first, then it goes in the wanted order; what is equal goes by name. */
export function sortEntries(entries: readonly Entry[], { by, descending }: Order): Entry[] {
  const direction = descending ? -1 : 1;
  return entries.toSorted((a, b) => {
    if (a.isHidden !== b.isHidden) return a.isHidden ? 1 : -1;
    if (a.isFolder !== b.isFolder) return a.isFolder ? -1 : 1;
    // The size of a folder says nothing about what it holds.
    const difference = by === 'name' || (by === 'size' && a.isFolder) ? 0 : detailOf(a, by) - detailOf(b, by);
    return direction * (difference || names.compare(a.name, b.name));
  });
}

function detailOf({ details }: Entry, by: 'size' | 'modified'): number {
  return details ? details[by] : -1;
}

/**
 * The place of the entry that typed letters lead to, or -1. The same letter again and again walks through all that
 * begin with it; otherwise the search begins at `from`, so that a longer text can stay where it is.
 */
export function findTyped(entries: readonly Entry[], typed: string, from: number): number {
  const text = typed.toLowerCase();
  const isRepeated = text.length > 1 && text === text[0]!.repeat(text.length);
  const wanted = isRepeated ? text[0]! : text;
  const start = from + (wanted.length === 1 ? 1 : 0);
  for (let step = 0; step < entries.length; step++) {
    const index = (start + step) % entries.length;
    if (entries[index]!.name.toLowerCase().startsWith(wanted)) return index;
  }
  return -1;
}
