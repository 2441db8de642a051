/*
 * Drives two journeys around tables through the real window: looking at an earlier state of a
 * table in a table bucket, and making a table of CSV files in a folder. The local AWS holds the
 * buckets and tables, while `athena` answers the queries with fixed rows and keeps their text. The
 * tests therefore end by comparing the SQL that was sent. Steps that may cost money are each
 * followed by an approval, without which the next step would not come.
 */
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { S3Tables } from '@aws-sdk/client-s3tables';
import { expect, it } from 'vitest';
import { approveCosts } from '../support/approveCosts.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { launchApp } from '../support/launchApp.ts';
import { localAthena } from '../support/localAthena.ts';
import { tableUpkeep } from '../support/tableUpkeep.ts';

/**
 * The rows are the snapshots that the first test lists. The one of December 24 has the id 7300,
 * which has to turn up again in the query for that day.
 */
const athena = localAthena({
  columns: ['snapshot_id', 'committed_at', 'operation'],
  rows: [
    ['7301', '2026-12-30 09:15:00.000 UTC', 'append'],
    ['7300', '2026-12-24 18:00:00.000 UTC', 'delete'],
  ],
});
const aws = await startAwsForTests({ answers: [...athena.answers, ...tableUpkeep().answers] });

it('opens a table bucket from the sidebar, and shows its table as it was earlier', async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'lake' }));
  const tables = new S3Tables({ region: 'us-east-1', endpoint: aws.endpoint, credentials: aws.credentials });
  // Each step needs the one before: the namespace is made with the ARN of the bucket, and the
  // tables are made in the namespace.
  const { arn: tableBucketARN } = await tables.createTableBucket({ name: 'web-shop' });
  await tables.createNamespace({ tableBucketARN, namespace: ['sales'] });
  // With two tables there, choosing `orders` in the window makes a difference to the query.
  for (const name of ['customers', 'orders'])
    await tables.createTable({ tableBucketARN, namespace: 'sales', name, format: 'ICEBERG' });

  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  await page.getByRole('button', { name: 'Open table bucket web-shop' }).click();
  await page.getByRole('combobox', { name: 'Table', exact: true }).click();
  await page.getByRole('option', { name: 'orders' }).click();
  await page.getByText('Last run succeeded').waitFor();

  // Listing the snapshots is itself a query, with an approval of its own. It is
  // `athena.queries[0]`, so the one for the earlier table is at index 1.
  await page.getByRole('button', { name: 'List its snapshots' }).click();
  await approveCosts(page);
  await page.getByRole('button', { name: /^Show the table of Dec 24/ }).click();
  await approveCosts(page);
  const dialog = page.getByRole('dialog', { name: 'Athena Workbench' });
  // The results appear only after the query was sent, so its text is there to be read by now.
  await dialog.getByRole('table', { name: 'Results' }).waitFor();
  expect(athena.queries[1]).toBe(
    'SELECT *\nFROM "s3tablescatalog/web-shop"."sales"."orders" FOR VERSION AS OF 7300\nLIMIT 100;',
  );
});

it('makes a table of a folder of CSV files, with the right columns, and a query asks for its rows', async () => {
  // Each column tests a guess: `order id` has a space and becomes `order_id`, `00123` would lose
  // its zeros as a number and so stays a string, and 19.90 next to 5 makes a double.
  const csv = 'order id,postcode,price\n1,00123,19.90\n2,10115,5\n';
  // The bucket `lake` comes from the test before, which therefore has to run first.
  for (const Key of ['orders/1.csv', 'orders/2.csv'])
    await aws.client().send(new PutObjectCommand({ Bucket: 'lake', Key, Body: csv }));
  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  await page.getByRole('button', { name: 'Build workspace' }).click();
  const panel = page.getByRole('region', { name: 'Make a folder queryable' });
  // The exact name keeps a press from also fitting a button with a longer label that contains it.
  const press = (name: string) => panel.getByRole('button', { name, exact: true }).click();
  await panel.getByLabel('Name').fill('sales');
  await press('Create database');
  await approveCosts(page);
  await press('Create table');
  // The same label as for the database, but now in the form for the table, which the press before
  // has opened.
  await panel.getByLabel('Name').fill('orders');
  await panel.getByLabel('Folder').fill('s3://lake/orders/');
  await press('Read the columns from the files');
  const columns = panel.getByLabel('Columns', { exact: true });
  // The columns are read from the files in the storage, so the field fills some time after the
  // press.
  await expect.poll(() => columns.inputValue()).toBe('order_id bigint\npostcode string\nprice double');
  await press('Create table');
  await approveCosts(page);
  await panel.getByText('s3://lake/orders/').waitFor();
  // Has the new table compared with its files, which shows that the guessed columns really fit
  // them.
  await page
    .getByRole('region', { name: 'Catalog hygiene' })
    .getByRole('button', { name: 'Check its tables' })
    .click();
  await approveCosts(page);
  await page.getByText('Fits its files').waitFor();
  await press('Query');
  const dialog = page.getByRole('dialog', { name: 'Athena Workbench' });
  await dialog.getByRole('button', { name: 'Run query' }).click();
  await approveCosts(page);
  await dialog.getByRole('table', { name: 'Results' }).waitFor();
  // The steps before may have sent queries too, so this takes the last one instead of a fixed
  // index.
  expect(athena.queries.at(-1)).toBe('SELECT *\nFROM "sales"."orders"\nLIMIT 100');
});
