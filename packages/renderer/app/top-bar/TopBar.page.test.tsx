/*
 * Renders the bar in a browser page beside a plain text field and checks what a user sees and
 * reaches: transfer counts, the rows of the tools menu, the palette shortcut, dialogs opened by
 * window events, the search and the layout. The tests put their situation straight into the shared
 * stores, mostly before `show()` mounts the bar, and then act through page locators. Those stores
 * outlive a test, so a hook after each one resets several of them.
 */
import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, leftWorkStore, regionStore } from '../../connections/index.ts';
import { editInPlaceStore } from '../../edit-in-place/index.ts';
import { expectAccessible, inWindow } from '../../testing/index.ts';
import { transfersPanelStore } from '../../transfers/index.ts';
import { BusyOverlay, Input } from '../../ui/index.ts';
import { inspectorStore, interfaceModeStore, sendWindowEvent } from '../../window/index.ts';
import { TopBar, type TopBarProps } from './TopBar.tsx';

/**
 * The idle summary; cases spread it and override just the counts they are about.
 */
const none = { active: 0, attention: 0, paused: 0, done: 0 };

// Region, profile name and viewport are not put back here, so a test that depends on one of them
// sets it itself.
afterEach(() => {
  editInPlaceStore.setState({ sessions: [] });
  leftWorkStore.setState({ works: [] });
  transfersPanelStore.setState({ summary: none });
  inspectorStore.setState({ paletteOpen: false });
  interfaceModeStore.setState(interfaceModeStore.getInitialState());
});

/**
 * `props` is spread last, so a test can replace a default, even with an explicit `undefined`. The
 * field gives the shortcut tests a place outside the bar to type in.
 */
function show(props: Partial<TopBarProps> = {}) {
  return render(
    inWindow(
      <>
        <TopBar
          onToggleSidebar={() => {}}
          onNavigate={() => {}}
          viewMode="browse"
          onViewModeChange={async () => true}
          {...props}
        />
        <Input aria-label="Bucket name" />
      </>,
    ),
  );
}

/**
 * A locator looks for its element at each use, so it can be made before anything is rendered.
 */
const tools = page.getByRole('button', { name: 'Application tools' });
/**
 * The cast lets a session carry just these two fields; anything else read from it is undefined at
 * run time.
 */
const edit = (status: EditSession['status'], pendingChange = false) =>
  ({ status, pendingChange }) as EditSession;

// The counts follow `useTransferActivity`: attention is failed + max(paused, left) + edits that
// want the user. The fourth case gives 0 + max(1, 0) + 3 = 4, from a conflict, an error and a
// paused edit with a pending change; a paused edit without one adds nothing, as the second case
// shows. With 3 left uploads and 2 paused it is max(2, 3) = 3, not 5. In the last case a
// downloading edit brings up the button although 0 transfers are active.
test.each([
  { summary: { ...none, done: 3 }, edits: [], detail: 'Uploads, downloads and moves' },
  {
    summary: { ...none, active: 150 },
    edits: [edit('watching'), edit('paused')],
    button: 'Transfers: 150 active',
    shown: '99+',
    detail: '150 active',
  },
  {
    summary: { ...none, active: 3, attention: 1 },
    edits: [],
    button: 'Transfers: 3 active, 1 paused or need attention',
    shown: '3',
    detail: '3 active, 1 need attention',
  },
  {
    summary: { ...none, paused: 1 },
    edits: [edit('conflict'), edit('error'), edit('paused', true)],
    button: 'Transfers: 0 active, 4 paused or need attention',
    detail: '4 paused or need attention',
    dot: true,
  },
  {
    // Of those that wait in another account, the list has two.
    summary: { ...none, paused: 2 },
    edits: [],
    left: 3,
    button: 'Transfers: 0 active, 3 paused or need attention',
    detail: '3 paused or need attention',
    dot: true,
  },
  {
    summary: none,
    edits: [edit('downloading')],
    button: 'Transfers: 0 active',
    detail: 'Uploads, downloads and moves',
  },
])(
  'tells of transfers: $detail',
  async ({ summary, edits, left = 0, button, shown = '', detail, dot = false }) => {
    transfersPanelStore.setState({ summary });
    editInPlaceStore.setState({ sessions: edits });
    leftWorkStore.setState({ works: [{ profileName: 'work', endpoint: 'aws', counts: { uploads: left } }] });
    await show();
    const transfers = page.getByTestId('transfers-toolbar-button');
    if (button) {
      await expect.element(transfers).toHaveAccessibleName(button);
      await expect.element(transfers).toHaveTextContent(shown);
    } else await expect.element(transfers).not.toBeInTheDocument();
    // The dot stands for `isStuck`, so the case with 3 active and 1 in need of attention has none.
    expect(page.getByTestId('top-bar-overflow-attention').elements()).toHaveLength(dot ? 1 : 0);
    await tools.click();
    // The row's text content runs title and detail together without a space.
    await expect.element(page.getByTestId('overflow-transfers')).toHaveTextContent(`Transfers${detail}`);
  },
);

test('shows only the tools that the user works with, until he wants everything, and takes that back', async () => {
  // 'data' brings the Storage Lens row; 'automation' is not among the use cases, so the AWS CLI
  // row stays away until everything is shown.
  interfaceModeStore.setState({ mode: 'essentials', useCases: ['files', 'data'], firstRunComplete: true });
  await show();
  // Leaves the menu open, so the caller can click a row straight after, but the menu must be
  // closed again before the next call.
  const rows = async () => {
    await tools.click();
    await expect.element(page.getByRole('menu')).toBeVisible();
    return [...document.querySelectorAll('[role=menuitem]')].map(
      (row) => row.querySelector('span > span')?.textContent,
    );
  };
  const always = ['Theme', 'Add new profile'];
  const essentials = ['Showing Essentials', 'Show everything', 'Transfers', 'Storage Lens', 'Language'];
  expect(await rows()).toEqual([...essentials, ...always]);
  await expect
    .element(page.getByRole('menuitem', { name: /^Showing Essentials/ }))
    .toHaveAccessibleName(
      'Showing Essentials for Files & sharing, Data & analytics. Choose what you use S3 for',
    );
  const showEverything = page.getByTestId('essentials-show-everything');
  await showEverything.click();
  // The menu lies over the toast until it has faded.
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  await page.getByRole('button', { name: 'Undo' }).click();
  expect(await rows()).toEqual([...essentials, ...always]);
  await showEverything.click();
  expect(await rows()).toEqual([
    'Transfers',
    'Storage Lens',
    'AWS CLI',
    'Language',
    'What I use S3 for',
    ...always,
  ]);
});

test.each(['{Control>}k{/Control}', '{Meta>}{Shift>}K{/Shift}{/Meta}'])(
  '%s in a field opens the command palette and types nothing',
  async (keys) => {
    await show();
    const field = page.getByRole('textbox', { name: 'Bucket name' });
    await field.click();
    await userEvent.keyboard(keys);
    expect(inspectorStore.getState().paletteOpen).toBe(true);
    // A second press leaves the palette open: the shortcut sets the state and does not toggle it.
    await userEvent.keyboard(keys);
    expect(inspectorStore.getState().paletteOpen).toBe(true);
    await expect.element(field).toHaveValue('');
  },
);

test('the command palette opens with the key of a Russian keyboard, too', async () => {
  await show();
  // The key gives a Cyrillic letter, so the match has to come from the physical `code`. The
  // listener runs within `dispatchEvent`, so the store can be read at once, without waiting.
  document.body.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'л', code: 'KeyK', ctrlKey: true, bubbles: true }),
  );
  expect(inspectorStore.getState().paletteOpen).toBe(true);
});

test('the command palette opens over no menu, and not while the window is busy', async () => {
  await show();
  await tools.click();
  await expect.element(page.getByRole('menu')).toBeVisible();
  await userEvent.keyboard('{Control>}k{/Control}');
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  await expect.element(tools).toHaveFocus();
  expect(inspectorStore.getState().paletteOpen).toBe(true);

  // Without this reset the flag from the first half would still be true, and the last expectation
  // would fail.
  inspectorStore.setState({ paletteOpen: false });
  // Rendered beside the bar, not in it: the shortcut looks for the overlay in the whole document.
  await render(<BusyOverlay message="Switching profile..." />);
  await userEvent.keyboard('{Control>}k{/Control}');
  expect(inspectorStore.getState().paletteOpen).toBe(false);
});

test('opens its tools for whoever asks', async () => {
  await show();
  const ask = (action: string) => sendWindowEvent('mirelo:topbar-action', { action });
  const shown = [
    ['language', page.getByRole('dialog', { name: 'Language and region' })],
    ['support', page.getByRole('dialog', { name: 'Contact Support' })],
    ['aws-cli', page.getByRole('dialog', { name: 'AWS CLI Terminal' })],
    ['storage-lens', page.getByRole('dialog', { name: 'S3 Storage Lens' })],
    ['log-out', page.getByRole('alertdialog', { name: 'Log out of this machine?' })],
    ['search-across-buckets', page.getByRole('searchbox', { name: 'Search across buckets' })],
  ] as const;
  // Each one is gone before the next is asked for, so what becomes visible comes from that action
  // alone.
  for (const [action, opened] of shown) {
    ask(action);
    await expect.element(opened).toBeVisible();
    await userEvent.keyboard('{Escape}');
    await expect.element(opened).not.toBeInTheDocument();
  }
});

test('has no search before anyone can open what it finds', async () => {
  await show({ onNavigate: undefined });
  expect(page.getByRole('button', { name: 'Search across buckets' }).elements()).toHaveLength(0);
  // With no search mounted, the action ends in a toast instead.
  sendWindowEvent('mirelo:topbar-action', { action: 'search-across-buckets' });
  await expect.element(page.getByText('Connect an AWS profile to search across buckets.')).toBeVisible();
});

test('opens a feature that the search found', async () => {
  const onViewModeChange = vi.fn(async () => true);
  await show({ onViewModeChange });
  await page.getByRole('button', { name: 'Search across buckets' }).click();
  // Typed without a click on the field, so the panel has to take the focus when it opens. Enter
  // runs the found feature, which reaches the callback through `openFeature`.
  await userEvent.keyboard('express{Enter}');
  expect(onViewModeChange).toHaveBeenCalledWith('operate', undefined, expect.anything());
});

test('fits into a narrow window, with the longest that it may have to say', async () => {
  await page.viewport(900, 600);
  regionStore.getState().setRegion('ap-southeast-1');
  credentialsStore.setState({ profileName: 'analytics-production-read-only' });
  transfersPanelStore.setState({ summary: { ...none, active: 150 } });
  await show();
  const controls = [...document.querySelectorAll('[data-slot=top-bar] button')].map((control) =>
    control.getBoundingClientRect(),
  );
  // A gap is a button's left edge minus the right edge of the one before; a negative one means
  // overlap. A button that starts at 96 after one that ends at 100 gives -4. The first is measured
  // from 0, so it may not stick out on the left.
  expect(
    controls.map(({ left }, at) => left - (controls[at - 1]?.right ?? 0)).filter((gap) => gap < 0),
  ).toEqual([]);
  expect(controls.at(-1)!.right).toBeLessThanOrEqual(900);

  await page.getByRole('button', { name: 'Search across buckets' }).click();
  const panel = document.querySelector('[data-slot=search-panel]')!.getBoundingClientRect();
  expect(panel.left).toBeGreaterThanOrEqual(0);
});

test('is accessible', async () => {
  await page.viewport(1200, 600);
  // Brings in the rows that Essentials would leave out; the paused transfer below adds the toolbar
  // button and the dot, so the check covers them too.
  interfaceModeStore.getState().showEverything();
  credentialsStore.setState({ profileName: '' });
  transfersPanelStore.setState({ summary: { ...none, paused: 1 } });
  await show();
  await expectAccessible();
  await tools.click();
  await expectAccessible(page.getByRole('menu').element());
});
