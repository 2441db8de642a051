/*
 * Drives the returned function against real stores, with only the bridge's answers replaced. The
 * window runs the navigation rules too, because after a sign-in they open the account's tab and
 * may move the user, and the target must still be what is open in the end. The tests cover the
 * same profile, another one, a refused sign-in and an unknown profile.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, regionStore, savedAccountsStore } from '../../connections/index.ts';
import { answerApi } from '../../testing/index.ts';
import type { NavigateToUpload } from '../../transfers/index.ts';
import { ToastProvider } from '../../ui/index.ts';
import { openTabsStore } from '../../window/index.ts';
import { navigationStore } from './navigation.ts';
import { sampleAccount } from './sampleAccount.ts';
import { useNavigateToUpload } from './useNavigateToUpload.ts';
import { useNavigationRules } from './useNavigationRules.ts';

/**
 * Set anew at each drawing of the window, so the tests call the latest function.
 */
let navigate: NavigateToUpload;

function Window() {
  useNavigationRules();
  navigate = useNavigateToUpload();
  return null;
}

const signIn = vi.fn();
/**
 * Profile, region, workspace, bucket and path in one list, so that one comparison covers them.
 */
const place = () => {
  const { workspace, bucket, path } = navigationStore.getState();
  return [credentialsStore.getState().profileName, regionStore.getState().region, workspace, bucket, path];
};

// The stores are filled before the window is drawn, since the effects of the rules read them at
// once.
beforeEach(async () => {
  savedAccountsStore.setState({ accounts: ['work', 'play'].map(sampleAccount), activeAccountId: 'work' });
  openTabsStore.setState({ tabs: [], activeTabId: null });
  credentialsStore.setState({ profileName: 'work', buckets: ['photos'] });
  regionStore.setState({ region: 'eu-west-1' });
  navigationStore.setState({ workspace: 'home', bucket: undefined, path: '' });
  signIn.mockReset().mockResolvedValue({ success: true, buckets: ['photos', 'backups'] });
  answerApi({
    getAwsSessionStatus: async () => ({ success: true, session: { authMethod: null, profileName: null } }),
    secureStoreActivateAccount: signIn,
  });
  await render(
    <ToastProvider>
      <Window />
    </ToastProvider>,
  );
});

test('goes to a folder of the same connection at once, and signs in to another first', async () => {
  // The profile is signed in already, so only the region and the place change.
  expect(await navigate('photos', 'work', 'us-west-2', '2026/')).toBe(true);
  expect(place()).toEqual(['work', 'us-west-2', 'browse', 'photos', '2026/']);
  expect(signIn).not.toHaveBeenCalled();

  expect(await navigate('backups', 'play', 'eu-west-1', 'a/')).toBe(true);
  expect(signIn).toHaveBeenCalledExactlyOnceWith('play');
  // Polled, because the rules' effects run after the stores have changed.
  await expect.poll(place).toEqual(['play', 'eu-west-1', 'browse', 'backups', 'a/']);
});

test('stays where it is when the other connection cannot be used, and says why', async () => {
  signIn.mockResolvedValue({ success: false, error: 'The key was deleted.' });
  expect(await navigate('backups', 'play', 'eu-west-1', 'a/')).toBe(false);
  // Title and message stand in separate elements, so their texts meet without a space.
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Profile Switch FailedThe key was deleted.');
  // No saved account has this name, so it fails before any sign-in is tried.
  expect(await navigate('backups', 'gone', 'eu-west-1', 'a/')).toBe(false);
  await expect.element(page.getByText('Profile "gone" not found')).toBeVisible();
  // Leaves out profile and region and compares workspace, bucket and path.
  expect(place().slice(2)).toEqual(['home', undefined, '']);
});
