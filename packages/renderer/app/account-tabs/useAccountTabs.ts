/*
 * Ties the open tabs to the signed-in session: activating, opening or closing a tab may first have
 * to sign in to another account. All three go through signIn, which reports one of three outcomes
 * and shows the error itself, so callers only decide what becomes of the tab. The stores are read
 * with getState at the moment of use, not from a render, because they can change while a sign-in
 * or a question is pending. Tabs and accounts are changed for good only once the outcome is known;
 * a tab opened for a failed sign-in is taken away again.
 */
import { useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import {
  hasExpired,
  requestProfileAuthentication,
  type SavedAccount,
  savedAccountsStore,
  signOut,
  switchToSavedAccount,
} from '../../connections/index.ts';
import { askToConfirm, useToast } from '../../ui/index.ts';
import { confirmDiscardInspectorChanges, neighbourOf, openTabsStore } from '../../window/index.ts';

/**
 * What can be done with the tabs. Each switches the session to the tab's account where it must; the window then goes to
 * the place that the tab remembers.
 */
interface AccountTabs {
  /** The tab whose account is being signed in. */
  switchingTabId: string | undefined;
  activateTab(id: string): Promise<void>;
  /**
   * An account has at most one tab here: if it is already open, that tab is activated.
   */
  openAccount(account: SavedAccount): Promise<void>;
  /**
   * Also forgets the saved account, after asking. The promise resolves without a change if the
   * user declines.
   */
  closeTab(id: string): Promise<void>;
}

export function useAccountTabs(): AccountTabs {
  const { push } = useToast();
  const [switchingTabId, setSwitchingTabId] = useState<string>();

  const accountOf = (accountId: string) =>
    savedAccountsStore.getState().accounts.find(({ id }) => id === accountId);

  /** Whether the account is signed in, and no other is about to take its place. */
  const isLive = ({ id }: SavedAccount) =>
    switchingTabId === undefined && id === savedAccountsStore.getState().activeAccountId;

  /** If the account cannot be signed in, the user knows why. */
  const signIn = async (
    account: SavedAccount,
    tabId: string,
    refused = 'Could not switch account.',
    failed = 'Unexpected error while switching.',
  ): Promise<'signed-in' | 'stayed' | 'failed'> => {
    // No request for an account that is already in use.
    if (isLive(account)) return 'signed-in';
    setSwitchingTabId(tabId);
    try {
      const result = await switchToSavedAccount(account);
      if (result.success) return 'signed-in';
      // The user called the switch off and knows it, so there is no toast.
      if (result.hasStayed) return 'stayed';
      push({ variant: 'error', title: 'Switch failed', message: result.error || refused });
      return 'failed';
    } catch (error) {
      push({ variant: 'error', title: 'Switch error', message: messageOf(error, failed) });
      return 'failed';
    } finally {
      // Clears only its own mark. If the user has clicked tab c while a was still signing in, the
      // end of a must not remove the spinner from c.
      setSwitchingTabId((current) => (current === tabId ? undefined : current));
    }
  };

  const activateTab = async (id: string) => {
    const { tabs, activeTabId, setActiveTab } = openTabsStore.getState();
    const tab = tabs.find((one) => one.id === id);
    // A second click on a tab that is still signing in must not start another sign-in.
    if (!tab || id === switchingTabId) return;
    const account = accountOf(tab.accountId);
    if (!account) {
      const message = 'This tab points to an account that no longer exists.';
      push({ variant: 'error', title: 'Account missing', message });
      return;
    }
    // Checked before signIn, so an expired account leads to the sign-in request while the current
    // session and tab stay.
    if (hasExpired(account)) {
      requestProfileAuthentication(account.authMethod, account);
      return;
    }
    // Being the active tab is not enough: if its account is not the live one, the click signs in
    // again.
    if (id === activeTabId && isLive(account)) return;
    if ((await signIn(account, id)) === 'signed-in') setActiveTab(id);
  };

  const openAccount = async (account: SavedAccount) => {
    const { tabs, activeTabId, openTab, closeTab, setActiveTab } = openTabsStore.getState();
    const open = tabs.find(({ accountId }) => accountId === account.id);
    if (open) return await activateTab(open.id);
    // The tab exists before the sign-in, so that it can show the spinner. If the sign-in fails or
    // is called off, it is removed and the earlier tab becomes active again.
    const id = openTab(account.id);
    if ((await signIn(account, id)) === 'signed-in') return;
    // This is the store's closeTab, not the one below: it asks nothing, and the account stays
    // saved.
    closeTab(id);
    setActiveTab(activeTabId);
  };

  /** Nobody stays signed in to an account that the user has forgotten. */
  const endSession = async () => {
    try {
      await signOut();
    } catch (error) {
      // The tab and the account are already gone by now, so a failed logout is reported and not
      // thrown.
      const message = messageOf(error, 'Could not stop the active session. Please retry.');
      push({ variant: 'error', title: 'Logout Failed', message });
    }
  };

  const closeTab = async (id: string) => {
    const open = openTabsStore.getState().tabs;
    const tab = open.find((one) => one.id === id);
    if (!tab) return;
    const account = accountOf(tab.accountId);
    // Without another tab to go to, this is a logout.
    const endsSession = account !== undefined && isLive(account) && open.length === 1;
    // A tab whose account no longer exists has nothing to forget and closes without this question.
    if (account && !(await askToForget(account, endsSession))) return;
    // Read again, since tabs may have been opened or closed while the question was on screen.
    const { tabs, activeTabId, closeTab, setActiveTab } = openTabsStore.getState();
    // Found while the closing tab is still in the list, as its position is what defines a
    // neighbour.
    const neighbour = neighbourOf(tabs, id);
    const next = neighbour && accountOf(neighbour.accountId);
    if (activeTabId === id && next) {
      const [refused, failed] = ['Could not switch to neighbour tab.', 'Unexpected error after closing tab.'];
      const outcome = await signIn(next, neighbour.id, refused, failed);
      // Nothing has been removed yet, so leaving here keeps both the tab and its account.
      if (outcome === 'stayed') return;
      // After a failure, a click on the tab retries.
      setActiveTab(outcome === 'signed-in' ? neighbour.id : null);
    } else if (activeTabId === id && !(await confirmDiscardInspectorChanges())) return;

    // Read after the switch and before the removal. If the neighbour was signed in, the active
    // account is now the neighbour's and the session lives on. If there was none or it failed, it
    // is still the closed tab's account, and the last line signs out.
    const { activeAccountId, removeAccount } = savedAccountsStore.getState();
    closeTab(id);
    removeAccount(tab.accountId);
    // The element that had the focus goes away with the tab, so keyboard users continue from the
    // neighbour.
    if (neighbour) document.getElementById(neighbour.id)?.focus();
    if (tab.accountId === activeAccountId) await endSession();
  };

  return { switchingTabId, activateTab, openAccount, closeTab };
}

/**
 * Resolves to whether the user agreed. The warning about running work is added only when closing
 * means a logout.
 */
function askToForget({ label }: SavedAccount, endsSession: boolean): Promise<boolean> {
  const loss = `Closing this tab also removes the saved account "${label}" from Corvane. To use it again, you will have to add it again.`;
  return askToConfirm({
    title: `Forget "${label}"?`,
    message: endsSession ? `${loss} Active transfers, syncs, and scans will stop.` : loss,
    confirmLabel: 'Close and forget',
  });
}
