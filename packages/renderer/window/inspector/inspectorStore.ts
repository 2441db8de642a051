import { createStore } from 'zustand';
import { persist } from 'zustand/middleware';
import { confirmDiscardInspectorChanges } from './confirmDiscardInspectorChanges.ts';

const permissionsTabs = ['acl', 'policy', 'pab', 'cors'] as const;
export type PermissionsTab = (typeof permissionsTabs)[number];

export interface RecentObject {
  bucket: string;
  key: string;
  /** In milliseconds since 1970. */
  at: number;
}

/** The object list takes this share of the width at least, and leaves as much to the Inspector. */
export const INSPECTOR_SPLIT_MIN = 0.2;
export const INSPECTOR_SPLIT_MAX = 0.8;
const usualSplit = 0.6;
const recentLimit = 20;

/** What would lose unsaved edits asks first, and answers false when the user kept them and nothing changed. */
interface InspectorState {
  open: boolean;
  setOpen(open: boolean): Promise<boolean>;
  toggleOpen(): Promise<boolean>;
  /** The share of the width that the object list has beside the open Inspector. */
  splitRatio: number;
  setSplitRatio(ratio: number): void;
  selectedObjectKey: string | undefined;
  setSelectedObjectKey(key: string | undefined): Promise<boolean>;
  /** The checked files, which the Inspector sums up. */
  multiSelectKeys: readonly string[];
  setMultiSelectKeys(keys: readonly string[]): void;
  permissionsTab: PermissionsTab;
  setPermissionsTab(tab: PermissionsTab): Promise<boolean>;
  cyclePermissionsTab(): Promise<boolean>;
  paletteOpen: boolean;
  setPaletteOpen(open: boolean): void;
  /** The objects that the user looked at last, the newest first. */
  recentObjects: readonly RecentObject[];
  pushRecent(bucket: string, key: string): void;
  clearRecents(): void;
  /** For a bucket that has nothing left. */
  forgetRecents(bucket: string): void;
}

/** The panel beside the object list, and the command palette; part of it is kept on this device. */
export const inspectorStore = createStore<InspectorState>()(
  persist(
    (set, get) => {
      const change = async (next: Partial<InspectorState>, includePolicy = true): Promise<boolean> => {
        if (!(await confirmDiscardInspectorChanges({ includePolicy }))) return false;
        set(next);
        return true;
      };
      return {
        open: false,
        async setOpen(open) {
          if (!open && get().open) return change({ open });
          set({ open });
          return true;
        },
        toggleOpen: () => get().setOpen(!get().open),
        splitRatio: usualSplit,
        setSplitRatio(ratio) {
          const splitRatio = clampSplit(ratio);
          if (splitRatio !== get().splitRatio) set({ splitRatio });
        },
        selectedObjectKey: undefined,
        // The policy is the bucket's, so its edits stay when another object is selected.
        setSelectedObjectKey: async (selectedObjectKey) =>
          selectedObjectKey === get().selectedObjectKey || change({ selectedObjectKey }, false),
        multiSelectKeys: [],
        setMultiSelectKeys(multiSelectKeys) {
          const shown = new Set(get().multiSelectKeys);
          const isSame =
            shown.size === multiSelectKeys.length && multiSelectKeys.every((key) => shown.has(key));
          if (!isSame) set({ multiSelectKeys });
        },
        permissionsTab: 'acl',
        setPermissionsTab: async (permissionsTab) =>
          permissionsTab === get().permissionsTab || change({ permissionsTab }),
        cyclePermissionsTab() {
          const next = permissionsTabs.indexOf(get().permissionsTab) + 1;
          return get().setPermissionsTab(permissionsTabs[next % permissionsTabs.length]!);
        },
        paletteOpen: false,
        setPaletteOpen(paletteOpen) {
          if (paletteOpen !== get().paletteOpen) set({ paletteOpen });
        },
        recentObjects: [],
        pushRecent(bucket, key) {
          const others = get().recentObjects.filter((one) => one.bucket !== bucket || one.key !== key);
          set({ recentObjects: [{ bucket, key, at: Date.now() }, ...others].slice(0, recentLimit) });
        },
        clearRecents: () => set({ recentObjects: [] }),
        forgetRecents: (bucket) =>
          set(({ recentObjects }) => ({
            recentObjects: recentObjects.filter((recent) => recent.bucket !== bucket),
          })),
      };
    },
    {
      name: 'inspector-store',
      partialize: ({ splitRatio, permissionsTab, recentObjects }) => ({
        splitRatio,
        permissionsTab,
        recentObjects,
      }),
      merge: (stored, current) => {
        const merged = { ...current, ...(stored as Partial<InspectorState> | undefined) };
        return { ...merged, splitRatio: clampSplit(merged.splitRatio) };
      },
    },
  ),
);

function clampSplit(ratio: unknown): number {
  if (typeof ratio !== 'number' || Number.isNaN(ratio)) return usualSplit;
  return Math.min(INSPECTOR_SPLIT_MAX, Math.max(INSPECTOR_SPLIT_MIN, ratio));
}
