import { createStore } from 'zustand';
import { persist } from 'zustand/middleware';
import { deviceStorage } from '../../web-storage/deviceStorage.ts';
import type { AccessSetting } from './accessEditsStore.ts';
import { confirmDiscardInspectorChanges } from './confirmDiscardInspectorChanges.ts';
import { clampRatio, type RatioName, ratiosOf } from './ratios.ts';

const permissionsTabs = ['acl', 'policy', 'pab', 'cors'] as const satisfies AccessSetting[];
export type PermissionsTab = (typeof permissionsTabs)[number];

export interface RecentObject {
  bucket: string;
  key: string;
  /** In milliseconds since 1970. */
  at: number;
}

/** A policy that a bucket has had. */
interface PolicySnapshot {
  bucket: string;
  /** Of the server that has the bucket; none at AWS. */
  endpoint?: string | undefined;
  text: string;
  /** The length of the text. */
  bytes: number;
  /** In milliseconds since 1970. */
  at: number;
}

/** Of all buckets together. */
const POLICY_HISTORY_LIMIT = 10;
const recentLimit = 20;

/** What would lose unsaved edits asks first, and answers false when the user kept them and nothing changed. */
interface InspectorState {
  open: boolean;
  setOpen(open: boolean): Promise<boolean>;
  toggleOpen(): Promise<boolean>;
  /** The share of the width that the object list has beside the open Inspector. */
  splitRatio: number;
  setSplitRatio(ratio: number): void;
  /** The object list's share of the width while the bucket's policy has the Inspector for itself. */
  policySplitRatio: number;
  setPolicySplitRatio(ratio: number): void;
  selectedObjectKey: string | undefined;
  setSelectedObjectKey(key: string | undefined): Promise<boolean>;
  /** The checked files, which the Inspector sums up. */
  multiSelectKeys: readonly string[];
  setMultiSelectKeys(keys: readonly string[]): void;
  permissionsTab: PermissionsTab;
  setPermissionsTab(tab: PermissionsTab): Promise<boolean>;
  cyclePermissionsTab(): Promise<boolean>;
  objectPermissionsSplitRatio: number;
  setObjectPermissionsSplitRatio(ratio: number): void;
  /** The bucket's policy has the Inspector for itself, with what is known of the bucket, or a card in it. */
  policyLayout: 'stack' | 'side-by-side';
  togglePolicyLayout(): void;
  policyWorkspaceRatio: number;
  setPolicyWorkspaceRatio(ratio: number): void;
  /** The newest first. */
  policyHistory: readonly PolicySnapshot[];
  pushPolicySnapshot(snapshot: Pick<PolicySnapshot, 'bucket' | 'endpoint' | 'text'>): void;
  clearPolicyHistory(place?: Pick<PolicySnapshot, 'bucket' | 'endpoint'>): void;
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
      const setRatio = (name: RatioName) => (ratio: number) => {
        const share = clampRatio(name, ratio);
        if (share !== get()[name]) set({ [name]: share });
      };
      return {
        ...ratiosOf({}),
        open: false,
        async setOpen(open) {
          if (!open && get().open) return change({ open });
          set({ open });
          return true;
        },
        toggleOpen: () => get().setOpen(!get().open),
        setSplitRatio: setRatio('splitRatio'),
        setPolicySplitRatio: setRatio('policySplitRatio'),
        setObjectPermissionsSplitRatio: setRatio('objectPermissionsSplitRatio'),
        policyLayout: 'stack',
        togglePolicyLayout: () =>
          set(({ policyLayout }) => ({ policyLayout: policyLayout === 'stack' ? 'side-by-side' : 'stack' })),
        setPolicyWorkspaceRatio: setRatio('policyWorkspaceRatio'),
        policyHistory: [],
        pushPolicySnapshot({ bucket, endpoint, text }) {
          const { policyHistory } = get();
          const [newest] = policyHistory;
          if (!text.trim() || (newest?.text === text && isOf({ bucket, endpoint })(newest))) return;
          const snapshot = { bucket, endpoint, text, bytes: text.length, at: Date.now() };
          set({ policyHistory: [snapshot, ...policyHistory].slice(0, POLICY_HISTORY_LIMIT) });
        },
        clearPolicyHistory: (place) =>
          set(({ policyHistory }) => ({
            policyHistory: place ? policyHistory.filter((snapshot) => !isOf(place)(snapshot)) : [],
          })),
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
          permissionsTab === get().permissionsTab || change({ permissionsTab }, permissionsTab !== 'policy'),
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
      storage: deviceStorage(),
      partialize: (state) => {
        const { permissionsTab, policyLayout, policyHistory, recentObjects } = state;
        return { ...ratiosOf(state), permissionsTab, policyLayout, policyHistory, recentObjects };
      },
      merge: (stored, current) => {
        const merged = { ...current, ...(stored as Partial<InspectorState> | undefined) };
        return { ...merged, ...ratiosOf(merged) };
      },
    },
  ),
);

const isOf =
  ({ bucket, endpoint }: Pick<PolicySnapshot, 'bucket' | 'endpoint'>) =>
  (snapshot: PolicySnapshot) =>
    snapshot.bucket === bucket && snapshot.endpoint === endpoint;
