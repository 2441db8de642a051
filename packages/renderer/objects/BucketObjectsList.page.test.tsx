import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { authMethodStore, credentialsStore } from '../connections/index.ts';
import { answerApi, expectAccessible } from '../testing/index.ts';
import { BucketObjectsList, type BucketObjectsListProps, refreshBucketList } from './index.ts';

const browser = (props: Partial<BucketObjectsListProps> = {}) => (
  <BucketObjectsList
    selectedBucket={undefined}
    currentPath=""
    requestedTool={undefined}
    onToolOpened={() => {}}
    onCurrentPathChange={() => {}}
    onNavigateToBucketKey={() => {}}
    {...props}
  />
);

afterEach(() => credentialsStore.setState(credentialsStore.getInitialState()));

test('it says where the user is, and what to do when that is nowhere', async () => {
  const screen = await render(browser());
  const title = page.getByRole('heading');
  await expect.element(title).toHaveTextContent('Not signed in');
  credentialsStore.setState({ accessKeyId: 'AKIA1', buckets: [] });
  await expect.element(title).toHaveTextContent('No buckets yet');
  credentialsStore.setState({ buckets: ['photos'] });
  await expect.element(title).toHaveTextContent('No bucket selected');
  await screen.rerender(browser({ selectedBucket: 'photos', currentPath: '2026/july/' }));
  await expect.element(title).toHaveTextContent('photos');
  await expect.element(page.getByText('2026/july/')).toBeVisible();
  await expectAccessible();
});

test('before the first list it tells what is known: a sign-in that runs, or why there is no list', async () => {
  authMethodStore.getState().setAuthMethod('sso');
  await render(browser());
  const title = page.getByRole('heading');
  expect(title.query()).toBeNull();
  authMethodStore.getState().clearAuth();
  await expect.element(title).toHaveTextContent('Not signed in');

  credentialsStore.setState({ accessKeyId: 'SSO_MANAGED' });
  answerApi({ refreshBuckets: async () => ({ success: false, error: 'The network is down.' }) });
  await refreshBucketList();
  await expect.element(title).toHaveTextContent('The buckets could not be listed');
  await expect.element(page.getByText('The network is down.')).toBeVisible();
});

test('a requested tool is answered once', async () => {
  const onToolOpened = vi.fn();
  const requestedTool = { tool: 'athena', nonce: 1 };
  const screen = await render(browser({ selectedBucket: 'photos', requestedTool, onToolOpened }));
  await screen.rerender(
    browser({ selectedBucket: 'photos', requestedTool, onToolOpened, currentPath: 'a/' }),
  );
  expect(onToolOpened).toHaveBeenCalledTimes(1);
});
