/*
 * Holds the user's wish to see all accounts' buckets and works out from it, the workspace mode and
 * the number of saved accounts whether the view is on. That result decides whether
 * `useUnifiedBuckets` reads the other accounts. Opening a bucket may first switch the account, and
 * only then does the sidebar's own selection take over.
 */
import { useState } from 'react';
import { useStore } from 'zustand';
import {
  type SavedAccount,
  savedAccountsStore,
  switchToSavedAccount,
  useProfileSwitch,
} from '../../connections/index.ts';
import { useSingleFlight } from '../../requests/index.ts';
import { useToast } from '../../ui/index.ts';
import { useTranslation, type WorkspaceMode } from '../../window/index.ts';
import { useUnifiedBuckets } from './useUnifiedBuckets.ts';

interface Sidebar {
  isOpen: boolean;
  viewMode: WorkspaceMode;
  onSelectBucket: (bucket: string) => void;
  onViewModeChange: (mode: WorkspaceMode) => void;
  /** Reads the buckets of the active connection again. */
  refresh: () => void;
}

export type AllAccountsView = ReturnType<typeof useAllAccountsView>;

/** The view of all saved accounts' buckets, which the user can turn on in the sidebar while he browses. */
export function useAllAccountsView({ isOpen, viewMode, onSelectBucket, onViewModeChange, refresh }: Sidebar) {
  const { t } = useTranslation();
  const { push } = useToast();
  const [isWanted, setIsWanted] = useState(false);
  const runSwitch = useProfileSwitch({
    refused: t('sidebar.toast.switchFailed'),
    refusedOtherwise: t('sidebar.toast.switchFailedMessage'),
    failed: t('sidebar.toast.switchError'),
    failedOtherwise: t('sidebar.toast.switchErrorMessage'),
  });
  const hasSeveral = useStore(savedAccountsStore, ({ accounts }) => accounts.length > 1);
  const isBrowsing = viewMode === 'browse';
  // The wish outlives a change of mode: whoever leaves browsing with the view on finds it on again
  // when he comes back. A closed sidebar does not turn it off, but stops the reading below.
  const isOn = isWanted && isBrowsing && hasSeveral;
  const buckets = useUnifiedBuckets(isOn && isOpen, refresh);

  const toggle = () => {
    if (!hasSeveral)
      return push({
        title: t('sidebar.toast.addAccount'),
        message: t('sidebar.toast.addAccountMessage'),
      });
    // Negates what is seen, not the wish. In another mode with the wish still set, `isOn` is
    // false, so the click keeps the wish and goes to browsing instead of dropping it.
    setIsWanted(!isOn);
    // In another view the list would not be seen.
    if (!isBrowsing) onViewModeChange('browse');
  };

  const { run: openBucket } = useSingleFlight(async (bucket: string, account: SavedAccount) => {
    // Read from the store at the time of the call, so that an account switched since the last
    // render counts.
    if (account.id !== savedAccountsStore.getState().activeAccountId) {
      // The bucket is selected only after the switch has succeeded, since its name would otherwise
      // be looked up under the previous account. If the switch fails, the view stays on and
      // nothing is selected.
      if (!(await runSwitch(() => switchToSavedAccount(account)))) return;
      setIsWanted(false);
    }
    onSelectBucket(bucket);
  });

  return { ...buckets, isOn, isOffered: isBrowsing && hasSeveral, toggle, openBucket };
}
