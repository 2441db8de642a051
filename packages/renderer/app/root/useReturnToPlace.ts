import { useEffect } from 'react';
import { createStore, useStore } from 'zustand';
import { persist } from 'zustand/middleware';
import { credentialsStore, savedAccountsStore } from '../../connections/index.ts';
import { deviceStorage } from '../../web-storage/deviceStorage.ts';
import { currentProfileKey, moveTo, navigationStore, type Place } from './navigation.ts';

/** Where the user was last without a saved account, whose tab would know it. */
const lastPlaceStore = createStore<Place>()(
  persist((): Place => ({ profileKey: undefined, bucket: undefined, path: '' }), {
    name: 'mirelo:last-place',
    storage: deviceStorage(),
  }),
);

/** Brings the user back to the folder that was open when the window was closed. */
export function useReturnToPlace(): void {
  const hasBuckets = useStore(credentialsStore, (state) => state.buckets.length > 0);
  const hasTab = useStore(savedAccountsStore, (state) => state.activeAccountId !== null);
  useEffect(() => {
    if (!hasBuckets || hasTab) return;
    const { profileKey, bucket, path } = lastPlaceStore.getState();
    const isOpen = navigationStore.getState().bucket !== undefined;
    if (!isOpen && bucket !== undefined && profileKey === currentProfileKey()) moveTo(bucket, path);
    return navigationStore.subscribe(({ profileKey, bucket, path }) =>
      lastPlaceStore.setState({ profileKey, bucket, path }),
    );
  }, [hasBuckets, hasTab]);
}
