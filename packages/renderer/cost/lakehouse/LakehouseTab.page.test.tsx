/*
 * Drives the whole tab in a browser page while the bridge calls are answered by fakes. Before each
 * test the shared mocks are reset and a default set of answers is installed; a test that needs
 * other answers calls answerApi again before it renders. Rendering puts a QuestionHost beside the
 * tab, so questions such as the one about old snapshots can be seen and answered. The tests then
 * check both ends: what the page shows, and what the update and start mocks were last called with.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { regionStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { LakehouseTab } from './LakehouseTab.tsx';

/**
 * The literal type matters: as a plain boolean it would not tell a successful answer from a failed
 * one in the types of the bridge.
 */
const success = true as const;
const arnOf = (name: string) => `arn:aws:s3tables:eu-west-1:123456789012:bucket/${name}`;
const update = vi.fn<Api['zavuTablesUpdateMaintenance']>();
const start = vi.fn<Api['athenaStartQuery']>();
const subject = { selectedBucket: 'lake', currentPath: '', onNavigate: vi.fn(), onOpenTool: vi.fn() };
const show = (opened?: string) =>
  render(
    inWindow([
      <LakehouseTab key="tab" tableBucket={opened ? { arn: arnOf(opened) } : undefined} {...subject} />,
      <QuestionHost key="questions" />,
    ]),
  );
const field = (name: string) => page.getByRole('spinbutton', { name });
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

beforeEach(() => {
  regionStore.setState({ region: 'eu-west-1' });
  review.mockReset().mockResolvedValue(true);
  update.mockReset().mockResolvedValue({ success });
  // Starting a query fails by default, so a test can see that it was started and find this message
  // on the page without any results to fake.
  start.mockReset().mockResolvedValue({ success: false, error: 'No output location provided.' });
  answerApi({
    zavuTablesListBuckets: async () => ({
      success,
      buckets: ['logs', 'web-shop'].map((name) => ({ name, arn: arnOf(name) })),
    }),
    zavuTablesListNamespaces: async () => ({ success, namespaces: [{ name: 'sales' }] }),
    // Only web-shop, the second bucket of the list, holds a table. Seeing "orders" therefore shows
    // that the bucket handed to the tab was followed, not the first one.
    zavuTablesListTables: async ({ tableBucketArn }) => ({
      success,
      tables: tableBucketArn === arnOf('web-shop') ? [{ namespace: 'sales', name: 'orders' }] : [],
    }),
    // There is no fileRemoval entry here, only the reason for it, so that kind of upkeep shows a
    // notice while the other two get a form.
    zavuTablesGetHealth: async () => ({
      success,
      compaction: { isOn: true, targetFileSizeMB: 512 },
      snapshots: { isOn: true, minSnapshotsToKeep: 3, maxSnapshotAgeHours: 120 },
      fileRemovalProblem: 'You may not see this.',
      jobs: {},
    }),
    zavuTablesUpdateMaintenance: update,
    athenaStartQuery: start,
  });
});

test('shows the table bucket that was opened, and asks before snapshots go earlier', async () => {
  await show('web-shop');
  await expect
    .element(page.getByRole('combobox', { name: 'Table', exact: true }))
    .toHaveTextContent('orders');
  await expect.element(page.getByText('You may not see this.')).toBeVisible();
  await expectAccessible();

  // The stored age is 120 hours, so 24 lets snapshots go earlier and saving has to ask first. Only
  // a form with a change shows a Save button, which keeps that name unique on the page.
  await field('Keep them for hours').fill('24');
  await press('Save');
  const question = page.getByRole('alertdialog', { name: 'Remove old snapshots earlier?' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(question).not.toBeInTheDocument();
  expect(update).not.toHaveBeenCalled();
  // Declining keeps the edited value in the form, so the same change can be saved again and asks
  // again.
  await press('Save');
  await question.getByRole('button', { name: 'Remove earlier' }).click();
  // Polled, because the call follows the answer only after further awaited steps.
  await expect
    .poll(() => update.mock.lastCall?.[0])
    .toMatchObject({ kind: 'icebergSnapshotManagement', change: { maxSnapshotAgeHours: 24 }, confirm: true });
});

test('a table is asked for as it was, and its properties in the catalog of its bucket', async () => {
  await show('web-shop');
  await page.getByLabelText('Moment').fill('2026-12-24T18:00');
  await press('Show the table');
  // No "Run query" is pressed here: a look at an earlier moment runs as soon as the dialog opens.
  await expect.poll(() => start.mock.lastCall?.[0].queryString).toContain('FOR TIMESTAMP AS OF TIMESTAMP');
  await expect.element(page.getByText('No output location provided.')).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).click();

  await page.getByRole('button', { name: /^Table properties/ }).click();
  await press('Open the statement');
  // Unlike the look into the past, a statement that changes the table waits for the user to run
  // it.
  await press('Run query');
  await expect
    .poll(() => start.mock.lastCall?.[0])
    .toMatchObject({
      catalog: 's3tablescatalog/web-shop',
      queryString: expect.stringMatching(/^ALTER TABLE `sales`/),
    });
});

test('a list that may not be read says so', async () => {
  answerApi({
    zavuTablesListBuckets: async () => ({ success: false, error: 'Not for you.', code: 'AccessDenied' }),
  });
  await show();
  await expect.element(page.getByText(/s3tables:ListTableBuckets/)).toBeVisible();
  // A refused list must not look like an empty one, which would tell the user that there are no
  // buckets.
  expect(page.getByText('No table buckets').query()).toBeNull();
});

test('finds the tables that no longer fit their files, and the queries that have read the most', async () => {
  // Each key is a table name and each value the state its check reports, so one run covers a
  // drifted, an empty and a refused table.
  const tables = { orders: 'sampled', old: 'empty', secret: 'denied' } as const;
  const id = { name: 'id', type: 'bigint' };
  answerApi({
    glueListDatabases: async () => ({ success, databases: [{ name: 'shop' }] }),
    glueListTables: async () => ({ success, tables: Object.keys(tables).map((name) => ({ name })) }),
    glueGetTable: async ({ name }) => ({ success, table: { name, columns: [], partitionKeys: [] } }),
    async zavuLakehouseCatalogHygiene({ table }) {
      const state = tables[table as keyof typeof tables];
      if (state === 'denied') return { success: false, error: 'Not for you.', code: 'AccessDenied' };
      return { success, state, columns: [id], found: [id, { name: 'new', type: 'string' }] };
    },
    athenaListRecentQueries: async () => ({
      success,
      executions: [
        { id: '1', query: 'SELECT 1', dataScannedBytes: 5 },
        { id: '2', query: 'SELECT 2 WHERE dt = 1', dataScannedBytes: 2e11 },
      ],
    }),
  });
  await show();
  await press('Check its tables');
  const findings = page.getByRole('list', { name: 'Findings' });
  await expect.element(findings).toHaveTextContent(/Only in the files: new.*Differs.*No files.*Not checked/);
  await expect
    .element(page.getByRole('list', { name: 'Queries' }))
    .toHaveTextContent(/SELECT 2 WHERE dt = 1.*high.*SELECT 1/);
  await expectAccessible();
});
