import { createStore } from 'zustand';
import { findFeature } from '../catalog/findFeature.ts';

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
  tellNotHereYet(findFeature(id, tab)?.title ?? 'This tool');
}
