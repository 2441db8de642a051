/*
 * Drives the documentation screen in a real browser, through deep links, search, the command
 * palette, the Essentials notice and the narrow layout. Requests are made by rendering the screen
 * again with a new request number, and results are awaited, since scrolling and marking follow
 * after a render. The tests share module-level stores with the app code, so one that changes the
 * interface mode has to put it back.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible } from '../testing/index.ts';
import { inspectorStore, interfaceModeStore, takePendingPaletteQuery } from '../window/index.ts';
import { DocsScreen } from './DocsScreen.tsx';

const heading = (name: string) => page.getByRole('heading', { name, exact: true });
/**
 * Gives undefined while no section is marked, which lets expect.poll try again until the mark
 * appears.
 */
const marked = () => document.querySelector('[data-deep-link-target]')?.id;
/**
 * A locator is looked up on each use, so it can be made here before anything is rendered.
 */
const search = page.getByRole('combobox', { name: 'Search documentation' });

// Wide enough for the sidebar; the narrow test overrides this with 500 pixels.
beforeEach(() => page.viewport(1000, 600));

test('a request leads to its section, and again from another page', async () => {
  const screen = await render(<DocsScreen />);
  await expect.element(heading('Corvane Documentation')).toBeVisible();
  // Case, spaces and the hyphen of the section name are mixed on purpose: it must still resolve to
  // tools-that-come-along.
  const place = { initialPageId: 'installation', initialSection: 'tools THAT come-along' };
  await screen.rerender(<DocsScreen {...place} request={1} />);
  await expect.poll(marked).toBe('doc-section-tools-that-come-along');
  await expectAccessible(document.body);

  await page.getByRole('button', { name: 'Auto-Updates' }).last().click();
  await expect.element(heading('Auto-Updates')).toBeVisible();
  // The place is the same as before and only the number goes from 1 to 2, which shows that a
  // repeated request is followed again.
  await screen.rerender(<DocsScreen {...place} request={2} />);
  await expect.poll(marked).toBe('doc-section-tools-that-come-along');

  // An unknown page id leaves the page that was open, here Installation from request 2.
  await screen.rerender(<DocsScreen initialPageId="nowhere" request={3} />);
  await expect.element(heading('Installation')).toBeVisible();
  await page.getByRole('button', { name: 'Back to contents' }).click();
  await expect.element(heading('Corvane Documentation')).toBeVisible();
});

test('the page that is shown is in sight among the others, and its section in the text', async () => {
  await render(
    <DocsScreen initialPageId="ai-agent-access" initialSection="When It Does Not Work" request={1} />,
  );
  const navigation = page.getByRole('complementary', { name: 'Documentation navigation' });
  // A ratio of 1 demands that the whole button is in view, not just an edge of it.
  await expect
    .element(navigation.getByRole('button', { name: /^AI Agent Access.*Gateway/ }))
    .toBeInViewport({ ratio: 1 });
  await expect.element(heading('When It Does Not Work')).toBeInViewport({ ratio: 1 });
});

test('a page is found and opened by keyboard, and a command of it in the palette', async () => {
  await render(<DocsScreen />);
  await search.click();
  await userEvent.keyboard('nothing like it');
  await expect.element(page.getByRole('status')).toHaveTextContent('No results found');
  await page.getByRole('button', { name: 'Clear documentation search' }).click();
  await expect.element(search).toHaveFocus();
  // Typed without another click, so it relies on the focus that clearing gave back to the search
  // field.
  await userEvent.keyboard('ends everything{ArrowDown}{Enter}');
  await expect.element(heading('Logging Out').first()).toBeVisible();
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();

  await page.getByRole('button', { name: /^Log out/ }).click();
  expect(inspectorStore.getState().paletteOpen).toBe(true);
  expect(takePendingPaletteQuery()).toBe('Log out');
});

test('a page says that Essentials hides what it names, and brings that back', async () => {
  const before = interfaceModeStore.getState();
  // Registered before the first change, so the mode is restored even if an assertion fails. The
  // true replaces the whole state instead of merging into it.
  onTestFinished(() => void interfaceModeStore.setState(before, true));
  before.applySelection({ useCases: ['files'], showEverything: false });
  const screen = await render(<DocsScreen initialPageId="bucket-policy" request={1} />);
  const showEverything = page.getByRole('button', { name: 'Show everything' });
  await showEverything.click();
  await expect.element(showEverything).not.toBeInTheDocument();

  // No new render is requested here: the notice has to return through its store subscription
  // alone.
  interfaceModeStore.getState().enableEssentials();
  await expect.element(showEverything).toBeVisible();
  await screen.rerender(<DocsScreen initialPageId="uploading" request={2} />);
  await expect.element(heading('Uploading')).toBeVisible();
  await expect.element(showEverything).not.toBeInTheDocument();
});

test('a narrow window has the contents in a sheet', async () => {
  await page.viewport(500, 600);
  await render(<DocsScreen />);
  await page.getByRole('button', { name: 'Open documentation navigation' }).click();
  const sheet = page.getByRole('dialog', { name: 'Documentation' });
  // Searched within the sheet, so that a button of the same name on the page behind it cannot
  // match.
  await sheet.getByRole('button', { name: 'Installation' }).click();
  await expect.element(sheet).not.toBeInTheDocument();
  await expect.element(heading('Installation')).toBeVisible();
});
