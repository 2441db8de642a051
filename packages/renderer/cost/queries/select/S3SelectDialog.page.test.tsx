/*
 * Drives the S3 Select dialog in a real browser page, with the API, the review and the window's
 * callbacks mocked. The tests follow a query from the settings preset for an object's key, through
 * the review, to the request and the way its records are shown. They also cover a truncated
 * result, an empty one, failures with their advice, and the way over to Athena.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, choose, expectAccessible, inWindow, review } from '../../../testing/index.ts';
import type { OpenTool, ToolDialogProps } from '../../../window/index.ts';
import { S3SelectDialog } from './S3SelectDialog.tsx';

const success = true as const;
const select = vi.fn<Api['s3Select']>();
const openTool = vi.fn<OpenTool>();
const onOpenChange = vi.fn<(open: boolean) => void>();
const editor = page.getByRole('textbox', { name: 'SQL expression' });
const runButton = page.getByRole('button', { name: 'Run query' });
const table = page.getByRole('table', { name: 'Results' });
/**
 * Wraps the records in a `Blob`, the form in which the dialog gets them.
 */
const found = (records: string, format: 'CSV' | 'JSON' = 'CSV', truncated = false) =>
  ({ success, records: new Blob([records]), format, truncated }) as const;

/**
 * The cast lets the tests pass just these tool props, without building a complete
 * `ToolDialogProps`.
 */
const open = (objectKey: string) =>
  render(
    inWindow(
      <S3SelectDialog
        {...({
          bucketName: 'lake',
          currentPath: '2026/',
          items: [],
          isOpen: true,
        } as object as ToolDialogProps)}
        objectKey={objectKey}
        openTool={openTool}
        onOpenChange={onOpenChange}
      />,
    ),
  );

beforeEach(() => {
  // The review agrees unless a test says otherwise.
  review.mockReset().mockResolvedValue(true);
  // The first record has a comma within quotes and the second ends in an empty value, which a
  // plain split at commas would get wrong or could lose.
  select.mockReset().mockResolvedValue(found('1,"Smith, Ann"\n2,\n'));
  answerApi({
    s3Select: select,
    getObjectInfo: async () => ({ success, size: 2048, contentType: '', detectedFormat: 'CSV' }),
  });
});

test('asks as the object is stored, after the review, and shows each cell whole', async () => {
  await open('2026/sales.csv.gz');
  await expect.element(page.getByText('Size: 2.00 KB · Detected: CSV')).toBeVisible();
  await expectAccessible();
  // Declines once only, so the second run below goes through. The poll waits until the review has
  // been asked, as otherwise the check that nothing was sent could pass too early.
  review.mockResolvedValueOnce(false);
  await runButton.click();
  await expect.poll(() => review.mock.calls.length).toBe(1);
  expect(select).not.toHaveBeenCalled();
  await editor.click();
  // The second run starts from the keyboard, with the focus in the editor.
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.element(page.getByText(/^2 rows · /)).toBeVisible();
  // The compression `GZIP` was not chosen by hand; it follows from the key's ending `.gz`.
  // Comparing the whole list of calls also proves that the declined run sent nothing.
  expect(select.mock.calls).toEqual([
    [
      {
        bucketName: 'lake',
        key: '2026/sales.csv.gz',
        expression: 'SELECT * FROM s3object s LIMIT 10',
        inputFormat: 'CSV',
        outputFormat: 'CSV',
        compressionType: 'GZIP',
      },
    ],
  ]);
  // The data has no header names, so the columns are numbered. Two records of two values give six
  // cells with the headings, the last one empty.
  const cells = [...table.element().querySelectorAll('th, td')].map(({ textContent }) => textContent);
  expect(cells).toEqual(['Column 1', 'Column 2', '1', 'Smith, Ann', '2', '']);
  await expectAccessible();

  // A setting that contradicts the key brings up a hint. Parquet takes it away again and disables
  // the choice of compression.
  await choose('Compression', 'None');
  await expect.element(page.getByText(/This object looks GZIP-compressed/)).toBeVisible();
  await choose('Input format', 'Parquet');
  await expect.element(page.getByText(/This object looks/)).not.toBeInTheDocument();
  await expect.element(page.getByRole('combobox', { name: 'Compression' })).toBeDisabled();
});

test('reads a file of JSON lines line by line, and says that a result was cut', async () => {
  select.mockResolvedValue(found('{"id":1}\n{"id":2}\n', 'JSON', true));
  await open('events.jsonl');
  await choose('Output format', 'JSON');
  await runButton.click();
  await expect.element(page.getByText('Results truncated')).toBeVisible();
  await expect.element(page.getByRole('textbox', { name: 'Results' })).toHaveTextContent('{"id":1}{"id":2}');
  // `LINES` comes from the ending `.jsonl`, as the test picks only the output format.
  expect(select.mock.lastCall?.[0]).toMatchObject({ inputFormat: 'JSON', jsonType: 'LINES' });
});

test('stays open until the query has ended, and says what to do when it has failed', async () => {
  // Holds the answer back until `resolve` is called, so that the running state can be looked at
  // and Escape pressed during it.
  const { promise, resolve } = Promise.withResolvers<Awaited<ReturnType<Api['s3Select']>>>();
  select.mockReturnValueOnce(promise);
  await open('sales.csv');
  await runButton.click();
  await expect.element(page.getByRole('button', { name: 'Running…' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // Escape must not even ask the parent to close while the query runs.
  expect(onOpenChange).not.toHaveBeenCalled();
  resolve({ success: false, error: 'Unexpected token.', code: 'ParseUnexpectedToken' });
  const alert = page.getByRole('alert');
  await expect.element(alert).toHaveTextContent(/Query failed.*Unexpected token\..*Correct the expression/);

  // A second failure in the same dialog has to replace the first text; this one also carries a
  // request ID, which must show.
  select.mockResolvedValueOnce({
    success: false,
    error: 'AWS returned MethodNotAllowed for S3 Select.',
    code: 'MethodNotAllowed',
    serviceLimitation: 'S3SelectUnavailable',
    serviceRequestId: 'R1',
  });
  await runButton.click();
  await expect.element(alert).toHaveTextContent(/unavailable for this request.*AWS request ID: R1/);
  await expectAccessible();
  await page.getByRole('button', { name: 'Query with Athena' }).click();
  // Athena opens for the same bucket and folder, and the object's key is not passed along.
  expect(openTool.mock.lastCall).toEqual(['athena', { bucketName: 'lake', currentPath: '2026/' }]);

  // A success without records gets a sentence of its own after the failures.
  select.mockResolvedValueOnce(found(''));
  await runButton.click();
  await expect.element(page.getByText('It has found no records.')).toBeVisible();
});
