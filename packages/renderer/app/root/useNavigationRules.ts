import { useEffect } from 'react';
import { useStore } from 'zustand';
import { credentialsStore, savedAccountsStore } from '../../connections/index.ts';
import { forgetUnlisted, isOpenedUnlisted, unlistedBucketsStore } from '../../objects/index.ts';
import { openTabsStore } from '../../window/index.ts';
import { recallLastLocation } from './locationMemory.ts';
import { currentProfileKey, moveTo, navigationStore } from './navigation.ts';

/** Keeps the place in the window, the connection and the account tabs in step with each other. */
export function useNavigationRules(): void {
  const bucket = useStore(navigationStore, (state) => state.bucket);
  const profileKey = useStore(navigationStore, (state) => state.profileKey);
  const buckets = useStore(credentialsStore, (state) => state.buckets);
  const connection = useStore(credentialsStore, currentProfileKey);
  const unlisted = useStore(unlistedBucketsStore, (state) => state.opened);
  const accounts = useStore(savedAccountsStore, (state) => state.accounts);
  const activeAccount = useStore(savedAccountsStore, (state) => state.activeAccountId);
  // At the start the account of the last time is known before it is signed in.
  const isSignedIn = buckets !== credentialsStore.getInitialState().buckets;
  const signedInAccount = isSignedIn ? activeAccount : null;

  useEffect(() => {
    if (savedAccountsStore.persist.hasHydrated())
      openTabsStore.getState().pruneOrphanTabs(accounts.map(({ id }) => id));
  }, [accounts]);

  // Activates the account's tab, or opens one for it, and goes back to where the user was in it.
  useEffect(() => {
    if (!signedInAccount) return;
    const place = navigationStore.getState();
    const { tabs, activeTabId, openTab } = openTabsStore.getState();
    const isNewTab = !tabs.some(({ accountId }) => accountId === signedInAccount);
    const id = openTab(signedInAccount);
    // The connection was in use already and has been saved now: the user stays.
    if (isNewTab && activeTabId === null && place.profileKey === currentProfileKey())
      return moveTo(place.bucket, place.path);
    const { selectedBucket, currentPath } = openTabsStore.getState().tabs.find((tab) => tab.id === id)!;
    moveTo(selectedBucket ?? undefined, currentPath);
  }, [signedInAccount]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the effect before this one may just have moved elsewhere
  useEffect(() => {
    const place = navigationStore.getState();
    if (place.bucket === undefined) return;
    const isListed = buckets.includes(place.bucket);
    if (isListed) forgetUnlisted(place.bucket);
    if (!isListed && !isOpenedUnlisted(place.bucket)) moveTo(undefined);
    else if (place.profileKey !== connection)
      moveTo(place.bucket, recallLastLocation(connection, place.bucket));
  }, [bucket, buckets, unlisted, profileKey, connection]);
}
