import { useState } from 'react';
import {
  hasExpired,
  requestProfileAuthentication,
  type SavedAccount,
  savedAccountsStore,
  switchToSavedAccount,
} from '../../connections/index.ts';
import { askToConfirm, useToast } from '../../ui/index.ts';
import { confirmDiscardInspectorChanges } from '../inspector/confirmDiscardInspectorChanges.ts';
import { type BrowseContext, neighbourOf, openTabsStore } from './openTabsStore.ts';

/** What can be done with the tabs. Each switches the session to the tab's account where it must. */
export interface AccountTabs {
  /** The tab whose account is being signed in. */
  switchingTabId: string | undefined;
  activateTab(id: string): Promise<void>;
  openAccount(account: SavedAccount): Promise<void>;
  closeTab(id: string): Promise<void>;
}

/** Works with the tabs, given the place that the window shows now and what shows another. */
export function useAccountTabs(
  place: BrowseContext,
  onActivate: (place: BrowseContext) => void,
): AccountTabs {
  const { push } = useToast();
  const [switchingTabId, setSwitchingTabId] = useState<string>();

  const accountOf = (accountId: string) =>
    savedAccountsStore.getState().accounts.find(({ id }) => id === accountId);

  /** The active tab remembers where the user was. */
  const keepPlace = () => {
    const { activeTabId, setTabBrowseContext } = openTabsStore.getState();
    if (activeTabId) setTabBrowseContext(activeTabId, place.selectedBucket, place.currentPath);
  };

  /** Answers whether the account is signed in now; if not, the user knows why. */
  const signIn = async (account: SavedAccount, tabId: string, refused: string, failed: string) => {
    if (account.id === savedAccountsStore.getState().activeAccountId) return true;
    setSwitchingTabId(tabId);
    try {
      const result = await switchToSavedAccount(account);
      if (!result.success)
        push({ variant: 'error', title: 'Switch failed', message: result.error || refused });
      return result.success;
    } catch (error) {
      const message = (error instanceof Error && error.message) || failed;
      push({ variant: 'error', title: 'Switch error', message });
      return false;
    } finally {
      setSwitchingTabId((current) => (current === tabId ? undefined : current));
    }
  };

  const activateTab = async (id: string) => {
    const { tabs, activeTabId, setActiveTab } = openTabsStore.getState();
    const tab = tabs.find((one) => one.id === id);
    if (!tab || id === switchingTabId) return;
    const account = accountOf(tab.accountId);
    if (!account) {
      const message = 'This tab points to an account that no longer exists.';
      push({ variant: 'error', title: 'Account missing', message });
      return;
    }
    if (hasExpired(account)) {
      requestProfileAuthentication(account.authMethod, account);
      return;
    }
    const isLive = account.id === savedAccountsStore.getState().activeAccountId;
    if (id === activeTabId && isLive) return;
    if (!(await confirmDiscardInspectorChanges())) return;
    if (id !== activeTabId) keepPlace();
    if (!(await signIn(account, id, 'Could not switch account.', 'Unexpected error while switching.')))
      return;
    setActiveTab(id);
    onActivate(tab);
  };

  const openAccount = async (account: SavedAccount) => {
    const { tabs, activeTabId, openTab, closeTab, setActiveTab } = openTabsStore.getState();
    const open = tabs.find(({ accountId }) => accountId === account.id);
    if (open) return await activateTab(open.id);
    if (!(await confirmDiscardInspectorChanges())) return;
    keepPlace();
    const id = openTab(account.id);
    if (await signIn(account, id, 'Could not switch account.', 'Unexpected error while switching.')) {
      onActivate({ selectedBucket: null, currentPath: '' });
    } else {
      closeTab(id);
      setActiveTab(activeTabId);
    }
  };

  const closeTab = async (id: string) => {
    const tab = openTabsStore.getState().tabs.find((one) => one.id === id);
    if (!tab) return;
    const account = accountOf(tab.accountId);
    if (account && !(await askToForget(account))) return;
    const isActive = openTabsStore.getState().activeTabId === id;
    if (isActive && !(await confirmDiscardInspectorChanges())) return;

    const { tabs, closeTab, setActiveTab, setTabBrowseContext } = openTabsStore.getState();
    const neighbour = isActive ? neighbourOf(tabs, id) : undefined;
    closeTab(id);
    savedAccountsStore.getState().removeAccount(tab.accountId);
    const next = neighbour && accountOf(neighbour.accountId);
    if (!next) return;
    const isSignedIn = await signIn(
      next,
      neighbour.id,
      'Could not switch to neighbour tab.',
      'Unexpected error after closing tab.',
    );
    if (isSignedIn) onActivate(neighbour);
    else {
      // A click on it tries again, and finds the place where the user was.
      setActiveTab(null);
      setTabBrowseContext(neighbour.id, neighbour.selectedBucket, neighbour.currentPath);
    }
  };

  return { switchingTabId, activateTab, openAccount, closeTab };
}

function askToForget({ label }: SavedAccount): Promise<boolean> {
  return askToConfirm({
    title: `Forget "${label}"?`,
    message: `Closing this tab also removes the saved account "${label}" from Corvane. To use it again, you will have to add it again.`,
    confirmLabel: 'Close and forget',
  });
}
