import { createStore } from 'zustand';
import { persist } from 'zustand/middleware';
import { deviceStorage } from '../web-storage/deviceStorage.ts';

/** Where the user is in a tab's account. */
interface BrowseContext {
  selectedBucket: string | null;
  /** The folder in the bucket; empty at its root and without a bucket. */
  currentPath: string;
}

/** A saved account that is open in the window. */
export interface AccountTab extends BrowseContext {
  id: string;
  accountId: string;
}

interface OpenTabsState {
  /** In the order in which they were opened; at most one for each account. */
  tabs: AccountTab[];
  activeTabId: string | null;
  /** Activates the account's tab, a new one if it has none, and answers its id. */
  openTab(accountId: string): string;
  /** When it was the active one, its neighbour is active then. */
  closeTab(id: string): void;
  setActiveTab(id: string | null): void;
  setTabBrowseContext(id: string, bucket: string | null, path: string): void;
  /** Closes the tabs of all accounts but these. */
  pruneOrphanTabs(accountIds: readonly string[]): void;
}

/** The tab to show when this one closes: the one before it, else the one after it. */
export function neighbourOf(tabs: readonly AccountTab[], id: string): AccountTab | undefined {
  const index = tabs.findIndex((tab) => tab.id === id);
  return tabs[index - 1] ?? tabs[index + 1];
}

/** The accounts that are open in tabs. */
export const openTabsStore = createStore<OpenTabsState>()(
  persist(
    (set, get) => ({
      tabs: [],
      activeTabId: null,
      openTab(accountId) {
        const { tabs } = get();
        const open = tabs.find((tab) => tab.accountId === accountId);
        const tab = open ?? { id: crypto.randomUUID(), accountId, selectedBucket: null, currentPath: '' };
        set({ tabs: open ? tabs : [...tabs, tab], activeTabId: tab.id });
        return tab.id;
      },
      closeTab: (id) =>
        set(({ tabs, activeTabId }) => ({
          tabs: tabs.filter((tab) => tab.id !== id),
          activeTabId: activeTabId === id ? (neighbourOf(tabs, id)?.id ?? null) : activeTabId,
        })),
      setActiveTab(id) {
        if (id === null || get().tabs.some((tab) => tab.id === id)) set({ activeTabId: id });
      },
      setTabBrowseContext: (id, selectedBucket, path) =>
        set(({ tabs }) => ({
          tabs: tabs.map((tab) =>
            tab.id === id ? { ...tab, selectedBucket, currentPath: selectedBucket ? path : '' } : tab,
          ),
        })),
      pruneOrphanTabs: (accountIds) =>
        set((state) => {
          const tabs = state.tabs.filter(({ accountId }) => accountIds.includes(accountId));
          const isActive = (tab: AccountTab) => tab.id === state.activeTabId;
          const active = state.tabs.some(isActive) ? (tabs.find(isActive) ?? tabs[0]) : undefined;
          return { tabs, activeTabId: active?.id ?? null };
        }),
    }),
    { name: 'mirelo-open-tabs', storage: deviceStorage(), version: 2 },
  ),
);
