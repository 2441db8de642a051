import { useEffect } from 'react';
import { useStore } from 'zustand';
import { credentialsStore, savedAccountsStore } from '../../connections/index.ts';
import { openTabsStore } from '../account-tabs/openTabsStore.ts';
import { recallLastLocation } from './locationMemory.ts';
import { currentProfileKey, moveTo, navigationStore } from './navigation.ts';

/** Keeps the place in the window, the connection and the account tabs in step with each other. */
export function useNavigationRules(): void {
  const { bucket, path, profileKey } = useStore(navigationStore);
  const buckets = useStore(credentialsStore, (state) => state.buckets);
  const connection = useStore(credentialsStore, currentProfileKey);
  const accounts = useStore(savedAccountsStore, (state) => state.accounts);
  const activeAccount = useStore(savedAccountsStore, (state) => state.activeAccountId);
  const activeTab = useStore(openTabsStore, (state) => state.activeTabId);

  useEffect(() => {
    if (bucket === undefined) return;
    if (!buckets.includes(bucket)) moveTo(undefined);
    else if (profileKey !== connection) moveTo(bucket, recallLastLocation(connection, bucket));
  }, [bucket, buckets, profileKey, connection]);

  useEffect(() => {
    if (savedAccountsStore.persist.hasHydrated())
      openTabsStore.getState().pruneOrphanTabs(accounts.map(({ id }) => id));
  }, [accounts]);

  useEffect(() => {
    if (activeTab) openTabsStore.getState().setTabBrowseContext(activeTab, bucket ?? null, path);
  }, [activeTab, bucket, path]);

  // Activates the account's tab, or opens one for it.
  useEffect(() => {
    if (activeAccount) openTabsStore.getState().openTab(activeAccount);
  }, [activeAccount]);
}
