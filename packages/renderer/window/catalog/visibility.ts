import { type InterfaceMode, isAreaVisible } from '../interface-mode/visibility.ts';
import { catalogEntryAreas } from './areas.ts';
import type { CatalogEntry, UseCaseId } from './catalogEntry.ts';

/** Whether the feature serves anything that the user works with. */
export function isCatalogEntryVisible(state: InterfaceMode, entry: Pick<CatalogEntry, 'target'>): boolean {
  return catalogEntryAreas(entry).some((area) => isAreaVisible(state, area));
}

/** The area to reveal so that a hidden feature shows; "everything" when it belongs to several. */
export function hiddenAreaOfEntry(
  state: InterfaceMode,
  entry: Pick<CatalogEntry, 'target'>,
): UseCaseId | 'everything' | undefined {
  if (isCatalogEntryVisible(state, entry)) return undefined;
  const [area, ...others] = catalogEntryAreas(entry).filter((id) => id !== 'core');
  return area && others.length === 0 ? area : 'everything';
}
