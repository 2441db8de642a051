import { useEffect } from 'react';
import { useStore } from 'zustand';
import { credentialsStore, savedAccountsStore } from '../../connections/index.ts';
import { interfaceModeStore, whenStoreLoaded } from '../../window/index.ts';

const inFront = '[role="dialog"], [role="alertdialog"], [role="menu"]';

/**
 * Asks on a new installation what the user works with: once buckets are listed, the window is not busy and nothing
 * else is open in it. Whoever had profiles before the program asked this is never asked.
 */
export function useFirstRunPicker(isBusy: boolean): void {
  useEffect(() => {
    if (interfaceModeStore.getState().firstRunComplete) return;
    let isGone = false;
    void startFirstRun(() => isGone);
    return () => {
      isGone = true;
    };
  }, []);

  const isDue = useStore(interfaceModeStore, (state) => !state.firstRunComplete && !state.pickerOpen);
  const hasBuckets = useStore(credentialsStore, ({ buckets }) => buckets.length > 0);
  useEffect(() => {
    if (!isDue || !hasBuckets || isBusy) return;
    const openWhenFree = () => {
      if (document.querySelector(inFront)) timer = setTimeout(openWhenFree, 1000);
      else interfaceModeStore.getState().openPicker();
    };
    let timer = setTimeout(openWhenFree, 400);
    return () => clearTimeout(timer);
  }, [isDue, hasBuckets, isBusy]);
}

/** Finds out whether this is the first run of a new installation, and keeps its version. */
async function startFirstRun(isGone: () => boolean): Promise<void> {
  await Promise.all([whenStoreLoaded(savedAccountsStore), whenStoreLoaded(credentialsStore)]);
  if (isGone()) return;
  const { accessKeyId, hasStoredSecret } = credentialsStore.getState();
  const hasProfiles =
    savedAccountsStore.getState().accounts.length > 0 || accessKeyId !== '' || hasStoredSecret;
  const { reconcileWithExistingProfiles, recordFirstRunBuild } = interfaceModeStore.getState();
  reconcileWithExistingProfiles(hasProfiles);
  recordFirstRunBuild(hasProfiles, hasProfiles ? '' : await api.getAppVersion().catch(() => ''));
}
