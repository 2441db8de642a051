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

/** What would lose unsaved edits asks first, and answers false when the user kept them and nothing changed. */
interface InspectorState {
  open: boolean;
  setOpen(open: boolean): Promise<boolean>;
  selectedObjectKey: string | undefined;
  setSelectedObjectKey(key: string | undefined): Promise<boolean>;
  permissionsTab: PermissionsTab;
  setPermissionsTab(tab: PermissionsTab): Promise<boolean>;
  cyclePermissionsTab(): Promise<boolean>;
  paletteOpen: boolean;
  setPaletteOpen(open: boolean): void;
  /** The objects that the user looked at last, the newest first. */
  recentObjects: readonly RecentObject[];
  clearRecents(): void;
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
        selectedObjectKey: undefined,
        // The policy is the bucket's, so its edits stay when another object is selected.
        setSelectedObjectKey: async (selectedObjectKey) =>
          selectedObjectKey === get().selectedObjectKey || change({ selectedObjectKey }, false),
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
        clearRecents: () => set({ recentObjects: [] }),
      };
    },
    {
      name: 'inspector-store',
      partialize: ({ permissionsTab, recentObjects }) => ({ permissionsTab, recentObjects }),
    },
  ),
);
