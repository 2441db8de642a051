/*
 * Runs the tab strip in a real browser page against the real stores, with only the API answered by
 * fakes. Before each test, the stores are set to three open tabs with account b signed in, and the
 * tests then act by mouse or keyboard. They compare the tabs, the saved accounts and the place
 * shown in the output element, and read from "asked" which sign-ins were requested. Together they
 * cover switching, expiry, opening from the menu, and closing with its confirmation, cancellation
 * and failure.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from 'zustand';
import {
  AccountSwitchOverlay,
  credentialsStore,
  type SavedAccount,
  savedAccountsStore,
} from '../../connections/index.ts';
import { answerApi, answerNoSignIn, expectAccessible } from '../../testing/index.ts';
import { QuestionHost, ToastProvider } from '../../ui/index.ts';
import { openTabsStore, subscribeWindowEvent } from '../../window/index.ts';
import { moveTo, navigationStore } from '../root/navigation.ts';
import { useNavigationRules } from '../root/useNavigationRules.ts';
import { AccountTabsBar } from './AccountTabsBar.tsx';

/**
 * A string name matches any part of the accessible name, so "Account a" finds the tab whether its
 * dot says "Live session" or "Inactive"; tests that care about the dot spell it out.
 */
const tab = (name: string) => page.getByRole('tab', { name });
const button = (name: string) => page.getByRole('button', { name });
const account = (id: string, more: Partial<SavedAccount> = {}): SavedAccount => ({
  id,
  label: `Account ${id}`,
  authMethod: 'accessKey',
  profileName: id,
  region: 'eu-west-1',
  createdAt: '',
  ...more,
});

/** The strip as the window has it, and the place that the user sees below it. */
function Window() {
  // Joins the tabs to the navigation. Without it, switching tabs would not change the place
  // printed below.
  useNavigationRules();
  const { bucket, path } = useStore(navigationStore);
  return (
    <ToastProvider>
      <AccountTabsBar />
      <AccountSwitchOverlay />
      <output>{`${bucket ?? 'no bucket'} ${path}`}</output>
      <QuestionHost />
    </ToastProvider>
  );
}

/**
 * The account ids of the open tabs, from left to right.
 */
const open = () => openTabsStore.getState().tabs.map(({ accountId }) => accountId);
const activeAccount = () => savedAccountsStore.getState().activeAccountId;
/**
 * The profile names for which a sign-in was requested, in order. An empty list proves that an
 * action signed in to nothing.
 */
const asked: string[] = [];

beforeEach(() => {
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
  // Emptied in place, because the fake sign-in below and the tests share this one array.
  asked.length = 0;
  answerApi({
    // Signs in to everything but "refused", with two buckets for each account.
    async loginWithAwsProfile({ profileName }) {
      asked.push(profileName);
      // The one account that fails, for the paths where a new tab or a neighbour cannot be signed
      // in.
      if (profileName === 'refused') return { success: false, error: 'The key does not exist.' };
      return { success: true, buckets: [`${profileName}-photos`, `${profileName}-logs`] };
    },
    async logoutSession() {
      // After the logout, a question about the session status has to find nobody signed in, so
      // that answer is replaced as well.
      const session = { authMethod: null, profileName: null };
      answerApi({ getAwsSessionStatus: async () => ({ success: true, session }) });
      return { success: true, signedOut: true, mode: 'account' };
    },
  });
  // "refused" is saved but has no tab, so the menu can open it as a new one.
  const accounts = [account('a'), account('b'), account('c'), account('refused')];
  const tabs = ['a', 'b', 'c'].map((id) => ({
    id: `tab-${id}`,
    accountId: id,
    selectedBucket: `${id}-photos`,
    currentPath: '2031/',
  }));
  const buckets = ['b-photos', 'b-logs'];
  // The credentials, the active account, the active tab and the place all have to tell the same
  // story, that b is signed in, or the tabs would start out with a switch to make.
  credentialsStore.setState({ accessKeyId: 'AKIA', profileName: 'Account b', buckets });
  savedAccountsStore.setState({ accounts, activeAccountId: 'b' });
  openTabsStore.setState({ tabs, activeTabId: 'tab-b' });
  moveTo('b-photos', '2031/');
  // Vitest runs a function returned from beforeEach after the test, which gives the console back.
  return () => vi.restoreAllMocks();
});

test('each tab brings its account back to where the user was', async () => {
  await render(<Window />);
  await expectAccessible();
  // Moves b away from the place its tab started with, so that the return to "b-logs today/" can
  // only come from what the tab remembered meanwhile.
  moveTo('b-logs', 'today/');
  await tab('Inactive Account a').click();
  await expect.element(page.getByRole('status')).toHaveTextContent('a-photos 2031/');
  await expect.element(tab('Live session Account a')).toHaveAttribute('aria-selected', 'true');
  // A click on the tab that is already active and live does nothing, which is why "a" stands only
  // once in the list at the end.
  await tab('Account a').click();
  await tab('Account b').click();
  await expect.element(page.getByRole('status')).toHaveTextContent('b-logs today/');
  expect(asked).toEqual(['a', 'b']);
});

test('a tab whose session has expired asks to sign in again and switches nothing', async () => {
  // An expiry of 1 is far in the past.
  const expired = account('c', { authMethod: 'cli', expiresAt: 1 });
  savedAccountsStore.setState({ accounts: [account('a'), account('b'), expired] });
  const requests: unknown[] = [];
  const end = subscribeWindowEvent('aws-profile-authenticate', (request) => requests.push(request));
  await render(<Window />);
  await tab('Account c').click();
  // The expiry check comes before anything is awaited in activateTab, so the request has already
  // arrived when the click is done.
  end();
  expect(requests).toEqual([{ method: 'cli', account: expired }]);
  // Account and tab are both still b: the expired tab is not made active in advance.
  expect([activeAccount(), openTabsStore.getState().activeTabId]).toEqual(['b', 'tab-b']);
});

test('opens an account from the menu, once, and closes its tab again when it cannot be signed in', async () => {
  await render(<Window />);
  const choose = async (name: string) => {
    await button('Open account in new tab').click();
    await page.getByRole('menuitem', { name }).click();
  };
  await choose('Account refused');
  // The title and the message of the toast are neighbouring elements, so their texts join without
  // a space.
  await expect.element(page.getByRole('alert')).toHaveTextContent('Switch failedThe key does not exist.');
  await expect.element(tab('Account refused')).not.toBeInTheDocument();
  await expect.element(tab('Account b')).toHaveAttribute('aria-selected', 'true');
  await expect.element(page.getByRole('status')).toHaveTextContent('b-photos 2031/');
  // c already has a tab, so the menu activates that one, and the list below still has three
  // entries.
  await choose('Account c');
  await expect.element(page.getByRole('status')).toHaveTextContent('c-photos 2031/');
  expect(open()).toEqual(['a', 'b', 'c']);
});

test('the keyboard moves between the tabs, and closes one with its account once the user agrees', async () => {
  await render(<Window />);
  await expect.element(tab('Account b')).toHaveAttribute('tabindex', '0');
  document.getElementById('tab-b')!.focus();
  // From b the first arrow leads to c and the second wraps round to a. Delete then acts on the
  // focused tab a, although b is the active one.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}{Delete}');
  await expect.element(page.getByRole('alertdialog')).toHaveAccessibleName('Forget "Account a"?');
  await button('Cancel').click();
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  expect(open()).toEqual(['a', 'b', 'c']);
  // Works only because the cancelled dialog has given the focus back to the tab of a.
  await userEvent.keyboard('{Delete}');
  await button('Close and forget').click();
  await expect.element(tab('Account a')).not.toBeInTheDocument();
  await expect.element(tab('Account b')).toHaveFocus();
  expect(savedAccountsStore.getState().accounts.map(({ id }) => id)).toEqual(['b', 'c', 'refused']);
  // The closed tab was not the active one, so the session of b went on and no sign-in was needed.
  expect(asked).toEqual([]);
});

test('a tab stays with its account when the user calls off the switch that its closing needs', async () => {
  answerNoSignIn();
  await render(<Window />);
  await tab('Account b').click({ button: 'middle' });
  await button('Close and forget').click();
  // By now the user has agreed to forget b, and the switch to its neighbour is under way. Calling
  // it off must leave the tab, the account and the session as they were.
  await page.getByRole('dialog', { name: 'Switching profile...' }).getByRole('button').click();
  await expect.element(tab('Live session Account b')).toHaveAttribute('aria-selected', 'true');
  expect([open(), activeAccount()]).toEqual([['a', 'b', 'c'], 'b']);
  await expect.element(page.getByRole('status')).toHaveTextContent('b-photos 2031/');
});

// In the first two rows a neighbour takes over: the one before b if there is one, otherwise the
// one after it. In the last two nothing can: b is alone, or its neighbour cannot be signed in, and
// the session ends.
test.each([
  { tabs: ['a', 'b', 'c'], next: 'a' },
  { tabs: ['b', 'c'], next: 'c' },
  { tabs: ['b'], next: null },
  { tabs: ['refused', 'b'], next: null },
])(
  'closing the active one of the tabs $tabs with the middle button leads to $next',
  async ({ tabs, next }) => {
    // setState merges, so tab-b stays active and the store keeps its methods. The fake sign-in
    // lists "-photos" first, so a "-logs" bucket on screen must come from the tab's memory.
    openTabsStore.setState((state) => ({
      tabs: tabs.map((id) => ({
        ...state.tabs[0]!,
        id: `tab-${id}`,
        accountId: id,
        selectedBucket: `${id}-logs`,
      })),
    }));
    await render(<Window />);
    await tab('Account b').click({ button: 'middle' });
    const warning = page.getByRole('alertdialog').getByText('Active transfers, syncs, and scans will stop.');
    // Waits for the dialog first, since elements() on the next line looks once and does not retry.
    await expect.element(button('Close and forget')).toBeVisible();
    // Only closing the sole tab is announced as a logout. The question is asked before any switch
    // is tried, so the row with "refused" shows no warning.
    expect(warning.elements()).toHaveLength(tabs.length === 1 ? 1 : 0);
    await button('Close and forget').click();
    await expect
      .element(page.getByRole('status'))
      .toHaveTextContent(next ? `${next}-logs 2031/` : 'no bucket');
    expect([activeAccount(), credentialsStore.getState().accessKeyId === '']).toEqual([next, next === null]);
    // The arrays must also agree in length, which proves that the tab of b is gone and the others
    // kept their places.
    expect(openTabsStore.getState()).toMatchObject({
      activeTabId: next && `tab-${next}`,
      tabs: tabs
        .filter((id) => id !== 'b')
        .map((id) => ({ selectedBucket: `${id}-logs`, currentPath: '2031/' })),
    });
  },
);
