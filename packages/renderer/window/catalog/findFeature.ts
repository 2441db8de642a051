import type { CatalogEntry } from './catalogEntry.ts';
import { featureCatalog } from './featureCatalog.ts';

/** What the catalogue says of a tool or action, or of one part of it. */
export function findFeature(id: string, tab?: string): CatalogEntry | undefined {
  return (
    featureCatalog.find((entry) => {
      const [tool, part] = namesOf(entry);
      return tool === id && (!tab || part === tab);
    }) ??
    // A part can be asked for as if it were a tool, and some tools have the name of the feature.
    featureCatalog.find((entry) => namesOf(entry)[1] === id || entry.id === id)
  );
}

function namesOf({ target }: CatalogEntry) {
  const tool = 'tool' in target ? target.tool : 'action' in target ? target.action : undefined;
  return [tool, 'tab' in target ? target.tab : undefined];
}
