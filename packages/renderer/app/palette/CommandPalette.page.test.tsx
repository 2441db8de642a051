/*
 * Exercises the command palette in a real browser page, by roles, typed text and key presses. Each
 * test draws it with `show`, whose mocks stand for the rest of the window, and opens it with
 * `run`, which sets the flag in the inspector store. The palette reacts to a change of that flag,
 * so `show` has to come before `run`. The stores and the local storage outlive a test, which is
 * why they are set anew before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { credentialsStore, savedAccountsStore } from '../../connections/index.ts';
import { editPolicy, expectAccessible } from '../../testing/index.ts';
import { QuestionHost, ToastProvider } from '../../ui/index.ts';
import {
  accessEditsStore,
  inspectorStore,
  interfaceModeStore,
  readRecentCommands,
  setPendingPaletteQuery,
} from '../../window/index.ts';
import { CommandPalette } from './CommandPalette.tsx';
import type { CommandPaletteProps } from './paletteContext.ts';

const field = page.getByRole('combobox', { name: 'Search commands' });
const highlighted = () => page.getByRole('option', { selected: true });

/** Shows the palette over a page with one button, and answers what the palette did with the window. */
async function show(given: Partial<CommandPaletteProps> = {}) {
  // All but one of these answer undefined, which counts as done: only an answer of false says that
  // the user stayed.
  const deeds = {
    onSelectBucket: vi.fn(),
    onNavigateWorkspace: vi.fn(async () => true),
    onOpenBucketSurface: vi.fn(),
    onOpenDocs: vi.fn(),
    onOpenLegal: vi.fn(),
    onCloudFrontAction: vi.fn(),
    onToggleSidebar: vi.fn(),
    onOpenFolderSync: vi.fn(),
  };
  // `given` is spread last, so a test can replace a default prop or a mock.
  await render(
    <ToastProvider>
      <button type="button">Behind</button>
      <CommandPalette currentWorkspace="home" selectedBucket={undefined} {...deeds} {...given} />
      <QuestionHost />
    </ToastProvider>,
  );
  return deeds;
}

/** Opens the palette, types, and presses keys. */
async function run(query: string, keys = '{Enter}') {
  // If the palette is open already this changes nothing, and the run goes on in the same search,
  // as in the accessibility test.
  inspectorStore.getState().setPaletteOpen(true);
  // Keys go to whatever has the focus, so none may be pressed before the field has it.
  await expect.element(field).toHaveFocus();
  // An empty query leaves the field as it opened, so a query that was waiting for it stays.
  if (query) await userEvent.fill(field, query);
  if (keys) await userEvent.keyboard(keys);
}

beforeEach(() => {
  localStorage.clear();
  interfaceModeStore.setState({ mode: 'essentials', useCases: ['files'], alwaysShow: [] });
  credentialsStore.setState({ buckets: ['photos', 'backups'] });
  // The flag must start as false, or setting it to true would be no change and the palette would
  // stay shut.
  inspectorStore.setState({
    paletteOpen: false,
    recentObjects: [],
    selectedObjectKey: undefined,
    open: false,
  });
});
afterEach(() => {
  // The root element is not part of what a test renders, so a class left on it would last into the
  // next test.
  document.documentElement.className = '';
});

test('the keys alone find and run a command, which is then the first of the recent ones', async () => {
  const { onNavigateWorkspace, onOpenDocs } = await show();
  const behind = page.getByRole('button', { name: 'Behind' });
  await behind.click();
  // Up stays on row 0, the first, and Down goes to row 1, which is Browse.
  await run('', '{ArrowUp}{ArrowDown}');
  await expect.element(highlighted()).toHaveTextContent('Browse');
  await userEvent.keyboard('{Enter}');
  expect(onNavigateWorkspace).toHaveBeenCalledWith('browse', undefined, expect.anything());
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(behind).toHaveFocus();

  // Browse now leads the list as a recent command. With Shift its documentation opens instead, and
  // the command does not run again.
  await run('', '{Shift>}{Enter}{/Shift}');
  expect(onOpenDocs).toHaveBeenCalledWith('workspace-modes', 'Browse');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  await run('', '{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(onNavigateWorkspace).toHaveBeenCalledTimes(1);
  // The id is the catalogue's own, not the "recent-" one of the row.
  expect(readRecentCommands()).toEqual(['workspace-browse']);
});

test('a query left by another part of the window is searched for once', async () => {
  await show();
  setPendingPaletteQuery('Dark theme');
  await run('', '');
  await expect.element(field).toHaveValue('Dark theme');
  await expect.element(highlighted()).toHaveAccessibleName('Dark theme');
  await userEvent.keyboard('{Escape}');
  // The first opening took the waiting query, so this one starts empty.
  await run('', '');
  await expect.element(field).toHaveValue('');
});

test('what is typed reaches the search field after a click beside it', async () => {
  await show();
  await run('', '');
  // A group's heading cannot take the focus, and the dialog keeps the click from taking it out of
  // the field.
  await page.getByText('Workspaces', { exact: true }).click();
  // Pressed as keys, since `fill` would put the focus into the field itself and prove nothing.
  await userEvent.keyboard('home');
  await expect.element(field).toHaveValue('home');
});

test('it opens again in a window that is drawn anew after a crash', async () => {
  await show();
  await run('', '');
  // Unmounting while the palette is open has to reset the flag in the store. Otherwise the next
  // `run` would set true over true, and the new palette would never open.
  await cleanup();
  await show();
  await run('', '');
});

test('of thousands of buckets only the rows in sight are drawn, and the keys lead through them', async () => {
  credentialsStore.setState({ buckets: Array.from({ length: 5000 }, (_, index) => `bucket-${index}`) });
  const { onSelectBucket } = await show();
  // "#" narrows the search to buckets. From row 0, thirty presses lead to row 30.
  await run('#', '{ArrowDown>30/}');
  // The list is at most 480 pixels high with rows of 40, so about 12 are in sight, and a few more
  // are drawn around them.
  expect(page.getByRole('option').all().length).toBeLessThan(60);
  const row = highlighted();
  await expect.element(row).toHaveAccessibleName('bucket-30');
  await expect.element(row).toBeInViewport({ ratio: 0.99 });
  // The focus stays in the field, so this attribute alone tells a screen reader which row is
  // meant. It must name a row that is drawn.
  expect(field.element().getAttribute('aria-activedescendant')).toBe(row.element().id);
  // A bucket has no documentation, so Shift+Enter opens it as Enter does.
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}');
  expect(onSelectBucket).toHaveBeenCalledWith('bucket-30');
});

test('a command that works on a bucket asks for one, and still counts as recent', async () => {
  const { onNavigateWorkspace, onOpenBucketSurface } = await show();
  await run('upload files');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Pick a bucket in the sidebar first.');
  expect(onNavigateWorkspace).toHaveBeenCalledWith('browse');
  expect(onOpenBucketSurface).not.toHaveBeenCalled();
  // The command is recorded before the check for a bucket, so even a run that stops there is
  // remembered.
  expect(readRecentCommands()).toEqual(['transfer-upload-files']);
});

test('a command that the window hides runs all the same', async () => {
  const { onOpenBucketSurface } = await show({ selectedBucket: 'photos' });
  await run('lifecycle');
  expect(onOpenBucketSurface).toHaveBeenCalledWith('bucket-settings', 'lifecycle');

  await run('show everything');
  await expect.element(page.getByText('Every workspace and tool is visible.')).toBeVisible();
  expect(interfaceModeStore.getState().mode).toBe('everything');
});

test('a recent object opens in its folder, unless the user keeps unsaved edits', async () => {
  inspectorStore.setState({ recentObjects: [{ bucket: 'photos', key: '2026/lisbon/1.jpg', at: 1 }] });
  // Leaves an unsaved edit behind, so that opening the object has to ask first.
  editPolicy();
  const { onSelectBucket } = await show();
  await run('lisbon');
  await page.getByRole('button', { name: 'Cancel' }).click();
  expect(onSelectBucket).not.toHaveBeenCalled();

  accessEditsStore.setState({ edits: [] });
  await run('lisbon');
  // The palette does not wait for the command that it starts, so the result is polled for.
  await expect
    .poll(() => inspectorStore.getState())
    .toMatchObject({ open: true, selectedObjectKey: '2026/lisbon/1.jpg' });
  expect(onSelectBucket).toHaveBeenCalledWith('photos', '2026/lisbon/');
});

test('an account that cannot be switched to says why', async () => {
  const region = 'eu-west-1';
  savedAccountsStore.setState({
    accounts: [{ id: '1', label: 'Work', authMethod: 'sso', region, createdAt: '' }],
    activeAccountId: null,
  });
  await show();
  await run('switch work');
  // The toast's title and message are separate elements, and their texts join without a space.
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Switch failedSSO account is missing accountId/roleName.');
});

test('everyone can use it', async () => {
  await show({ selectedBucket: 'photos' });
  // Three states are checked: freshly opened, with the highlight moved by a key, and with nothing
  // found.
  await run('', '');
  await expectAccessible();
  await run('bucket', '{ArrowDown}');
  await expectAccessible();
  await run('zzzz', '');
  await expect.element(page.getByText('No matches.')).toBeVisible();
  await expectAccessible();
});
