/*
 * Asks for folders through the window's own event and checks where the user ends up. A folder can
 * be reached by a connection or by a saved account; when neither leads there, the transfers panel
 * must open and the place must stay. The navigation rules run along, as they react to the sign-in
 * that one of the steps causes.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { connectionKey, credentialsStore, savedAccountsStore } from '../../connections/index.ts';
import { answerApi, inWindow } from '../../testing/index.ts';
import { openTabsStore, showFolder, subscribeWindowEvent } from '../../window/index.ts';
import { navigationStore } from './navigation.ts';
import { sampleAccount } from './sampleAccount.ts';
import { useNavigationRules } from './useNavigationRules.ts';
import { useShowFolder } from './useShowFolder.ts';

const signIn = vi.fn();
const openTransfers = vi.fn();
// Subscribed once for the whole file; the mock is reset before each test, so that its calls are
// counted from zero.
subscribeWindowEvent('mirelo:open-transfers', openTransfers);

function Window() {
  useNavigationRules();
  useShowFolder();
  return null;
}

/**
 * Starts with the active account, so that a right folder on the wrong account would be noticed.
 */
const place = () => {
  const { workspace, bucket, path } = navigationStore.getState();
  return [savedAccountsStore.getState().activeAccountId, workspace, bucket, path];
};

beforeEach(async () => {
  savedAccountsStore.setState({ accounts: ['work', 'play'].map(sampleAccount), activeAccountId: 'work' });
  openTabsStore.setState({ tabs: [], activeTabId: null });
  credentialsStore.setState({ profileName: 'work', buckets: ['photos'] });
  navigationStore.setState({ workspace: 'home', bucket: undefined, path: '' });
  // The answer lists “backups” as well, which the rules need: they close a bucket that is neither
  // listed nor opened as unlisted.
  signIn.mockReset().mockResolvedValue({ success: true, buckets: ['photos', 'backups'] });
  openTransfers.mockReset();
  answerApi({
    getAwsSessionStatus: async () => ({ success: true, session: { authMethod: null, profileName: null } }),
    secureStoreActivateAccount: signIn,
  });
  await render(inWindow(<Window />));
});

test('goes to a folder at once, or by a sign-in to the account that reaches it', async () => {
  const connection = connectionKey();
  showFolder({ bucket: 'photos', prefix: '2026/', reachedBy: { connection } });
  await expect.poll(place).toEqual(['work', 'browse', 'photos', '2026/']);
  // The account named is the active one, so this takes the direct way.
  showFolder({ bucket: 'photos', prefix: 'a/', reachedBy: { accountId: 'work' } });
  await expect.poll(place).toEqual(['work', 'browse', 'photos', 'a/']);
  expect(signIn).not.toHaveBeenCalled();
  showFolder({ bucket: 'backups', prefix: 'b/', reachedBy: { accountId: 'play' } });
  await expect.poll(place).toEqual(['play', 'browse', 'backups', 'b/']);
  // Once in all: the two folders before needed no sign-in.
  expect(signIn).toHaveBeenCalledExactlyOnceWith('play');

  // Another storage can have a bucket of the same name.
  showFolder({ bucket: 'photos', prefix: '2026/', reachedBy: { connection } });
  // The key kept from the start no longer fits after the switch to “play”, and no account has the
  // id “deleted”, so each request opens the panel, two calls together.
  showFolder({ bucket: 'photos', prefix: '2026/', reachedBy: { accountId: 'deleted' } });
  await expect.poll(() => openTransfers.mock.calls.length).toBe(2);
  expect(place()).toEqual(['play', 'browse', 'backups', 'b/']);
});
