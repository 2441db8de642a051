/*
 * Runs the table's rows in a real browser and checks what mouse and keyboard make of them. Most
 * tests build their actions with `spies`, render rows through `table`, and compare the noted calls
 * or the roles and names on the page. The menu's tools come from the context, while the row's own
 * tool buttons come from the actions.
 */
import { FolderPen } from 'lucide-react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible, untilStill } from '../../testing/index.ts';
import {
  interfaceModeStore,
  type ObjectListItem,
  type Tool,
  type ToolSubject,
  ToolsContext,
} from '../../window/index.ts';
import { BrowserListPane } from '../frame/BrowserSplit.tsx';
import { ObjectTableFrame } from '../frame/ObjectTableFrame.tsx';
import type { ItemActions } from './itemActions.ts';
import { ObjectRow, type ObjectRowProps } from './ObjectRow.tsx';
import { ColumnHead, ObjectTable } from './ObjectTable.tsx';

/**
 * The key has the folder in front and the displayed name has not, so a test can tell which of them
 * was used. Months count from 0: 6 is July.
 */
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

/** What a row can do; each call is noted as its name and arguments. */
function spies() {
  const calls: unknown[][] = [];
  const note =
    (name: string) =>
    (...args: unknown[]) =>
      void calls.push([name, ...args]);
  const actions: ItemActions = {
    bucketName: 'photos',
    onFolderClick: note('onFolderClick'),
    onFolderIntent: note('onFolderIntent'),
    onFileClick: note('onFileClick'),
    // Notes the keys of the items, or the path if there are none. Deleting and moving a folder
    // thus both note its key, though they receive it in different ways.
    openTool: (id, { items = [], currentPath } = {}) =>
      calls.push([id, ...items.map(({ key }) => key), ...(items.length ? [] : [currentPath])]),
    onToggleSelect: note('onToggleSelect'),
    fileTools: [],
    folderTools: [moveFolder],
  };
  return { calls, actions };
}

const moveFolder: Tool = {
  id: 'prefix-move',
  on: 'folder',
  label: 'Rename or move',
  icon: FolderPen,
  rowButton: { hint: 'Rename or move folder', label: (name) => `Rename or move folder ${name}` },
};
const objectTool = (id: string, place: number, more: Partial<Tool> = {}): Tool => ({
  id,
  on: 'object',
  label: id,
  icon: FolderPen,
  menu: [1, place],
  ...more,
});
const isArchived = ({ items: [item] }: ToolSubject) => item?.storageClass === 'GLACIER';
/**
 * The places are out of order on purpose of the test: 3, 1, 2 must come out as Copy, Edit,
 * Restore.
 */
const objectTools = [
  objectTool('Restore', 3, {
    // A refusal keeps the tool out of the menu, so Restore is listed for archived files only. Its
    // texts can be empty, as just its presence counts here.
    refusal: (subject) => (isArchived(subject) ? undefined : { title: '', message: '' }),
  }),
  objectTool('Copy', 1),
  objectTool('Edit', 2, {
    // An obstacle leaves the entry in the menu but disables it, whereas no offer at all, as for
    // Versions, takes it out.
    useOffer: (subject) => ({ obstacle: isArchived(subject) ? 'Restore it first' : undefined }),
  }),
  objectTool('Versions', 4, { useOffer: () => undefined }),
  objectTool('Not in the menu', 5, { menu: undefined } as object),
];

const table = (...rows: ObjectRowProps[]) => (
  <ToolsContext value={objectTools}>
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
  </ToolsContext>
);
const row = (name: string) => page.getByRole('row', { name });
const button = (name: string) => page.getByRole('button', { name });
/**
 * Reads the page at once without waiting, so the menu has to be visible before this is called.
 */
const entries = () => [...document.querySelectorAll('[role=menuitem]')].map(({ textContent }) => textContent);

// The store outlives a single test, so it is set anew before each.
beforeEach(() => {
  interfaceModeStore.getState().showEverything();
});

test('a row opens its item with the mouse and the keyboard, and leaves its controls alone', async () => {
  const { calls, actions } = spies();
  await render(
    table({ item: folder, rowIndex: 0, ...actions }, { item: file('notes.txt'), rowIndex: 1, ...actions }),
  );
  const intent = ['onFolderIntent', folder.key];
  await row('Open folder raw/').hover();
  // The row tells more than once where the pointer has been since the last test.
  expect(calls.splice(0)).toContainEqual(intent);
  await row('Open folder raw/').click();
  // `splice(0)` hands over the calls and empties the list, so that each check sees only what came
  // since the last one.
  expect(calls.splice(0)).toEqual([intent, ['onFolderClick', folder.key]]);
  // Enter is pressed three times before it is released, as when it is held down. The folder may
  // open only once.
  await userEvent.keyboard('{Enter>3/}');
  await row('Open object notes.txt').click();
  await userEvent.keyboard(' ');
  expect(calls.splice(0)).toEqual([
    ['onFolderClick', folder.key],
    ['onFileClick', '2026/notes.txt'],
    ['onFileClick', '2026/notes.txt'],
  ]);

  const box = page.getByRole('checkbox', { name: 'Select notes.txt' });
  // Shift asks for a range, and the space bar after it for a single item. Neither may open the row
  // as well, which the full list of calls below would show.
  await box.click({ modifiers: ['Shift'] });
  await userEvent.keyboard(' ');
  await button('Preview notes.txt').click();
  // Tab goes from Preview to the next button, Download, and Enter presses it.
  await userEvent.keyboard('{Tab}{Enter}');
  await button('Delete raw/').click();
  await button('Rename or move folder raw/').click();
  // The pointer crosses the folder's row on its way to the buttons, and the intents this notes are
  // left out.
  expect(calls.filter(([name]) => name !== 'onFolderIntent')).toEqual([
    ['onToggleSelect', '2026/notes.txt', { range: true }],
    ['onToggleSelect', '2026/notes.txt', { range: false }],
    ['object-preview', '2026/notes.txt'],
    ['object-download', '2026/notes.txt'],
    ['object-delete', folder.key],
    ['prefix-move', folder.key],
  ]);
  // A folder has its one tool and Delete, but no preview, download or menu.
  expect(row('Open folder raw/').getByRole('button').all()).toHaveLength(2);
});

test('on a Mac, ⌘ checks and Ctrl stands for the right button', async () => {
  // Has to be in place before the row is rendered and clicked, and is undone after the test even
  // if that fails.
  vi.spyOn(navigator, 'platform', 'get').mockReturnValue('MacIntel');
  onTestFinished(() => void vi.restoreAllMocks());
  const { calls, actions } = spies();
  await render(table({ item: file('notes.txt'), rowIndex: 0, ...actions }));
  await row('Open object notes.txt').click({ modifiers: ['Control'] });
  await row('Open object notes.txt').click({ modifiers: ['Meta'] });
  // The click with Control is missing here: it neither opened nor checked the file.
  expect(calls).toEqual([['onToggleSelect', '2026/notes.txt', { range: false }]]);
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
  // The file's name starts with a space, yet it is found without: a run of spaces counts as one
  // when names are matched.
  await expect.element(page.getByRole('status', { name: 'Downloading notes.txt' })).toBeVisible();
  await expect.element(row('Open object notes.txt')).toHaveAttribute('aria-current', 'true');
  await expect.element(page.getByRole('checkbox', { name: 'Select raw/' })).toBeChecked();
  // Pointing at the row shows its buttons, so that they are part of the accessibility check.
  await row('Open object a.csv').hover();
  await expectAccessible();
});

test('the menu lists in order what is for the file, and says what stands in the way', async () => {
  const { actions } = spies();
  const screen = await render(table({ item: file('a.txt'), rowIndex: 0, ...actions }));
  const menu = page.getByRole('menu');
  await button('More actions for a.txt').click();
  await expect.element(menu).toBeVisible();
  expect(entries()).toEqual(['Copy', 'Edit']);
  await expectAccessible();
  // The second click must close the menu. If the press closed it first, the click would open it
  // again.
  await button('More actions for a.txt').click();
  await expect.element(menu).not.toBeInTheDocument();

  // The key stays the same, so this is the same row with another storage class, not a new one.
  await screen.rerender(table({ item: file('a.txt', 'GLACIER'), rowIndex: 0, ...actions }));
  await button('More actions for a.txt').click();
  await expect.element(menu).toBeVisible();
  // The text of an entry runs straight into that of its obstacle.
  expect(entries()).toEqual(['Copy', 'EditRestore it first', 'Restore']);
  await expect.element(page.getByRole('menuitem', { name: 'Edit' })).toHaveAttribute('aria-disabled', 'true');
  await userEvent.keyboard('{Escape}');
});

test('a right click opens the menu, whose action runs when the keyboard is back at the row', async () => {
  const { calls, actions } = spies();
  // Returns the label of whatever has the focus at the time of the call, which tells if the focus
  // was back before the action ran.
  const openTool = vi.fn(() => document.activeElement?.getAttribute('aria-label'));
  await render(
    table(
      { item: folder, rowIndex: 0, ...actions },
      { item: file('notes.txt'), rowIndex: 1, ...actions, openTool },
    ),
  );
  await row('Open folder raw/').click({ button: 'right' });
  expect(page.getByRole('menu').query()).toBeNull();
  // The second right click comes while the first menu is open, and must open one at the new place.
  for (const x of [100, 200]) {
    await row('Open object notes.txt').click({ button: 'right', position: { x, y: 10 } });
    await expect.element(page.getByRole('menu')).toBeVisible();
    await untilStill();
  }
  const { left } = row('Open object notes.txt').element().getBoundingClientRect();
  // A precision of -1 allows a difference of less than 5 pixels.
  expect(page.getByRole('menu').element().getBoundingClientRect().left).toBeCloseTo(left + 200, -1);
  await page.getByRole('menuitem', { name: 'Copy' }).click();
  // The action waits until the menu has closed, so its result is polled for.
  await expect.poll(() => openTool.mock.results[0]?.value).toBe('Open object notes.txt');
  // Neither the right clicks nor the choice in the menu may count as a click on the row.
  expect(calls.filter(([name]) => name !== 'onFolderIntent')).toEqual([]);
});

test('in a narrow list beside the Inspector the buttons leave the name in sight', async () => {
  const { actions } = spies();
  const { container } = await render(
    <BrowserListPane inspectorOpen listRatio={1}>
      {table({ item: file('notes.txt'), rowIndex: 0, ...actions })}
    </BrowserListPane>,
  );
  // Buttons hidden by CSS have no role on the page and are not counted. With no file tools there
  // are four: Preview, Download, the menu's and Delete.
  const shown = () => row('Open object notes.txt').getByRole('button').elements().length;
  container.style.width = '300px';
  await expect.poll(shown).toBe(4);
  // Below the narrow limit only the button with `aria-haspopup` is left.
  container.style.width = '200px';
  await expect.poll(shown).toBe(1);
  await expect.element(button('More actions for notes.txt')).toBeVisible();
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
  // This spot of the row is away from its buttons, so the tooltip has to go although the pointer
  // is still on the row.
  await row('Open folder raw/').hover({ position: { x: 200, y: 10 } });
  await expect.element(tooltip).not.toBeInTheDocument();

  (row('Open object notes.txt').element() as HTMLElement).focus();
  // From the row, the three tabs lead to the checkbox, Preview and Download.
  await userEvent.keyboard('{Tab}{Tab}{Tab}');
  await expect.element(tooltip).toHaveTextContent('Download object');
  // The spinner replaces the focused button. The tooltip must go with it, though neither pointer
  // nor keyboard was moved.
  await screen.rerender(table(raw, { ...notes, isDownloadPending: true }));
  await expect.element(tooltip).not.toBeInTheDocument();
});
