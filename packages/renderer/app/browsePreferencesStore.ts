import { createStore } from 'zustand';
import { persist } from 'zustand/middleware';

interface BrowsePreferences {
  /** For developers: whether Browse says how long each listing request took. */
  showRequestTiming: boolean;
  /** Switches it, and answers what it is now. */
  toggleRequestTiming(): boolean;
}

/** How the user likes the object list, kept on this device. */
export const browsePreferencesStore = createStore<BrowsePreferences>()(
  persist(
    (set, get) => ({
      showRequestTiming: false,
      toggleRequestTiming() {
        set({ showRequestTiming: !get().showRequestTiming });
        return get().showRequestTiming;
      },
    }),
    {
      name: 'mirelo:browse-preferences',
      partialize: ({ showRequestTiming }) => (showRequestTiming ? { showRequestTiming } : {}),
    },
  ),
);
