/*
 * Tests the filter bar together with the real `useObjectFilter`, so typed text travels through
 * parsing to the list that remains. `FilteredList` holds the text and feeds the counts and the
 * error back into the bar. The refresh test settles its promises by hand to fix the order in which
 * runs end.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible } from '../../testing/index.ts';
import type { ObjectListItem } from '../../window/index.ts';
import { ObjectFilterBar, type ObjectFilterBarProps } from './ObjectFilterBar.tsx';
import { useObjectFilter } from './useObjectFilter.ts';

/**
 * Each size is 2,097,152 bytes, so both files pass `size > 1MB`. The folder has the same size and
 * is still expected to drop out.
 */
const items: ObjectListItem[] = ['logs/', 'old.log', 'report.pdf'].map((key) => ({
  key,
  displayName: key,
  isFolder: key.endsWith('/'),
  size: 2 ** 21,
  lastModified: new Date(),
  storageClass: 'STANDARD',
}));

/**
 * The props are spread last, so a test can add handlers or replace any value set here.
 */
function FilteredList(props: Partial<ObjectFilterBarProps>) {
  const [text, setText] = useState('');
  const filter = useObjectFilter(text);
  const shown = items.filter(filter.predicate);
  return (
    <>
      <ObjectFilterBar
        value={text}
        onChange={setText}
        totalCount={items.length}
        matchedCount={shown.length}
        error={filter.error}
        {...props}
      />
      <output>{shown.map(({ key }) => key).join(' ')}</output>
    </>
  );
}

const field = page.getByRole('searchbox', { name: 'Filter objects' });

test('the list follows what is typed, and stays whole while that is wrong', async () => {
  await render(<FilteredList />);
  // An `output` element has the role `status`. The list comes after the bar, so the last one is
  // the list.
  const shown = page.getByRole('status').last();
  await userEvent.click(field);
  // Unfinished on purpose: the operator has no value yet, which must give an error and leave all
  // three items shown.
  await userEvent.keyboard('size >');
  await expect.element(page.getByRole('alert')).toHaveTextContent("Invalid: Expected value after 'size >'");
  await expect.element(field).toHaveAccessibleDescription(/Expected value after 'size >'/);
  await expect.element(shown).toHaveTextContent('logs/ old.log report.pdf');
  await expectAccessible();

  await userEvent.keyboard(' 1MB');
  await expect.element(page.getByText('2 / 3')).toBeVisible();
  // Anchored at both ends, so that `logs/` in front would fail the test.
  await expect.element(shown).toHaveTextContent(/^old.log report.pdf$/);

  await userEvent.click(page.getByRole('button', { name: 'Clear object filter' }));
  await expect.element(field).toHaveFocus();
  await expect.element(field).toHaveValue('');
});

test('the help explains the language, and its examples become the filter', async () => {
  await render(<FilteredList onRefresh={() => {}} onUpload={() => {}} />);
  await userEvent.click(page.getByRole('button', { name: 'Filter syntax help' }));
  await expectAccessible();
  await userEvent.click(page.getByRole('button', { name: 'type = folder' }));
  await expect.element(field).toHaveValue('type = folder');
  await expect.element(field).toHaveFocus();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(page.getByText('1 / 3')).toBeVisible();
});

test('a refresh says how it went, the latest one only', async () => {
  const runs: PromiseWithResolvers<void>[] = [];
  const onRefresh = () => {
    runs.push(Promise.withResolvers());
    return runs.at(-1)!.promise;
  };
  const screen = await render(<FilteredList onRefresh={onRefresh} />);
  const refresh = page.getByRole('button', { name: 'Refresh objects' });
  await userEvent.click(refresh);
  await userEvent.click(refresh);
  // The older run fails and the newer one succeeds, so "Refreshed" proves that the outcome of the
  // older is ignored.
  runs[0]!.reject(new Error());
  runs[1]!.resolve();
  await expect.element(page.getByText('Refreshed')).toBeVisible();
  await expect.element(page.getByText('Refreshed')).not.toBeInTheDocument();

  await userEvent.click(refresh);
  await screen.rerender(<FilteredList onRefresh={onRefresh} isRefreshing />);
  const busy = page.getByRole('button', { name: 'Refreshing objects' });
  // Forced, because the click would otherwise wait for a button that counts as disabled while
  // busy. The number of runs must stay at 3.
  await userEvent.click(busy, { force: true });
  expect(runs).toHaveLength(3);
  await expect.element(busy).toHaveFocus();
  // The promise resolves even so, which shows that `refreshFailed` decides the message and not the
  // promise alone.
  await screen.rerender(<FilteredList onRefresh={onRefresh} refreshFailed />);
  runs[2]!.resolve();
  await expect.element(page.getByText('Refresh failed')).toBeVisible();
});
