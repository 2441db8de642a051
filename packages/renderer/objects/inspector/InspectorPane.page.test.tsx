import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import type { ObjectListItem } from '../../window/index.ts';
import { InspectorPane, type InspectorPaneProps } from './InspectorPane.tsx';

const file = (key: string, more: Partial<ObjectListItem> = {}): ObjectListItem => ({
  key,
  displayName: key,
  isFolder: false,
  size: 1536,
  lastModified: new Date(2026, 6, 31),
  storageClass: 'STANDARD',
  ...more,
});

async function inspect(props: Partial<InspectorPaneProps>) {
  const calls = vi.fn();
  const log =
    (name: string) =>
    (...args: unknown[]) =>
      calls(name, ...args);
  await render(
    inWindow(
      <InspectorPane
        bucketName="photos"
        item={undefined}
        selectedItems={[]}
        onClose={log('close')}
        openTool={(id, { items = [] } = {}) => calls(id, ...items)}
        onClearSelection={log('clear')}
        {...props}
      />,
    ),
  );
  return calls;
}
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

test('one object: what it is, where it is, and what can be done with it', async () => {
  const writeClipboardText = vi.fn(async () => {});
  const previewObject = vi.fn();
  answerApi({ writeClipboardText, previewObject });
  const item = file(' a//100% +.PNG ', { size: 5 * 1024 ** 2 });
  const calls = await inspect({ item, selectedItems: [item] });
  await expect.element(page.getByText('5.00 MB')).toBeVisible();
  await expectAccessible();

  await press('Copy S3 URI');
  await press('Copy ARN');
  expect(writeClipboardText.mock.calls).toEqual([
    ['s3://photos/ a//100% +.PNG '],
    ['arn:aws:s3:::photos/ a//100% +.PNG '],
  ]);
  for (const name of ['Preview', 'Download', 'Share link', 'Rename', 'Delete']) await press(name);
  expect(calls.mock.calls).toEqual([
    ['object-preview', item],
    ['object-download', item],
    ['object-presigned-url', item],
    ['object-rename', item],
    ['object-delete', item],
  ]);
  // A picture of this size is not read unasked.
  expect(previewObject).not.toHaveBeenCalled();
});

test('a small picture is shown, and an archived object cannot be renamed', async () => {
  const dot = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';
  const previewBlob = await (await fetch(dot)).blob();
  answerApi({
    previewObject: async () => ({ success: true, metadata: { size: 43, mime: 'image/gif' }, previewBlob }),
  });
  await inspect({ item: file('dot.gif') });
  await expect.element(page.getByRole('img', { name: 'dot.gif' })).toBeVisible();
  await inspect({ item: file('old.gif', { storageClass: 'GLACIER' }) });
  await expect.element(page.getByText('GLACIER')).toBeVisible();
  expect(page.getByRole('img', { name: 'old.gif' }).query()).toBeNull();
  expect(page.getByRole('button', { name: 'Rename' }).elements()).toHaveLength(1);
});

test('what is checked is summed up, with the folders that would be deleted as well', async () => {
  const calls = await inspect({
    item: file('a'),
    selectedItems: [file('a'), file('b'), file('c/', { isFolder: true, size: undefined })],
  });
  await expect.element(page.getByText('2 files and 1 folder')).toBeVisible();
  await expect.element(page.getByText('3.00 KB')).toHaveTextContent('3.00 KB1 unknown');
  await expectAccessible();
  await press('Delete 3');
  await press('Clear selection');
  expect(calls.mock.calls.map(([name]) => name)).toEqual(['selection-delete', 'clear']);
});

test('with nothing selected it says how to, and Escape closes it', async () => {
  const calls = await inspect({});
  await expect.element(page.getByText('Click an object in the list')).toBeVisible();
  await expectAccessible();
  // The first Escape is for the tooltip.
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByRole('tooltip')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('tooltip')).not.toBeInTheDocument();
  expect(calls).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(calls.mock.calls).toEqual([['close']]);
});
