/*
 * Browser tests for the list of saved accounts, from the empty list to a removal. The stores are
 * filled directly, while the API answers saving and activating with failures that the page has to
 * tell. The first test is one long story whose steps build on each other, so their order matters.
 * The second covers a switch that the user calls off.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { leftWorkStore, type SavedAccount, savedAccountsStore } from '../../connections/index.ts';
import { answerApi, editPolicy, expectAccessible, inWindow } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { SavedAccountsSection } from './SavedAccountsSection.tsx';

/**
 * Exact, since "Save" would otherwise match "Save Current" as well.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const nas: SavedAccount = {
  id: 'nas',
  label: 'NAS',
  authMethod: 'accessKey',
  accessKeyId: 'AKIANAS',
  endpointUrl: 'https://nas.example:9000',
  region: 'us-east-1',
  createdAt: '',
};
/**
 * Without an `endpointUrl`, this one is described by its region instead of a server.
 */
const work: SavedAccount = { ...nas, id: 'work', label: 'Work', authMethod: 'sso', endpointUrl: undefined };

test('names the session before it is saved, tells why a switch failed, and asks before an account is forgotten', async () => {
  // Read anew at each save, so setting it to `false` later lets the same removal succeed.
  let isFull = true;
  answerApi({
    secureStoreGetAccounts: async () => ({ success: true, accounts: [] }),
    secureStoreSaveAccounts: async () =>
      isFull
        ? { success: false, error: 'The disk is full.' }
        : { success: true, storage: { available: true, persistence: 'os-protected', backend: 'test' } },
    getAwsSessionStatus: async () => ({ success: true, session: null }),
    secureStoreActivateAccount: async () => ({ success: false, error: 'These keys do not work.' }),
  });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Loading has to be over before the state is set by hand, or it could still replace the accounts
  // put there.
  await savedAccountsStore.persist.rehydrate();
  savedAccountsStore.setState({ accounts: [], activeAccountId: null });
  await render(inWindow(<SavedAccountsSection />));
  await expect.element(page.getByText('No saved accounts.')).toBeVisible();
  await expect.element(page.getByText('No credentials')).toBeVisible();
  await button('Save Current').click();
  // The label is still empty, so the form must show its fault instead of saving.
  await button('Save').click();
  await expect.element(page.getByText('Label is required')).toBeVisible();
  await expectAccessible();
  await button('Cancel').click();

  savedAccountsStore.setState({ accounts: [work, nas], activeAccountId: 'work' });
  await expect.element(button('Switch to Work')).toBeDisabled();
  await button('Switch to NAS').click();
  await expect.element(page.getByText('These keys do not work.')).toBeVisible();
  await expectAccessible();

  leftWorkStore.setState({
    works: [{ profileName: 'NAS', endpoint: nas.endpointUrl, counts: { uploads: 6 } }],
  });
  // The dialog has to end with the uploads that wait for this account, hence the `$` in the
  // pattern. Cancelling must leave both accounts.
  await button('Remove NAS').click();
  await expect.element(page.getByText(/6 uploads of “NAS” wait until you are back there\.$/)).toBeVisible();
  await button('Cancel').click();
  expect(savedAccountsStore.getState().accounts).toHaveLength(2);
  await button('Remove Work').click();
  await button('Remove account').click();
  // The account would be there again at the next start, with its keys.
  await expect.element(page.getByText('The disk is full.')).toBeVisible();
  // The removal could not be stored, so the list still has both accounts.
  expect(savedAccountsStore.getState().accounts).toHaveLength(2);
  isFull = false;
  await button('Remove Work').click();
  await button('Remove account').click();
  await expect.element(page.getByText('Account removed')).toBeVisible();
  // `work` was the active account, so its removal has to clear `activeAccountId` too and not leave
  // an id that no account has.
  expect(savedAccountsStore.getState()).toMatchObject({ accounts: [nas], activeAccountId: null });
});

test('a switch asks before unsaved edits are lost', async () => {
  // Needs no answer, since the test is that it is not called.
  const secureStoreActivateAccount = vi.fn();
  answerApi({ secureStoreActivateAccount });
  savedAccountsStore.setState({ accounts: [nas], activeAccountId: null });
  editPolicy();
  // The question about unsaved edits is not drawn by the section, so its host is rendered beside
  // it. React wants keys because the two are given as an array.
  const screen = [<SavedAccountsSection key="screen" />, <QuestionHost key="questions" />];
  await render(inWindow(screen));
  await button('Switch to NAS').click();
  await expect.element(page.getByText('You have unsaved bucket policy changes.')).toBeVisible();
  await button('Cancel').click();
  // Enabled again means that the cancelled switch is no longer pending.
  await expect.element(button('Switch to NAS')).toBeEnabled();
  expect(secureStoreActivateAccount).not.toHaveBeenCalled();
});
