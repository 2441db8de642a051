/*
 * Moves between buckets, folders, workspaces and accounts on the real stores, and compares the
 * place in the window with the one kept in each account's tab. Most tests mount `Rules`, change
 * the stores as a sign-in would, and poll until the rules have answered; `moveTo` acts at once and
 * can be checked directly. The stores set in `beforeEach` start afresh for each test, but the
 * folders remembered by `locationMemory.ts` last from one test to the next.
 */
import type { PrefixMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import { credentialsStore, savedAccountsStore } from '../../connections/index.ts';
import { answerApi, editPolicy, unsavedEdits } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { openTabsStore, subscribeWindowEvent } from '../../window/index.ts';
import {
  moveTo,
  navigateWorkspace,
  navigationStore,
  openBucketTool,
  openFolderOf,
  selectBucket,
  showNewConnection,
} from './navigation.ts';
import { sampleAccount } from './sampleAccount.ts';
import { useFollowMovedFolder } from './useFollowMovedFolder.ts';
import { useNavigationRules } from './useNavigationRules.ts';

/**
 * The hook needs a component to run in, and the question about unsaved edits needs its host to be
 * answered.
 */
function Rules() {
  useNavigationRules();
  return <QuestionHost />;
}

/** Shows who is signed in, all at once as a sign-in does it. */
function signIn(id: string | null, buckets: string[]): void {
  // Without an account the profile name is empty, which gives the connection key
  // `profile:default|`.
  credentialsStore.setState({ profileName: id ?? '', buckets });
  savedAccountsStore.getState().setActiveAccount(id);
}
const signOut = () => signIn(null, credentialsStore.getInitialState().buckets);

const place = () => {
  const { bucket, path } = navigationStore.getState();
  return [bucket, path];
};
/**
 * Maps each account to its bucket and folder as one text; a tab without a bucket reads `null `,
 * with the space at its end.
 */
const tabs = () =>
  Object.fromEntries(
    openTabsStore
      .getState()
      .tabs.map(({ accountId, selectedBucket, currentPath }) => [
        accountId,
        `${selectedBucket} ${currentPath}`,
      ]),
  );
const nowhere = [undefined, ''];

beforeEach(() => {
  credentialsStore.setState(credentialsStore.getInitialState());
  savedAccountsStore.setState({ accounts: ['work', 'play'].map(sampleAccount), activeAccountId: null });
  openTabsStore.setState({ tabs: [], activeTabId: null });
  navigationStore.setState(navigationStore.getInitialState());
});

test('a bucket opens where the user left it on this connection, and the open one goes to its root', async () => {
  await render(<Rules />);
  credentialsStore.setState({ profileName: 'first', buckets: ['photos', 'logs'] });
  await openFolderOf('photos', '2031/july/1.jpg');
  expect(place()).toEqual(['photos', '2031/july/']);
  await selectBucket('logs');
  await selectBucket('photos');
  expect(place()).toEqual(['photos', '2031/july/']);
  // The same bucket on another connection has a memory of its own, still empty here, so it opens
  // at its root.
  credentialsStore.setState({ profileName: 'second' });
  await expect.poll(place).toEqual(['photos', '']);
  credentialsStore.setState({ profileName: 'first' });
  await expect.poll(place).toEqual(['photos', '2031/july/']);
  // The bucket is open already on this connection, so the remembered `2031/july/` is passed over
  // for the root.
  await selectBucket('photos');
  expect(place()).toEqual(['photos', '']);

  credentialsStore.setState({ buckets: ['logs'] });
  await expect.poll(place).toEqual(nowhere);
});

test('unsaved edits are asked for before another bucket opens, not on the way to Browse', async () => {
  await render(<Rules />);
  credentialsStore.setState({ buckets: ['photos', 'logs'] });
  await selectBucket('photos');
  editPolicy();
  expect(await navigateWorkspace('browse')).toBe(true);
  // That leads nowhere else.
  expect(await selectBucket('photos')).toBe(true);
  // Not awaited yet: the promise settles only when the question has been answered below.
  const refused = selectBucket('logs');
  await page.getByRole('button', { name: 'Cancel' }).click();
  expect(await refused).toBe(false);
  expect(place()).toEqual(['photos', '']);
  expect(unsavedEdits()).toEqual(['edited']);
  // The first question must be gone before the next, or the click could meet the wrong one.
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  const outcome = selectBucket('logs');
  await page.getByRole('button', { name: 'Discard changes' }).click();
  expect(await outcome).toBe(true);
  expect(place()).toEqual(['logs', '']);
  expect(unsavedEdits()).toEqual([]);
});

test('the same request again is a new one for the screen that answers it', async () => {
  const sections: unknown[] = [];
  const end = subscribeWindowEvent('mirelo:open-powerhouse', (section) => sections.push(section));
  const nonces: unknown[] = [];
  // Both rounds ask for exactly the same, so only the nonce tells the requests apart.
  for (const _ of [1, 2]) {
    await navigateWorkspace('build', 'lakehouse', { panel: 'tables' });
    nonces.push(navigationStore.getState().workspaceRequest?.nonce);
  }
  // The event is sent in the next animation frame, after `navigateWorkspace` has answered.
  await expect.poll(() => sections).toEqual(['lakehouse', 'lakehouse']);
  end();
  expect(new Set(nonces).size).toBe(2);

  // No bucket is selected, so the tool is refused, yet the window has gone from `build` to Browse
  // by then.
  expect(await openBucketTool('athena')).toBe(false);
  expect(navigationStore.getState()).toMatchObject({ workspace: 'browse', toolRequest: undefined });
  moveTo('photos');
  expect(await openBucketTool('athena', 'queries')).toBe(true);
  expect(navigationStore.getState().toolRequest).toMatchObject({ tool: 'athena', tab: 'queries' });
});

test('each account keeps its own place, whoever is signed in next', async () => {
  const tab = (id: string) => ({
    id: `${id}-tab`,
    accountId: id,
    selectedBucket: 'photos',
    currentPath: `${id}/`,
  });
  openTabsStore.setState({ tabs: [tab('work'), tab('play')], activeTabId: 'work-tab' });
  const both = { work: 'photos work/', play: 'photos play/' };
  // The account of the last time, which is still to be signed in.
  savedAccountsStore.setState({ activeAccountId: 'work' });
  await render(<Rules />);
  // An active account without buckets is not signed in yet: nothing opens, and the tabs must keep
  // their places for later.
  expect([place(), tabs()]).toEqual([nowhere, both]);
  signIn('work', ['photos', 'logs']);
  await expect.poll(place).toEqual(['photos', 'work/']);

  signIn('play', ['photos']);
  await expect.poll(place).toEqual(['photos', 'play/']);
  expect(openTabsStore.getState().activeTabId).toBe('play-tab');
  expect(tabs()).toEqual(both);

  signOut();
  await expect.poll(place).toEqual(nowhere);
  signIn('work', ['photos', 'logs']);
  await expect.poll(place).toEqual(['photos', 'work/']);
  // Going nowhere at the sign-out must not be written into the tab, or `work` would have come back
  // without its folder.
  expect(tabs()).toEqual(both);

  // The other account's tab is active already while that is being signed in.
  openTabsStore.getState().setActiveTab('play-tab');
  // The place is kept in the tab of the signed-in account, `work`, and not in the active tab.
  moveTo('logs', 'today/');
  expect(tabs()).toEqual({ ...both, work: 'logs today/' });
  // Somebody has deleted the bucket.
  credentialsStore.setState({ buckets: ['photos'] });
  await expect.poll(place).toEqual(nowhere);
  // Other buckets are still listed, so the loss is real and the tab forgets the place, unlike
  // after a sign-out.
  expect(tabs()).toEqual({ ...both, work: 'null ' });
});

test('a question that outlives a switch of accounts moves nobody', async () => {
  await render(<Rules />);
  signIn('work', ['photos', 'logs']);
  await openFolderOf('photos', 'july/1.jpg');
  editPolicy();
  const outcome = openFolderOf('logs', 'today/1.log');
  // `play` has a bucket named `logs` too, so only the changed connection key can stop the move.
  signIn('play', ['logs']);
  await expect.poll(place).toEqual(nowhere);
  editPolicy('theirs');
  await page.getByRole('button', { name: 'Discard changes' }).click();
  // Discarding was agreed to, but `mayMoveTo` began on `profile:work|` and now finds
  // `profile:play|`, so it answers false.
  expect(await outcome).toBe(false);
  expect([place(), tabs()]).toEqual([nowhere, { work: 'photos july/', play: 'null ' }]);
  expect(unsavedEdits()).toEqual(['theirs']);
});

test('a connection that is not saved begins in Browse, without a bucket and outside the tabs', async () => {
  await render(<Rules />);
  signIn('work', ['films']);
  // Waits for the tab of `work`, since a place is kept only in a tab that exists.
  await expect.poll(() => openTabsStore.getState().activeTabId).not.toBeNull();
  await selectBucket('films');
  // Leaves Browse, so that the return to it below is seen to come from `showNewConnection`.
  await navigateWorkspace('home');
  signIn(null, ['films']);
  await showNewConnection();
  expect(navigationStore.getState()).toMatchObject({ workspace: 'browse', bucket: undefined });
  expect([openTabsStore.getState().activeTabId, tabs()]).toEqual([null, { work: 'films ' }]);
});

test('whoever saves the connection in use stays where they are', async () => {
  await render(<Rules />);
  signIn(null, ['films']);
  moveTo('films', 'july/');
  // Only the active account changes; profile name and endpoint stay, so the connection key does
  // too and the place remains valid for the new tab.
  savedAccountsStore.getState().setActiveAccount('work');
  await expect.poll(tabs).toEqual({ work: 'films july/' });
  expect(place()).toEqual(['films', 'july/']);
});

test('users are taken along when all of the folder that they look at has moved', async () => {
  // Receives the hook's listener once it subscribes, so the test can report the progress of moves
  // itself.
  let tell!: (job: PrefixMoveJob) => void;
  answerApi({
    onPrefixMoveProgress(listener) {
      tell = listener;
      return () => {};
    },
  });
  await renderHook(useFollowMovedFolder);
  const end = (status: PrefixMoveJob['status'], destinationPrefix: string) =>
    tell({ bucketName: 'photos', sourcePrefix: '2026/', destinationPrefix, status } as PrefixMoveJob);
  const visited: string[] = [];
  // Notes each change of the store, so that even a brief stop in a wrong folder would show.
  onTestFinished(navigationStore.subscribe(() => visited.push(place().join('/'))));
  moveTo('logs', '2026/july/');
  // The job concerns `photos`, while the user is in a folder of the same name in `logs`, and stays
  // there.
  end('completed', 'another bucket/');
  moveTo('photos', '2026/july/');
  // After errors some objects may still be in the old folder, so the user is not taken along.
  end('completed-with-errors', 'not all/');
  // The moved prefix `2026/` is replaced and the rest kept: `2026/july/` becomes `old/2026/july/`.
  end('completed', 'old/2026/');
  await expect.poll(place).toEqual(['photos', 'old/2026/july/']);
  expect(visited).toEqual(['logs/2026/july/', 'photos/2026/july/', 'photos/old/2026/july/']);
});
