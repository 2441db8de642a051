/*
 * Tests the sidebar's view of all accounts in a real browser page, against a mocked API. Each test
 * sets what the accounts answer, renders the sidebar, and checks both what is shown and which
 * accounts were asked. The answers, the log of requests and the stores are shared, so they are set
 * anew before each test. The active account's buckets come from the credentials store, the others'
 * from the mock.
 */
import type { AccountBuckets } from '@corvane/bridge/objects/allAccounts.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, type SavedAccount, savedAccountsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, savedAccount } from '../../testing/index.ts';
import { sendWindowEvent, subscribeWindowEvent } from '../../window/index.ts';
import type { BucketSidebarProps } from '../index.ts';
import { TestSidebar } from '../sidebar/TestSidebar.tsx';

/** What each account answers, which can take its time; one without an answer is unknown to the main process. */
let answers: Record<string, string[] | Error | Promise<string[] | Error>>;
/**
 * One entry for each request, its account ids joined by commas. Two accounts in one request would
 * give 'play,slow', so ['play', 'slow'] proves that each was asked on its own.
 */
let asked: string[];
const selected = vi.fn();

/**
 * Props given by a test come last and so win over the default handler.
 */
const sidebar = (props: Partial<BucketSidebarProps> = {}) =>
  inWindow(<TestSidebar onSelectBucket={selected} {...props} />);
const toggle = page.getByRole('button', { name: 'Toggle All Accounts view' });
const section = (name: string) => page.getByRole('region', { name: `Account ${name}`, exact: true });
const bucket = (name: string, label: string) =>
  page.getByRole('button', { name: `Open bucket ${name} in account ${label}`, exact: true });
/**
 * Replaces the whole list of accounts; it doesn't add to it.
 */
const save = (...accounts: SavedAccount[]) => savedAccountsStore.setState({ accounts });

// To begin with, 'work' is signed in with the buckets 'photos' and 'reports', 'play' answers, and
// 'slow' has no answer until a test gives it one. Both 'work' and 'play' have a 'photos', so that
// a mix-up of accounts would show.
beforeEach(() => {
  answers = { play: ['games', 'photos'] };
  asked = [];
  selected.mockReset();
  credentialsStore.setState({ accessKeyId: 'AKIA1', buckets: ['photos', 'reports'] });
  save(savedAccount('work'), savedAccount('play'), savedAccount('slow'));
  savedAccountsStore.setState({ activeAccountId: 'work' });
  answerApi({
    async unifiedBucketsList({ accounts }) {
      asked.push(accounts.map(({ id }) => id).join());
      const results: AccountBuckets[] = [];
      for (const { id } of accounts) {
        // Such an account is left out of the results although the request succeeds. An empty array
        // is truthy and passes as an answer without buckets.
        if (!answers[id]) continue;
        const result = { accountId: id, label: id, authMethod: 'accessKey', region: 'eu-west-1' } as const;
        // The accounts of one request are awaited in turn, so an account that hangs would hold up
        // those asked together with it.
        const answer = await answers[id];
        results.push(
          answer instanceof Error
            ? { ...result, buckets: null, error: answer.message }
            : { ...result, buckets: answer, error: null },
        );
      }
      return { success: true, results };
    },
  });
});

test('an account that hangs holds up no other, and one that fails can be asked again', async () => {
  // Stays unsettled until the test resolves it, so 'play' has to appear while 'slow' is still
  // being read.
  const slow = Promise.withResolvers<string[] | Error>();
  answers.slow = slow.promise;
  await render(sidebar({ selectedBucket: 'photos' }));
  await toggle.click();
  await expect.element(page.getByRole('heading', { name: 'All Accounts' })).toBeVisible();
  await expect.element(bucket('games', 'play')).toBeVisible();
  await expect.element(section('slow').getByRole('status')).toHaveTextContent('Loading buckets...');
  // The bucket of that name in another account is not the one that is open.
  await expect.element(bucket('photos', 'work')).toHaveAttribute('aria-current', 'page');
  await expect.element(bucket('photos', 'play')).not.toHaveAttribute('aria-current');
  await bucket('reports', 'work').click();
  expect(selected).toHaveBeenCalledExactlyOnceWith('reports');
  await expect.element(toggle).toHaveAttribute('aria-pressed', 'true');
  await expectAccessible();

  // The mock turns an error into a result with `buckets: null`, so the request itself succeeds and
  // only this section fails.
  slow.resolve(new Error('ListBuckets(slow) timed out.'));
  await expect.element(section('slow').getByRole('alert')).toHaveTextContent('ListBuckets(slow) timed out.');
  await expect.element(section('slow')).toHaveTextContent('—');
  await expectAccessible();
  answers.slow = [];
  await section('slow').getByRole('button', { name: 'Try again' }).click();
  // The heading's count and the note stand next to each other in the text: 0, then the sentence.
  await expect.element(section('slow')).toHaveTextContent(/0No buckets in this account.$/);
  // The second 'slow' comes from "Try again". 'work' is missing because its buckets are known from
  // the sign-in.
  expect(asked).toEqual(['play', 'slow', 'slow']);
});

test('answers stay as long as their account does, whoever is signed in', async () => {
  answers.slow = ['archive'];
  await render(sidebar());
  // On, off and on again: the view ends open, and the second opening must not ask anybody anew.
  for (const _ of [1, 2, 3]) await toggle.click();
  await expect.element(bucket('archive', 'slow')).toBeVisible();
  expect(asked).toEqual(['play', 'slow']);

  // The buckets of 'play' now come from the credentials, so 'new' appears without a request.
  // 'work' is no longer signed in and is asked for the first time; the mock has no answer for it,
  // so 'reports' goes.
  credentialsStore.setState({ profileName: 'play', buckets: ['games', 'new'] });
  savedAccountsStore.getState().setActiveAccount('play');
  await expect.element(bucket('new', 'play')).toBeVisible();
  await expect.element(section('work')).not.toHaveTextContent('reports');
  expect(asked).toEqual(['play', 'slow', 'work']);
  // Whoever has worked in an account may have made and deleted buckets.
  answers.play = ['new'];
  savedAccountsStore.getState().setActiveAccount('work');
  await expect.element(bucket('new', 'play')).toBeVisible();
  await expect.element(bucket('games', 'play')).not.toBeInTheDocument();

  // Another endpoint means another server, so the buckets read from the one before must not stay.
  answers.slow = ['moved'];
  savedAccountsStore.getState().updateAccount('slow', { endpointUrl: 'https://s3.example.com' });
  await expect.element(bucket('moved', 'slow')).toBeVisible();
  await expect.element(bucket('archive', 'slow')).not.toBeInTheDocument();
  // Back on the server before, it is asked again.
  savedAccountsStore.getState().updateAccount('slow', { endpointUrl: undefined });
  answers.slow = ['archive-2'];
  await expect.element(bucket('archive-2', 'slow')).toBeVisible();
});

test('a refresh asks all accounts again, and keeps what one had when that fails', async () => {
  answers.slow = ['archive'];
  const refreshBuckets = vi.fn(async () => ({ success: true as const, buckets: ['photos', 'fresh'] }));
  answerApi({ refreshBuckets });
  await render(sidebar());
  await toggle.click();
  await expect.element(bucket('archive', 'slow')).toBeVisible();
  // Set after the first answers are shown, so the new names can only come from a second request.
  answers = { play: ['games-2'], slow: new Error('The network is down.') };
  sendWindowEvent('mirelo:sidebar-action', { action: 'refresh-buckets' });
  await expect.element(bucket('games-2', 'play')).toBeVisible();
  await expect.element(bucket('fresh', 'work')).toBeVisible();
  await expect.element(section('slow').getByRole('alert')).toHaveTextContent('The network is down.');
  // The old bucket stays in the list below the error.
  await expect.element(bucket('archive', 'slow')).toBeVisible();
});

test('the keys walk through all accounts, whose thousands of buckets are mounted only in sight', async () => {
  answers.play = Array.from({ length: 5000 }, (_, row) => `games-${row}`);
  // The only name that begins with "s", far below the rows in sight: typing the letter has to
  // reach a row that isn't mounted yet.
  answers.play[4000] = 'saves';
  answers.slow = ['photos'];
  await render(sidebar());
  await toggle.click();
  const focused = () => document.activeElement?.getAttribute('aria-label');
  await expect.element(bucket('games-0', 'play')).toBeVisible();
  // The last bucket of 'work', so that the next key press has to cross into 'play'.
  bucket('reports', 'work').element().focus();
  await userEvent.keyboard('{ArrowDown}');
  expect(focused()).toBe('Open bucket games-0 in account play');
  await userEvent.keyboard('s');
  expect(focused()).toBe('Open bucket saves in account play');
  // The account of the bucket can still be seen.
  await expect.element(section('play').getByRole('heading')).toBeInViewport();
  // There are 2 + 5000 + 1 = 5003 buckets in all, so this holds only when rows out of sight are
  // left out.
  expect(document.querySelectorAll('li').length).toBeLessThan(70);
  await userEvent.keyboard('{End}');
  expect(focused()).toBe('Open bucket photos in account slow');
  await userEvent.keyboard('{Home}');
  expect(focused()).toBe('Open bucket photos in account work');
  // The heading sticks to the top, so a focused first row could end up beneath it. The row has to
  // begin at or below the heading's lower edge.
  const { bottom } = section('work').getByRole('heading').element().getBoundingClientRect();
  expect(bucket('photos', 'work').element().getBoundingClientRect().top).toBeGreaterThanOrEqual(bottom);
});

test('accounts of one name can be told apart, and what is wrong with one is said in its place', async () => {
  const sso = { label: 'Work', authMethod: 'sso', ssoAccountId: '111122223333', expiresAt: 1 } as const;
  // Two accounts share the label 'Work', so their sections need the sign-in method and a detail in
  // the name. 'unknown' has a label of its own and keeps it bare.
  save(savedAccount('work', { label: 'Work' }), savedAccount('expired', sso), savedAccount('unknown'));
  answers.expired = new Error('The session has expired.');
  await render(sidebar());
  await toggle.click();
  await expect.element(section('Work (Access key · eu-west-1)')).toHaveTextContent('reports');
  const requests: unknown[] = [];
  // Listens before the click, and ends right after it so that no listener outlives the test.
  const end = subscribeWindowEvent('aws-profile-authenticate', (request) => requests.push(request));
  await section('Work (SSO · 111122223333)').getByRole('button', { name: 'Sign in again' }).click();
  end();
  // The array has to match in length too: exactly one request, for the expired account and not its
  // namesake.
  expect(requests).toMatchObject([{ method: 'sso', account: { id: 'expired' } }]);
  await expect.element(section('unknown')).toHaveTextContent('Could not find saved credentials');
});

test('it takes two accounts, and Browse', async () => {
  const ask = () => sendWindowEvent('mirelo:sidebar-action', { action: 'toggle-all-accounts' });
  const onViewModeChange = vi.fn();
  const screen = await render(sidebar({ viewMode: 'home', onViewModeChange }));
  // From Home, the event has to ask for Browse, since the list is shown there.
  ask();
  expect(onViewModeChange).toHaveBeenCalledExactlyOnceWith('browse');
  await screen.rerender(sidebar({ isOpen: false }));
  await expect.element(page.getByRole('img', { name: 'All Accounts' })).toBeVisible();
  // The closed sidebar shows that the view is on, but asks no account until it is opened.
  expect(asked).toEqual([]);
  await screen.rerender(sidebar());
  await expect.element(bucket('games', 'play')).toBeVisible();

  // With one account left there is nothing to put side by side: the plain list comes back and the
  // toggle goes.
  save(savedAccount('work'));
  await expect.element(page.getByRole('heading', { name: 'Buckets' })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Select bucket: reports' })).toBeVisible();
  expect(toggle.query()).toBeNull();
  // The event can still arrive without the toggle, and is then answered with a hint.
  ask();
  await expect.element(page.getByText('Add another account')).toBeVisible();
});
