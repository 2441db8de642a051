import { createStore } from 'zustand';

interface SoughtItem {
  bucketName: string;
  /** The whole key of an object, or a folder's prefix. */
  key: string;
  /** The user asked to see it: what is selected or filtered in its folder gives way. */
  isAskedFor: boolean;
}

/** What the object list selects and scrolls to as soon as it shows it. Leaving its folder forgets it. */
export const soughtItemStore = createStore<{ item: SoughtItem | undefined }>()(() => ({ item: undefined }));

/** Has the object list show where an item is, once its folder is open. */
export function seekItem(item: SoughtItem): void {
  soughtItemStore.setState({ item });
}
