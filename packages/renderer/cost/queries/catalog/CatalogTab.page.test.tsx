/*
 * Drives the catalog tab in a real browser page against an API that is answered from memory. The
 * variable tables stands for the service: creating adds to it, deleting takes from it, and listing
 * reads it, so a change shows up when the tab reads its list again. The tests go through looking,
 * querying and deleting, creating by hand, creating from what the files tell, and a read-only
 * profile. They check both what is on the page and which requests were sent.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, readOnlyProfile, review } from '../../../testing/index.ts';
import { CatalogTab } from './CatalogTab.tsx';

/**
 * Without the const assertion this would widen to boolean and no longer fit answers whose type
 * asks for the literal true.
 */
const success = true as const;
const region = 'us-east-1';
/**
 * An exact name keeps a short one such as "Query" from also matching a button with a longer name.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const onQuery = vi.fn();
const create = vi.fn<Api['glueCreateTableFromS3Prefix']>();
const remove = vi.fn<Api['glueDeleteTable']>();
/** The tables of the only database. */
let tables: string[];

const open = () => render(inWindow(<CatalogTab bucketName="lake" currentPath="orders/" onQuery={onQuery} />));

// Mocks and tables are set up afresh, so that neither recorded calls nor a table made in one test
// reach the next.
beforeEach(() => {
  review.mockReset().mockResolvedValue(true);
  onQuery.mockReset();
  // The second name has quotes and a space in it, to show that names are escaped when they are put
  // into SQL.
  tables = ['orders', 'say "hi"'];
  create.mockReset().mockImplementation(async ({ tableName }) => {
    tables.push(tableName);
    return { success, compression: 'GZIP', compressionDetected: true, warning: 'The files are mixed.' };
  });
  remove.mockReset().mockImplementation(async ({ name }) => {
    // This assigns a new array. The listing below reads the variable at each call, so it sees the
    // change.
    tables = tables.filter((table) => table !== name);
    return { success };
  });
  answerApi({
    glueListDatabases: async () => ({ success, databases: [{ name: 'sales' }] }),
    glueListTables: async () => ({ success, tables: tables.map((name) => ({ name })) }),
    glueGetTable: async ({ name }) => ({
      success,
      table: {
        name,
        location: `s3://lake/${name}/`,
        classification: 'csv',
        columns: [{ name: 'id', type: 'bigint' }],
        partitionKeys: [{ name: 'year', type: 'int', comment: 'Of the order' }],
      },
    }),
    glueCreateTableFromS3Prefix: create,
    glueDeleteTable: remove,
  });
});

test('shows what a table has, leads to its rows, and deletes it', async () => {
  await open();
  // Nothing was clicked so far: the first table of the list is shown by itself.
  await expect
    .element(page.getByRole('region', { name: 'orders' }))
    .toHaveTextContent('Partition · Of the order');
  await expectAccessible();
  await button('say "hi"').click();
  await expect.element(page.getByText('s3://lake/say "hi"/')).toBeVisible();
  await button('Query').click();
  // A double quote within a quoted SQL name is written twice, so say "hi" becomes "say ""hi""".
  expect(onQuery.mock.calls).toEqual([['SELECT *\nFROM "sales"."say ""hi"""\nLIMIT 100']]);

  await button('Delete table').click();
  // The search is narrowed to the dialog, because the page behind it has a button of the same
  // name.
  await page.getByRole('dialog').getByRole('button', { name: 'Delete table' }).click();
  await expect.element(button('say "hi"')).not.toBeInTheDocument();
  expect(remove.mock.calls).toEqual([[{ region, database: 'sales', name: 'say "hi"' }]]);
});

test('makes a table over the folder that is shown, and tells what Glue has warned of', async () => {
  await open();
  await button('Create table').click();
  // The first click opened the form. This one presses the form's own button while the fields are
  // empty, to bring up the fault.
  await button('Create table').click();
  await expect.element(page.getByText('Name at least one column.')).toBeVisible();
  await expectAccessible();
  await page.getByLabelText('Name', { exact: true }).fill('new');
  await page.getByLabelText('Columns', { exact: true }).fill('id bigint,\nyear int');
  // The capital letter is on purpose: "Year" has to clash with "year" from the columns, as names
  // are compared without regard to case.
  await page.getByLabelText('Partition columns').fill('Year int');
  await expect.element(page.getByText('“year” is listed twice.')).toBeVisible();
  await page.getByLabelText('Columns', { exact: true }).fill('id bigint');
  await button('Create table').click();
  await expect.element(page.getByText('The files are mixed.')).toBeVisible();
  await expect.element(page.getByText('s3://lake/new/')).toBeVisible();
  expect(create.mock.calls).toEqual([
    [
      {
        region,
        database: 'sales',
        tableName: 'new',
        s3Location: 's3://lake/orders/',
        format: 'CSV',
        columns: [{ name: 'id', type: 'bigint' }],
        partitionKeys: [{ name: 'Year', type: 'int' }],
        fieldDelimiter: ',',
        skipHeader: 1,
        compression: 'AUTO',
      },
    ],
  ]);
});

test('reads the columns from the files, and tells what there is to know of them', async () => {
  const warning = 'Values stand in quotes.';
  const infer = vi.fn<Api['zavuLakehouseInferPrefix']>(async () => ({
    success,
    format: 'CSV',
    fieldDelimiter: ';',
    headerLines: 0,
    isQuoted: true,
    compression: 'GZIP',
    columns: [{ name: 'id', type: 'string' }],
    sampledKeys: ['orders/1.csv'],
    warnings: [warning],
  }));
  // Adds one answer to those from the setup, which go on serving the other calls.
  answerApi({ zavuLakehouseInferPrefix: infer });
  await open();
  await button('Create table').click();
  await page.getByLabelText('Name', { exact: true }).fill('new');
  await button('Read the columns from the files').click();
  await expect.element(page.getByText(warning)).toBeVisible();
  expect(infer).toHaveBeenCalledWith({ bucketName: 'lake', prefix: 'orders/' });
  await expectAccessible();
  await button('Create table').click();
  // The click can return before the request is sent, so the call is polled for. The values differ
  // from the form's own in the test above (a comma, 1 and AUTO), which proves that they come from
  // the files: headerLines 0 becomes skipHeader 0.
  await expect
    .poll(() => create.mock.lastCall?.[0])
    .toMatchObject({ fieldDelimiter: ';', skipHeader: 0, isQuoted: true, compression: 'GZIP' });
});

test('a read-only profile can look, and change nothing', async () => {
  answerApi(readOnlyProfile);
  await open();
  await expect.element(page.getByText('s3://lake/orders/')).toBeVisible();
  // The buttons stay on the page and are disabled, not hidden.
  for (const name of ['New database', 'Create table', 'Delete table'])
    await expect.element(button(name)).toBeDisabled();
});
