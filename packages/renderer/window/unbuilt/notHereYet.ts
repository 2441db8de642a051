import { createStore } from 'zustand';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';
import { featureCatalog } from '../catalog/featureCatalog.ts';

/** The notice that a feature is still to be built. The feature stays while the notice fades. */
export const notHereYetStore = createStore<{ isOpen: boolean; feature: string }>()(() => ({
  isOpen: false,
  feature: '',
}));

/** Tells the user that this version cannot do it yet. Takes the feature's title, as in "Folder Sync". */
export function tellNotHereYet(feature: string): void {
  notHereYetStore.setState({ isOpen: true, feature });
}

/** Tells it of a tool or action, or of one part of it, by the catalogue's title. */
export function tellUnbuilt(id: string, tab?: string): void {
  const entry =
    featureCatalog.find((entry) => {
      const [tool, part] = namesOf(entry);
      return tool === id && (!tab || part === tab);
    }) ??
    // A part can be asked for as if it were a tool.
    featureCatalog.find((entry) => namesOf(entry)[1] === id);
  tellNotHereYet(entry?.title ?? 'This tool');
}

function namesOf({ target }: CatalogEntry) {
  const tool = 'tool' in target ? target.tool : 'action' in target ? target.action : undefined;
  return [tool, 'tab' in target ? target.tab : undefined];
}
