import type { CatalogEntry } from '../catalogEntry.ts';

/** A feature as its group's file lists it. */
export type GroupEntry = Omit<CatalogEntry, 'group'>;

/** Gives each of these features what they have in common; what a feature says itself holds. */
export function entriesAt<const Common extends Partial<GroupEntry>>(
  common: Common,
  entries: readonly (Omit<GroupEntry, keyof Common> & Partial<GroupEntry>)[],
): GroupEntry[] {
  return entries.map((entry) => ({ ...common, ...entry }) as GroupEntry);
}
