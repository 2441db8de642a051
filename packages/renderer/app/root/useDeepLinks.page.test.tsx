/*
 * Feeds links to the deep link hook as the main process would and checks where the window ends up.
 * The callback that the hook registers is kept in `open`; two mocks answer whether the target can
 * be reached and whether the sign-in succeeds. `place` sums up profile, Region, workspace, bucket
 * and path, so a comparison shows at once if a link has changed more than it should. Where order
 * matters, a test holds a reply back and acts in between.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  credentialsStore,
  regionStore,
  savedAccountsStore,
  switchToSavedAccount,
} from '../../connections/index.ts';
import { answerApi, editPolicy, unsavedEdits } from '../../testing/index.ts';
import { QuestionHost, ToastProvider } from '../../ui/index.ts';
import { openTabsStore } from '../../window/index.ts';
import { navigationStore } from './navigation.ts';
import { sampleAccount } from './sampleAccount.ts';
import { useDeepLinks } from './useDeepLinks.ts';
import { useNavigationRules } from './useNavigationRules.ts';

/**
 * The navigation rules run beside the links because they too move the window when the account or
 * its buckets change. `QuestionHost` shows the question about unsaved edits.
 */
function Window() {
  useNavigationRules();
  useDeepLinks();
  return <QuestionHost />;
}

let open: (link: string) => void;
const check = vi.fn<Api['checkMireloLinkTarget']>();
const signIn = vi.fn<Api['secureStoreActivateAccount']>();
const place = () => {
  const { workspace, bucket, path } = navigationStore.getState();
  return [credentialsStore.getState().profileName, regionStore.getState().region, workspace, bucket, path];
};
/**
 * The place that `beforeEach` sets up and then verifies. A refused link must leave all five values
 * as they are here.
 */
const atFirst = ['work', 'eu-west-1', 'home', 'photos', 'july/'];

beforeEach(async () => {
  savedAccountsStore.setState({ accounts: ['work', 'play'].map(sampleAccount), activeAccountId: 'work' });
  // The place last open in "play". A switch to that account without a bucket in the link lands
  // here, in "films" at "seen/".
  const ofPlay = { id: 'tab', accountId: 'play', selectedBucket: 'films', currentPath: 'seen/' };
  openTabsStore.setState({ tabs: [ofPlay], activeTabId: null });
  credentialsStore.setState({ profileName: 'work', buckets: ['photos', 'logs'] });
  regionStore.setState({ region: 'eu-west-1' });
  // A reset also drops one-time replies that an earlier test queued but did not use up.
  check.mockReset().mockResolvedValue({ success: true });
  signIn.mockReset().mockResolvedValue({ success: true, buckets: ['photos', 'films'] });
  answerApi({
    getAwsSessionStatus: async () => ({
      success: true,
      session: { authMethod: 'accessKey', profileName: 'work' },
    }),
    secureStoreActivateAccount: signIn,
    checkMireloLinkTarget: check,
    onMireloDeepLink(callback) {
      open = callback;
      return () => {};
    },
  });
  await render(
    <ToastProvider duration={60_000}>
      <Window />
    </ToastProvider>,
  );
  navigationStore.setState({
    workspace: 'home',
    bucket: 'photos',
    path: 'july/',
    profileKey: 'profile:work|',
  });
  expect(place()).toEqual(atFirst);
});

const opened = page.getByRole('status');
const refused = page.getByRole('alert');

test('a link opens its folder, with the account that it names', async () => {
  open('mirelo://bucket/logs?prefix=today%2F&region=us-west-2');
  await expect.element(opened).toHaveTextContent('Deep link openeds3://logs/today/');
  expect(place()).toEqual(['work', 'us-west-2', 'browse', 'logs', 'today/']);

  // The prefix "2026" names a folder, so it is checked and opened as "2026/". The link has no
  // Region, and the window ends in eu-west-1, that of the account, not in us-west-2 from the link
  // before.
  open('mirelo://bucket/photos?prefix=2026&profile=play');
  await expect.element(page.getByText('s3://photos/2026/')).toBeVisible();
  expect(check.mock.lastCall).toEqual([{ bucket: 'photos', prefix: '2026/', region: '', accountId: 'play' }]);
  expect(place()).toEqual(['play', 'eu-west-1', 'browse', 'photos', '2026/']);

  open('mirelo://open?profile=work');
  await expect.element(page.getByText('Profile “work” is active.')).toBeVisible();
  // The first link names no profile and signs in to nobody. The last has no bucket, so there is no
  // target to check, and the checks stay at two.
  expect(signIn.mock.calls).toEqual([['play'], ['work']]);
  expect(check).toHaveBeenCalledTimes(2);
});

test('a bucket that its account does not list stays open until the account changes', async () => {
  open('mirelo://bucket/theirs');
  await expect.element(opened).toHaveTextContent('s3://theirs/');
  // A changed list gives the navigation rules a reason to leave a bucket that is not in it. The
  // frame awaited next gives them time to do so before the place is compared.
  credentialsStore.setState({ buckets: ['photos'] });
  await new Promise(requestAnimationFrame);
  expect(place().slice(2)).toEqual(['browse', 'theirs', '']);

  open('mirelo://open?profile=play');
  await expect.element(page.getByText('Profile “play” is active.')).toBeVisible();
  expect(place().slice(3)).toEqual(['films', 'seen/']);
});

test('a link that cannot be followed changes nothing and says why', async () => {
  const error = 'Cannot open bucket “theirs”: Access Denied';
  check.mockResolvedValue({ success: false, error });
  signIn.mockResolvedValue({ success: false, error: 'The key was deleted.' });
  // The links fail at different steps: the bucket's name, the search for the account, the access
  // check and the sign-in. The third would fail at the sign-in as well, so its reason shows that
  // the check comes first. It alone gets as far as the check, hence the single call.
  for (const [link, reason] of [
    ['mirelo://bucket/Photos', 'Deep link contains an invalid bucket name'],
    ['mirelo://bucket/logs?profile=gone', 'Profile “gone” is not available in Saved Accounts.'],
    ['mirelo://bucket/theirs?profile=play', error],
    ['mirelo://open?profile=play', 'The key was deleted.'],
  ] as const) {
    open(link);
    // Earlier refusals are still on screen, so the newest one is read.
    await expect.element(refused.last()).toHaveTextContent(`Deep link not opened${reason}`);
    expect(place()).toEqual(atFirst);
  }
  expect(check).toHaveBeenCalledOnce();

  // The check itself succeeds, but the profile is another by the time it answers, so its result no
  // longer holds for whoever is signed in.
  check.mockImplementation(async () => {
    credentialsStore.setState({ profileName: 'other' });
    return { success: true };
  });
  open('mirelo://bucket/logs');
  await expect
    .element(refused.last())
    .toHaveTextContent('The active profile changed during the access check.');
  expect(place().slice(2, 4)).toEqual(['home', 'photos']);
});

test('a link opens nothing of an account that the user is just leaving', async () => {
  const checked = Promise.withResolvers<{ success: true }>();
  const signedIn = Promise.withResolvers<{ success: true; buckets: string[] }>();
  check.mockReturnValueOnce(checked.promise);
  signIn.mockReturnValueOnce(signedIn.promise);
  open('mirelo://bucket/logs');
  await expect.poll(() => check.mock.calls.length).toBe(1);
  const switched = switchToSavedAccount(sampleAccount('play'));
  await expect.poll(() => signIn.mock.calls.length).toBe(1);
  // The check answers while the switch waits for its sign-in and the window still shows "work".
  // Following the link now would open a bucket of the account being left.
  checked.resolve({ success: true });
  await new Promise(requestAnimationFrame);
  expect(place()).toEqual(atFirst);
  // "logs" is in the new account's list too, so the link is refused because of the switch, not
  // because its bucket is missing. The window goes to the tab of "play" instead.
  signedIn.resolve({ success: true, buckets: ['films', 'logs'] });
  await switched;
  await expect.element(refused).toHaveTextContent('The active profile changed during the access check.');
  expect(place()).toEqual(['play', 'eu-west-1', 'home', 'films', 'seen/']);
});

test('of two links only the second acts, and unsaved edits are kept if the user wants so', async () => {
  const first = Promise.withResolvers<{ success: true }>();
  check.mockReturnValueOnce(first.promise);
  open('mirelo://bucket/photos?profile=play');
  await expect.poll(() => check.mock.calls.length).toBe(1);
  open('mirelo://bucket/logs');
  await expect.element(opened).toHaveTextContent('s3://logs/');
  // The first link's check succeeds after the second link has acted. It must then do nothing,
  // which the unused `signIn` at the end confirms.
  first.resolve({ success: true });
  editPolicy();
  // Both kinds of link have to ask first: one that stays in the account and one that would change
  // it.
  for (const link of ['mirelo://bucket/photos', 'mirelo://bucket/photos?profile=play']) {
    open(link);
    await page.getByRole('button', { name: 'Cancel' }).click();
    await expect.element(refused.last()).toHaveTextContent('Your unsaved changes were kept.');
    // Without closing this toast, the next round could take it for its own refusal.
    await page.getByRole('button', { name: 'Close' }).last().click();
    await expect.element(refused).not.toBeInTheDocument();
  }
  expect(place()).toEqual(['work', 'eu-west-1', 'browse', 'logs', '']);
  expect(unsavedEdits()).toEqual(['edited']);
  expect(signIn).not.toHaveBeenCalled();
});
