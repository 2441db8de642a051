import { createStore } from 'zustand';

/** The feature that was asked for and is still to be built, while its notice shows. */
export const notHereYetStore = createStore<{ feature: string | undefined }>()(() => ({ feature: undefined }));

/** Tells the user that this version cannot do it yet. Takes the feature's title, as in "Folder Sync". */
export function tellNotHereYet(feature: string): void {
  notHereYetStore.setState({ feature });
}
