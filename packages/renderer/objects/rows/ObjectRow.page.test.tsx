import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { editInPlaceStore } from '../../edit-in-place/index.ts';
import { expectAccessible, untilStill } from '../../testing/index.ts';
import { interfaceModeStore } from '../../window/index.ts';
import { ObjectTableFrame } from '../frame/ObjectTableFrame.tsx';
import type { ObjectListItem } from '../listing/listItem.ts';
import type { ItemActions } from './itemActions.ts';
import { ObjectRow, type ObjectRowProps } from './ObjectRow.tsx';
import { ColumnHead, ObjectTable } from './ObjectTable.tsx';

const file = (name: string, storageClass = 'STANDARD'): ObjectListItem => ({
  key: `2026/${name}`,
  displayName: name,
  isFolder: false,
  size: 1024,
  lastModified: new Date(2026, 6, 12, 15, 4),
  storageClass,
});
const folder: ObjectListItem = {
  key: '2026/raw/',
  displayName: 'raw/',
  isFolder: true,
  size: undefined,
  lastModified: undefined,
  storageClass: undefined,
};

/** Every action; each call is noted as its name and arguments. */
function spies() {
  const calls: unknown[][] = [];
  const note =
    (name: string) =>
    (...args: unknown[]) =>
      calls.push([name, ...args]);
  const names = [
    'onFolderClick onFolderIntent onFileClick onPreview onDownload onCopyArn onCopyCloudFrontUrl onCodeGeneration',
    'onQuery onTags onRename onRenameFolder onMetadata onTransfer onShowVersions onRestore onEditInPlace',
    'onToggleSelect',
  ];
  const actions = Object.fromEntries(
    names
      .join(' ')
      .split(' ')
      .map((name) => [name, note(name)]),
  );
  const onDelete: ItemActions['onDelete'] = (_, item) => calls.push(['onDelete', item.key]);
  return { calls, actions: { ...actions, onDelete } as unknown as Required<ItemActions> };
}

const table = (...rows: ObjectRowProps[]) => (
  <ObjectTableFrame>
    <ObjectTable aria-label="Objects in 2026/">
      <thead>
        <tr>
          <ColumnHead column="select" />
          <ColumnHead column="icon" />
          <ColumnHead column="name">Name</ColumnHead>
          <ColumnHead column="size">Size</ColumnHead>
          <ColumnHead column="lastModified">Last modified</ColumnHead>
          <ColumnHead column="actions">Actions</ColumnHead>
        </tr>
      </thead>
      <tbody>
        {rows.map((row) => (
          <ObjectRow key={row.item.key} {...row} />
        ))}
      </tbody>
    </ObjectTable>
  </ObjectTableFrame>
);
const row = (name: string) => page.getByRole('row', { name });
const button = (name: string) => page.getByRole('button', { name });
const entries = () => [...document.querySelectorAll('[role=menuitem]')].map(({ textContent }) => textContent);

beforeEach(() => {
  interfaceModeStore.getState().showEverything();
  editInPlaceStore.setState({ sessions: [] });
});

test('a row opens its item with the mouse and the keyboard, and leaves its controls alone', async () => {
  const { calls, actions } = spies();
  await render(
    table({ item: folder, rowIndex: 0, ...actions }, { item: file('notes.txt'), rowIndex: 1, ...actions }),
  );
  await row('Open folder raw/').click();
  expect(calls.splice(0).map(([name]) => name)).toEqual([
    'onFolderIntent',
    'onFolderIntent',
    'onFolderClick',
  ]);
  await userEvent.keyboard('{Enter>3/}');
  await row('Open object notes.txt').click();
  await userEvent.keyboard(' ');
  expect(calls.splice(0)).toEqual([
    ['onFolderClick', folder.key],
    ['onFileClick', '2026/notes.txt'],
    ['onFileClick', '2026/notes.txt'],
  ]);

  const box = page.getByRole('checkbox', { name: 'Select notes.txt' });
  await box.click({ modifiers: ['Shift'] });
  await userEvent.keyboard(' ');
  await button('Preview notes.txt').click();
  await userEvent.keyboard('{Tab}{Enter}');
  await button('Delete raw/').click();
  await button('Rename or move folder raw/').click();
  expect(calls.filter(([name]) => name !== 'onFolderIntent')).toEqual([
    ['onToggleSelect', '2026/notes.txt', { range: true }],
    ['onToggleSelect', '2026/notes.txt', { range: false }],
    ['onPreview', '2026/notes.txt'],
    ['onDownload', '2026/notes.txt'],
    ['onDelete', folder.key],
    ['onRenameFolder', folder.key],
  ]);
  expect(row('Open folder raw/').getByRole('button').all()).toHaveLength(2);
});

test('what goes on with an item shows, and anyone can use the table', async () => {
  const { actions } = spies();
  await render(
    table(
      { item: folder, rowIndex: 0, isDeletePending: true, isSelected: true, ...actions },
      { item: file(' notes.txt'), rowIndex: 1, isDownloadPending: true, isInspected: true, ...actions },
      { item: file('a.csv'), rowIndex: 2, ...actions },
    ),
  );
  await expect.element(page.getByRole('status', { name: 'Deleting raw/' })).toBeVisible();
  await expect.element(page.getByRole('status', { name: 'Downloading notes.txt' })).toBeVisible();
  await expect.element(row('Open object notes.txt')).toHaveAttribute('aria-current', 'true');
  await expect.element(page.getByRole('checkbox', { name: 'Select raw/' })).toBeChecked();
  await row('Open object a.csv').hover();
  await expectAccessible();
});

test.each([
  [file('a.txt'), true, true, false],
  [file('a.txt', 'GLACIER_IR'), true, false, false],
  [file('a.txt', 'INTELLIGENT_TIERING'), true, true, true],
  [file('a.txt', 'DEEP_ARCHIVE'), false, false, true],
])('the menu of $storageClass', async (item, canBeEdited, canBeRenamed, canBeRestored) => {
  const { actions } = spies();
  await render(table({ item, rowIndex: 0, ...actions }));
  await button('More actions for a.txt').click();
  const edit = page.getByRole('menuitem', { name: 'Edit in local app' });
  await expect
    .element(edit)
    .toHaveTextContent(canBeEdited ? /app$/ : 'Restore the object from Glacier first');
  expect(edit.element().hasAttribute('data-disabled')).toBe(!canBeEdited);
  expect([entries().includes('Rename'), entries().includes('Restore from Glacier')]).toEqual([
    canBeRenamed,
    canBeRestored,
  ]);
  await userEvent.keyboard('{Escape}');
});

test('the menu holds what is given and fits the file', async () => {
  const { actions } = spies();
  const { onFolderClick, onFileClick, onDownload, onCopyArn, onDelete, onToggleSelect } = actions;
  const least = { onFolderClick, onFileClick, onDownload, onCopyArn, onDelete, onToggleSelect };
  const screen = await render(table({ item: file('DATA.JSONL'), rowIndex: 0, ...actions }));
  await button('More actions for DATA.JSONL').click();
  await expect.element(page.getByRole('menu')).toBeVisible();
  expect(entries()).toEqual([
    'Edit in local app',
    'Copy ARN',
    'Copy CloudFront URL',
    'Generate code',
    'Query with S3 Select',
    'Edit tags',
    'Transfer to bucket or profile',
    'Rename',
    'Edit metadata',
    'View versions',
  ]);
  await expectAccessible();
  await button('More actions for DATA.JSONL').click();
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();

  await screen.rerender(table({ item: file('DATA.JSONL'), rowIndex: 0, ...least }));
  await button('More actions for DATA.JSONL').click();
  await expect.element(page.getByRole('menu')).toBeVisible();
  expect(entries()).toEqual(['Copy ARN']);
  await userEvent.keyboard('{Escape}');
});

test('a right click opens the menu, whose action runs when the keyboard is back at the row', async () => {
  const { calls, actions } = spies();
  const onRename = vi.fn(() => document.activeElement?.getAttribute('aria-label'));
  await render(
    table(
      { item: folder, rowIndex: 0, ...actions },
      { item: file('notes.txt'), rowIndex: 1, ...actions, onRename },
    ),
  );
  await row('Open folder raw/').click({ button: 'right' });
  expect(page.getByRole('menu').query()).toBeNull();
  for (const x of [100, 200]) {
    await row('Open object notes.txt').click({ button: 'right', position: { x, y: 10 } });
    await expect.element(page.getByRole('menu')).toBeVisible();
    await untilStill();
  }
  const { left } = row('Open object notes.txt').element().getBoundingClientRect();
  expect(page.getByRole('menu').element().getBoundingClientRect().left).toBeCloseTo(left + 200, -1);
  await page.getByRole('menuitem', { name: 'Rename' }).click();
  await expect.poll(() => onRename.mock.results[0]?.value).toBe('Open object notes.txt');
  expect(calls.filter(([name]) => name !== 'onFolderIntent')).toEqual([]);
});

test('one tooltip serves all buttons, and goes with them', async () => {
  const { actions } = spies();
  const raw = { item: folder, rowIndex: 0, ...actions };
  const notes = { item: file('notes.txt'), rowIndex: 1, ...actions };
  const screen = await render(table(raw, notes));
  const tooltip = page.getByRole('tooltip');
  await button('Download notes.txt').hover();
  await expect.element(tooltip).toHaveTextContent('Download object');
  await button('Delete raw/').hover();
  await expect.element(tooltip).toHaveTextContent('Delete folder');
  await row('Open folder raw/').hover({ position: { x: 200, y: 10 } });
  await expect.element(tooltip).not.toBeInTheDocument();

  (row('Open object notes.txt').element() as HTMLElement).focus();
  await userEvent.keyboard('{Tab}{Tab}{Tab}');
  await expect.element(tooltip).toHaveTextContent('Download object');
  await screen.rerender(table(raw, { ...notes, isDownloadPending: true }));
  await expect.element(tooltip).not.toBeInTheDocument();
});
