import { createStore } from 'zustand';
import { persist } from 'zustand/middleware';
import { deviceStorage } from '../web-storage/deviceStorage.ts';

/** One growing list, or pages with Previous and Next. */
export type ListMode = 'continuous' | 'paged';
export type ViewMode = 'list' | 'gallery';

interface BrowsePreferences {
  listMode: ListMode;
  setListMode(mode: ListMode): void;
  /** The buckets that are shown as a gallery; all others are lists. */
  viewModeByBucket: Readonly<Record<string, 'gallery'>>;
  setViewMode(bucket: string, mode: ViewMode): void;
  /** For developers: whether Browse says how long each listing request took. */
  showRequestTiming: boolean;
  /** Switches it, and answers what it is now. */
  toggleRequestTiming(): boolean;
}

/** How the user likes the object list, kept on this device. */
export const browsePreferencesStore = createStore<BrowsePreferences>()(
  persist(
    (set, get) => ({
      listMode: 'continuous',
      setListMode: (mode) => set({ listMode: mode === 'paged' ? 'paged' : 'continuous' }),
      viewModeByBucket: {},
      setViewMode(bucket, mode) {
        if (!bucket) return;
        const { [bucket]: _, ...others } = get().viewModeByBucket;
        set({ viewModeByBucket: mode === 'gallery' ? { ...others, [bucket]: 'gallery' } : others });
      },
      showRequestTiming: false,
      toggleRequestTiming() {
        set({ showRequestTiming: !get().showRequestTiming });
        return get().showRequestTiming;
      },
    }),
    {
      name: 'mirelo:browse-preferences',
      storage: deviceStorage(),
      partialize: ({ listMode, viewModeByBucket, showRequestTiming }) => ({
        listMode,
        viewModeByBucket,
        ...(showRequestTiming && { showRequestTiming }),
      }),
    },
  ),
);

/** How a bucket is shown. */
export function bucketViewMode(modes: BrowsePreferences['viewModeByBucket'], bucket: string): ViewMode {
  return Object.hasOwn(modes, bucket) && modes[bucket] === 'gallery' ? 'gallery' : 'list';
}
