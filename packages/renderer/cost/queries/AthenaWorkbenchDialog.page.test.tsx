/*
 * Drives the workbench in a real browser page, from the SQL editor to the rows, the price and the
 * settings, with the Athena calls answered by mocks. The tests share the variable `execution`,
 * which the mocked status call reads anew each time, so a test moves a query on by assigning to
 * it. Before each test the mocks are reset to a review that agrees and a query that succeeds; a
 * test then overrides just what it is about.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, readOnlyProfile, review } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { AthenaWorkbenchDialog } from './AthenaWorkbenchDialog.tsx';

const success = true as const;
const region = 'us-east-1';
const editor = page.getByRole('textbox', { name: 'SQL query' });
const button = (name: string) => page.getByRole('button', { name, exact: true });
const start = vi.fn<Api['athenaStartQuery']>();
const cancel = vi.fn<Api['athenaCancelQuery']>();
/** How Athena says that the query stands. */
let execution: { state: string; stateChangeReason?: string; dataScannedBytes?: number };

/**
 * The given props come last and win over the defaults. The cast lets a test leave out whatever
 * else ToolDialogProps asks for.
 */
const open = (props: Partial<ToolDialogProps> = {}) =>
  render(
    inWindow([
      <AthenaWorkbenchDialog
        key="dialog"
        {...({ bucketName: 'lake', currentPath: 'orders/', isOpen: true, ...props } as ToolDialogProps)}
      />,
      <QuestionHost key="questions" />,
    ]),
  );

beforeEach(() => {
  review.mockReset().mockResolvedValue(true);
  start.mockReset().mockResolvedValue({ success, queryExecutionId: 'q1' });
  // Stopping changes what the next status call answers, so the dialog learns of the end in the
  // same way as for other queries.
  cancel.mockReset().mockImplementation(async () => {
    execution = { state: 'CANCELLED' };
    return { success };
  });
  execution = { state: 'SUCCEEDED', dataScannedBytes: 2e11 };
  const column = { name: 'id', type: 'bigint', label: 'id' };
  answerApi({
    athenaStartQuery: start,
    athenaCancelQuery: cancel,
    athenaGetQueryStatus: async () => ({ success, execution }),
    // Gives two pages: without a token the row '1' and the token 'more', with it the rows '2' and
    // null and no further token.
    athenaGetQueryResults: async ({ nextToken }) => ({
      success,
      columns: [column],
      rows: nextToken ? [['2'], [null]] : [['1']],
      ...(!nextToken && { nextToken: 'more' }),
    }),
  });
});

test('runs what it was opened with, after the review, and shows its rows and its price', async () => {
  await open({ draft: "SELECT id FROM orders WHERE dt = '2026-01-01'" });
  await expect.element(editor).toHaveTextContent('SELECT id FROM orders');
  await editor.click();
  // Refuses once; the next review falls back to the agreement set before each test. The same keys
  // are therefore pressed twice, and just the second press may start the query.
  review.mockResolvedValueOnce(false);
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  // Waits until the review has been asked for. Without this, the check that nothing was started
  // could pass before the key press had any effect.
  await expect.poll(() => review.mock.calls.length).toBe(1);
  expect(start).not.toHaveBeenCalled();
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.element(page.getByText(/^First 1 row/)).toBeVisible();
  expect(start.mock.calls).toEqual([
    [
      {
        region,
        queryString: "SELECT id FROM orders WHERE dt = '2026-01-01'",
        workGroup: 'primary',
        database: 'default',
        catalog: 'AwsDataCatalog',
        outputLocation: '',
      },
    ],
  ]);
  await button('Load more rows').click();
  // The cells' text runs together: the heading "id", then 1 and 2, then the null value, which is
  // shown as NULL.
  await expect.element(page.getByRole('table')).toHaveTextContent('id12NULL');
  await expect.element(button('Load more rows')).not.toBeInTheDocument();
  await page.getByRole('button', { name: 'Query cost & partition health' }).click();
  // Both figures come from the 2e11 bytes of the mocked run: divided by 1024³ they are 186.26 GB,
  // while one dollar for them amounts to 5 USD per 10^12 bytes.
  await expect.element(page.getByText('Billed scan 186.26 GB · estimated $1.000000')).toBeVisible();
  await expect.element(page.getByText('Suggested partitions: dt')).toBeVisible();
  await expectAccessible();
});

test('stops a query that takes too long', async () => {
  // Stays RUNNING until the mocked cancel replaces it, so the test has time to press Stop.
  execution = { state: 'RUNNING', dataScannedBytes: 1024 };
  await open({ draft: 'SELECT 1' });
  await button('Run query').click();
  await expect.element(page.getByText('Running · 1.00 KB read')).toBeVisible();
  await button('Stop').click();
  await expect.element(page.getByText('The query was stopped')).toBeVisible();
  expect(cancel.mock.calls).toEqual([[{ region, queryExecutionId: 'q1' }]]);
});

test('leads to the place of results where Athena lacks it', async () => {
  // Holds for the second run too, which is why the end of the test looks at what was sent and not
  // at rows.
  start.mockResolvedValue({ success: false, error: 'No output location provided.' });
  answerApi({
    athenaListWorkGroups: async () => ({ success, workGroups: [{ name: 'primary' }] }),
    athenaListDataCatalogs: async () => ({ success, catalogs: [], truncated: false }),
    athenaGetWorkGroup: async ({ name }) => ({
      success,
      workGroup: { name, enforceWorkGroupConfiguration: false },
    }),
  });
  await open({ draft: 'SELECT 1' });
  await button('Run query').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('No output location provided.');
  await button('Choose where results are written').click();
  await expect.element(page.getByText('Athena needs one from you')).toBeVisible();
  const place = page.getByLabelText('Results are written to');
  // The place is stored in the browser and would otherwise be there for the tests that follow. The
  // removal is registered before the field is filled, so it also happens if a later step fails.
  onTestFinished(() => localStorage.removeItem('athena-workbench'));
  await place.fill('s3://lake/results/');
  await expectAccessible();
  await page.getByRole('tab', { name: 'Query' }).click();
  await button('Run query').click();
  // Looks at the last call, since the first run was sent before a place was given, and polls
  // because the click returns before the query is started.
  await expect.poll(() => start.mock.lastCall?.[0].outputLocation).toBe('s3://lake/results/');
});

test('shows what an earlier query has found, without running it again', async () => {
  answerApi({
    athenaListRecentQueries: async () => ({
      success,
      executions: [{ id: 'old', query: 'SELECT\n  2', state: 'SUCCEEDED' }],
    }),
  });
  await open();
  // Without a draft the editor is empty, and there is nothing to run.
  await expect.element(button('Run query')).toBeDisabled();
  await button('Recent queries').click();
  // The line break and the indentation of the stored query are shown as one space in its button.
  await page.getByRole('button', { name: 'SELECT 2' }).click();
  await expect.element(page.getByText(/^First 1 row/)).toBeVisible();
  await expect.element(editor).toHaveTextContent('SELECT 2');
  expect(start).not.toHaveBeenCalled();

  // What was written since and not run is not lost without a question.
  await editor.click();
  await userEvent.keyboard('3');
  await button('Recent queries').click();
  await page.getByRole('button', { name: 'SELECT 2' }).click();
  // Cancelling must leave the editor as it was, so the typed 3 is still expected there.
  await page.getByRole('alertdialog', { name: 'Replace your query?' }).getByText('Cancel').click();
  await expect.element(editor).toHaveTextContent('3');
});

test('a read-only profile cannot run queries, as these may change tables', async () => {
  answerApi(readOnlyProfile);
  await open({ draft: 'SELECT 1' });
  await expect.element(page.getByText(/^Read-only profile/)).toBeVisible();
  await expect.element(button('Run query')).toBeDisabled();
});

test('on a server of one’s own it asks nothing', async () => {
  // The store outlives a test, so the endpoint is taken back afterwards; the others need the
  // dialog to see AWS.
  credentialsStore.setState({ endpointUrl: 'https://nas.example' });
  onTestFinished(() => {
    credentialsStore.setState({ endpointUrl: undefined });
  });
  // Neither the draft nor the tab matters here, as the notice takes the place of the whole
  // workbench.
  await open({ draft: 'SELECT 1', tab: 'catalog' });
  await expect.element(page.getByText('Athena needs AWS')).toBeVisible();
});
