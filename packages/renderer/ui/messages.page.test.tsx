/*
 * Checks how messages are announced and how a table and a copyable property tell their state. The
 * components are rendered alone in a browser, and the clipboard is replaced through `answerApi`.
 */
import type { ReactElement } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, holdTime } from '../testing/index.ts';
import { Alert, DataTable, InlineNotice, PageState, PropertyRow, ToastProvider } from './index.ts';

// The role does not follow from the tone alone: a successful `Alert` is still an `alert`, while an
// `InlineNotice` becomes one with `danger` and is a `status` without a variant.
test.each<[role: 'alert' | 'status', text: string, message: ReactElement]>([
  ['alert', 'Not listed', <PageState key="" variant="error" title="Not listed" />],
  ['status', 'No access', <PageState key="" variant="permission" title="No access" />],
  ['status', 'Loading data', <DataTable key="" state="loading" />],
  ['status', 'No data', <DataTable key="" state="empty" />],
  ['status', 'Delayed', <InlineNotice key="">Delayed</InlineNotice>],
  ['alert', 'Failed', <InlineNotice key="" variant="danger" title="Failed" />],
  ['alert', 'Saved', <Alert key="" variant="success" title="Saved" />],
])('has the role %s: %s', async (role, text, message) => {
  await render(message);
  await expect.element(page.getByRole(role)).toHaveTextContent(text);
});

test('a table gives way to its state', async () => {
  const rows = (
    <tbody>
      <tr>
        <td>reports/2026.csv</td>
      </tr>
    </tbody>
  );
  const screen = await render(<DataTable>{rows}</DataTable>);
  await expect.element(page.getByRole('table')).toBeVisible();
  // The same rows are passed again, so it is the state alone that takes the table away.
  await screen.rerender(<DataTable state="error">{rows}</DataTable>);
  await expect.element(page.getByRole('table')).not.toBeInTheDocument();
});

test('a property is copied, and says when that fails', async () => {
  const copied: string[] = [];
  // `void` drops the new length that `push` returns, so the promise resolves to nothing.
  answerApi({ writeClipboardText: async (text) => void copied.push(text) });
  await render(
    <ToastProvider>
      <PropertyRow label="ARN" value="…archive" copyable="arn:aws:s3:::archive" />
      <PropertyRow label="Notes" value="Long" copyable="Long" multiline />
      <PropertyRow label="Region" value="eu-central-1" />
    </ToastProvider>,
  );
  // No name is given, so exactly one button may exist: neither the multiline row nor the one
  // without `copyable` has any.
  await page.getByRole('button').click();
  // Title and text are separate elements, and their contents are joined without a space.
  await expect.element(page.getByRole('status')).toHaveTextContent('Copiedarn:aws:s3:::archive');
  expect(copied).toEqual(['arn:aws:s3:::archive']);

  answerApi({ writeClipboardText: () => Promise.reject(new Error('Clipboard is busy')) });
  await page.getByRole('button', { name: 'Copy ARN' }).click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Copy FailedCould not copy. Select and copy the value manually.');
});

test('a check mark belongs to the text that was copied', async () => {
  holdTime();
  answerApi({ writeClipboardText: async () => {} });
  const row = (text: string) => (
    <ToastProvider>
      <PropertyRow label="ARN" value={text} copyable={text} />
    </ToastProvider>
  );
  const { container, rerender } = await render(row('a'));
  await page.getByRole('button', { name: 'Copy ARN' }).click();
  // The copy is asynchronous, so the mark is waited for.
  await expect.poll(() => container.querySelector('.lucide-check')).toBeTruthy();
  await rerender(row('b'));
  // This is checked at once, without waiting: the mark must go with the very render that turns `a`
  // into `b`.
  expect(container.querySelector('.lucide-check')).toBeNull();
});
