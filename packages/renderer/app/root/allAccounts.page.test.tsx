/*
 * Opens a bucket of the account `play` from the view of all accounts, in the whole window, while
 * `work` is signed in. The API is answered within the test, and `signIn` decides whether the
 * change of accounts succeeds. `beforeEach` fills the stores before it renders and leaves the view
 * of all accounts open, where each test begins. The outcome is read from the stores behind
 * `place`: account and bucket change together, or neither does.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, savedAccountsStore } from '../../connections/index.ts';
import { answerApi, editPolicy, inWindow } from '../../testing/index.ts';
import { openTabsStore } from '../../window/index.ts';
import { App } from './App.tsx';
import { navigationStore } from './navigation.ts';
import { sampleAccount } from './sampleAccount.ts';

const signIn = vi.fn();
/**
 * A locator searches anew at each use, so it can be made before anything is drawn.
 */
const bucket = page.getByRole('button', { name: 'Open bucket games in account play' });
const place = () => [savedAccountsStore.getState().activeAccountId, navigationStore.getState().bucket];

beforeEach(async () => {
  savedAccountsStore.setState({ accounts: ['work', 'play'].map(sampleAccount), activeAccountId: 'work' });
  // The connection in use knows only `photos`, so `games` can be reached only by signing in to
  // `play`.
  credentialsStore.setState({ accessKeyId: 'AKIA1', profileName: 'work', buckets: ['photos'] });
  // The account's tab remembers another place.
  const tab = { id: 'tab-play', accountId: 'play', selectedBucket: 'saves', currentPath: '2031/' };
  openTabsStore.setState({ tabs: [tab], activeTabId: null });
  // The reset also drops the calls counted so far and a failing answer set by another test.
  signIn.mockReset().mockResolvedValue({ success: true, buckets: ['games', 'saves'] });
  answerApi({
    getAwsSessionStatus: async () => ({ success: true, session: null }),
    unifiedBucketsList: async () => ({
      success: true,
      results: [
        {
          accountId: 'play',
          label: 'play',
          authMethod: 'accessKey',
          region: 'eu-west-1',
          buckets: ['games', 'saves'],
          error: null,
        },
      ],
    }),
    secureStoreActivateAccount: signIn,
    listObjectsForBucket: async () => ({ success: true, isTruncated: false, objects: [] }),
  });
  await render(inWindow(<App />));
  await page.getByRole('button', { name: 'Toggle All Accounts view' }).click();
});

test('a bucket of another account opens once unsaved edits are let go and the account is signed in', async () => {
  editPolicy();
  await bucket.click();
  await page.getByRole('button', { name: 'Cancel' }).click();
  // The question comes before the sign-in, so a refusal leaves the session untouched.
  expect(signIn).not.toHaveBeenCalled();
  await bucket.click();
  await page.getByRole('button', { name: 'Discard changes' }).click();
  const row = page.getByRole('button', { name: 'Select bucket: games' });
  await expect.element(row).toHaveAttribute('aria-current', 'page');
  // The tab of `play` points to `saves`; the bucket that was asked for has to win over it.
  expect(place()).toEqual(['play', 'games']);
  expect(signIn).toHaveBeenCalledExactlyOnceWith('play');
});

test('everything stays as it is when the account cannot be signed in', async () => {
  signIn.mockResolvedValue({ success: false, error: 'The key was deleted.' });
  const before = place();
  await bucket.click();
  const notice = page.getByRole('alert').filter({ hasText: 'Switch failed' });
  await expect.element(notice).toHaveTextContent('The key was deleted.');
  await expect.element(bucket).toBeVisible();
  expect(place()).toEqual(before);
});

test('the keyboard goes on in the bucket that it has opened', async () => {
  bucket.element().focus();
  // Down and up again ends on `games`, so Enter opens the bucket that the focus began on.
  await userEvent.keyboard('{ArrowDown}{ArrowUp}{Enter}');
  // The focused button goes away with its view, and the focus must land in the list of objects.
  await expect.poll(() => document.activeElement?.getAttribute('data-slot')).toBe('object-list');
  expect(place()).toEqual(['play', 'games']);
});
