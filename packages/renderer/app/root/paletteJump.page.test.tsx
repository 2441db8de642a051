/*
 * Renders the whole app with one account, one bucket and one recent object, and jumps from home
 * through the command palette. Afterwards the palette must be gone, the focus must be in the
 * object list, and the navigation must stand at the place that was chosen.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, savedAccountsStore } from '../../connections/index.ts';
import { answerApi, inWindow } from '../../testing/index.ts';
import { inspectorStore } from '../../window/index.ts';
import { App } from './App.tsx';
import { navigateWorkspace, navigationStore } from './navigation.ts';
import { sampleAccount } from './sampleAccount.ts';

beforeEach(async () => {
  savedAccountsStore.setState({ accounts: [sampleAccount('work')], activeAccountId: 'work' });
  credentialsStore.setState({ accessKeyId: 'AKIA1', profileName: 'work', buckets: ['photos'] });
  // The query "july" can find its object here alone, since the faked listing has no objects.
  inspectorStore.setState({ recentObjects: [{ bucket: 'photos', key: '2031/july.jpg', at: 1 }] });
  answerApi({
    getAwsSessionStatus: async () => ({ success: true, session: null }),
    listObjectsForBucket: async () => ({ success: true, isTruncated: false, objects: [] }),
  });
  await render(inWindow(<App />));
});

test.each([
  ['a bucket', '#photos', 'photos'],
  ['an object', 'july', 'photos2031/'],
])('after a jump to %s the keyboard goes on in the list', async (_what, query, place) => {
  await navigateWorkspace('home');
  await userEvent.keyboard('{Control>}k{/Control}');
  const field = page.getByRole('combobox', { name: 'Search commands' });
  await expect.element(field).toHaveFocus();
  await userEvent.fill(field, query);
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.poll(() => document.activeElement?.getAttribute('data-slot')).toBe('object-list');
  const { bucket, path } = navigationStore.getState();
  // Joined, bucket "photos" and path "2031/" give "photos2031/": a jump to an object opens its
  // folder, not the key itself.
  expect(bucket + path).toBe(place);
});
