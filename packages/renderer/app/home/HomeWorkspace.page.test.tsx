/*
 * Draws Home in a real browser page and checks what it shows and where its buttons lead. The
 * stores are the real ones, shared by the whole module, so they are set anew before each test;
 * navigation and tools are mocks whose calls are compared. Counts such as 9, 13 and 22 follow from
 * the catalogue and change with it.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, regionStore } from '../../connections/index.ts';
import { expectAccessible } from '../../testing/index.ts';
import { ToastProvider } from '../../ui/index.ts';
import { interfaceModeStore, subscribeWindowEvent } from '../../window/index.ts';
import { HomeHeader } from './HomeHeader.tsx';
import { HomeWorkspace } from './HomeWorkspace.tsx';

const onNavigate = vi.fn(async () => true);
const onOpenTool = vi.fn();

// onNavigate is cleared each time because one test compares its full list of calls and another
// expects none.
beforeEach(() => {
  // The true replaces the state instead of merging into it, so nothing that an earlier test set
  // stays behind.
  interfaceModeStore.setState(interfaceModeStore.getInitialState(), true);
  credentialsStore.setState({ profileName: 'work', buckets: ['photos'] });
  regionStore.setState({ region: 'eu-west-1' });
  onNavigate.mockClear();
});

/**
 * The provider is needed because the capability directory calls useToast.
 */
const show = (selectedBucket?: string) =>
  render(
    <ToastProvider>
      <HomeWorkspace selectedBucket={selectedBucket} onNavigate={onNavigate} onOpenTool={onOpenTool} />
    </ToastProvider>,
  );

const search = page.getByRole('searchbox', { name: 'Search all capabilities' });
/**
 * Locators look the page up anew at each use, so this one stands for the whole list at first and
 * for the single hit after a search.
 */
const capabilities = page.getByRole('listitem').getByRole('button');
const workspaces = page.getByRole('region', { name: 'Workspace overview' });

test('in Essentials mode Home shows what the user works with, and says what it hides', async () => {
  await show('photos');
  await expectAccessible();
  await expect.element(page.getByRole('banner')).toHaveTextContent('work·eu-west-1·photos');
  await expect
    .element(page.getByRole('region', { name: 'Essentials mode' }))
    .toHaveTextContent('Files & sharing. 13 more capabilities are hidden but still reachable');
  // The 9 listed here and the 13 that the banner counts make up the 22 expected after "Show
  // everything".
  expect(capabilities.elements()).toHaveLength(9);
  expect(workspaces.getByRole('heading').elements()).toHaveLength(1);
  await expect.element(page.getByRole('button', { name: 'Review security' })).not.toBeInTheDocument();

  await page.getByRole('button', { name: 'Show everything' }).click();
  await expect.poll(() => capabilities.elements()).toHaveLength(22);
  // The counts on the cards add up to the same total: 6 + 9 + 7 = 22.
  await expect.element(workspaces).toHaveTextContent(/6 capabilities.*9 capabilities.*7 capabilities/);
  await page.getByRole('button', { name: 'Review security' }).click();
  await page.getByRole('button', { name: 'Open bucket' }).click();
  // The first call carries a section and the second only a workspace, as "Open bucket" passes
  // nothing more.
  expect(onNavigate.mock.calls).toEqual([['operate', 'guardrails'], ['browse']]);
});

test('everything that can be done is a click away', async () => {
  interfaceModeStore.getState().showEverything();
  await show();
  // The heading's parent is the section of the quick actions, which keeps the other buttons of the
  // page out of the list.
  const quickActions = page.getByRole('heading', { name: 'Quick actions' }).element().parentElement!;
  expect([...quickActions.querySelectorAll('button')].map(({ textContent }) => textContent)).toEqual([
    'Browse files',
    'Upload',
    'Review security',
    'Query with Athena',
    'Open CloudFront',
    'Event pipelines',
    'S3-compatible',
    'SFTP / WebDAV / FTPS',
  ]);
  await expect
    .element(workspaces)
    .toHaveTextContent(/^Browse6 capabilitiesFiles.*Operate9 capabilities.*Build7 capabilitiesData/);
  await expectAccessible();
});

test('the header follows a switch from an account that is called like its bucket', async () => {
  // Profile and bucket read the same at first, so a leftover of either would show up as "photos"
  // after the switch.
  credentialsStore.setState({ profileName: 'photos' });
  const header = await render(<HomeHeader selectedBucket="photos" />);
  credentialsStore.setState({ profileName: 'work' });
  await header.rerender(<HomeHeader selectedBucket={undefined} />);
  await expect.element(page.getByRole('banner')).toHaveTextContent('work·eu-west-1');
  await expect.element(page.getByRole('banner')).not.toHaveTextContent('photos');
});

test('a search finds what is hidden, opens it, and offers to show its area from now on', async () => {
  // In a window this low the results start out of sight, so the later check for full visibility
  // depends on the scrolling that typing sets off.
  await page.viewport(900, 600);
  await show();
  await search.fill('cdn');
  await expect.element(capabilities).toHaveTextContent('Hidden in Essentials');
  await expect.element(capabilities).toBeInViewport({ ratio: 1 });
  await capabilities.click();
  // The section is passed on even when the capability has none, hence the explicit undefined.
  expect(onNavigate).toHaveBeenCalledWith('cloudfront', undefined);
  await expect.element(page.getByText('CloudFront delivery is hidden in Essentials')).toBeVisible();
  // The search text is still in place, so the same button stays on the page and merely loses its
  // mark.
  await page.getByRole('button', { name: 'Always show Websites & CDN' }).click();
  await expect.element(capabilities).not.toHaveTextContent('Hidden in Essentials');

  await search.fill('spaceship');
  await expect.element(page.getByText('No capabilities match “spaceship”')).toBeVisible();
  // The last match is the button below the message, the one that also puts the focus back into the
  // field.
  await page.getByRole('button', { name: 'Clear search' }).last().click();
  await expect.element(search).toHaveValue('');
  await expect.element(search).toHaveFocus();
});

test('tools of a bucket, Folder Sync and the search open as such, not as a workspace', async () => {
  interfaceModeStore.getState().showEverything();
  const onFolderSync = vi.fn();
  // Subscribing returns the function that ends it, and handing that over stops the listener even
  // if the test fails.
  onTestFinished(subscribeWindowEvent('mirelo:open-folder-sync', onFolderSync));
  const onTopBarAction = vi.fn();
  onTestFinished(subscribeWindowEvent('mirelo:topbar-action', onTopBarAction));
  await show();
  // The description is part of the button's name too, so the pattern fixes only its beginning.
  await page.getByRole('button', { name: /^Batch operations/ }).click();
  await page.getByRole('button', { name: /^Folder sync/ }).click();
  expect(onOpenTool).toHaveBeenCalledWith('batch');
  await page.getByRole('button', { name: /^Time Travel/ }).click();
  expect(onOpenTool).toHaveBeenCalledWith('time-travel');
  expect(onFolderSync).toHaveBeenCalledOnce();
  await page.getByRole('button', { name: /^Search across buckets/ }).click();
  expect(onTopBarAction).toHaveBeenCalledWith({ action: 'search-across-buckets' });
  expect(onNavigate).not.toHaveBeenCalled();
});
