import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { approveCosts } from '../support/approveCosts.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { launchApp } from '../support/launchApp.ts';
import { localAthena } from '../support/localAthena.ts';

/**
 * Even orders have no state: order 0 is ['0', undefined] and must be shown as NULL, order 1 is
 * ['1', 'sent'].
 */
const orders = Array.from({ length: 2500 }, (_, order) => [`${order}`, order % 2 ? 'sent' : undefined]);
const athena = localAthena({ columns: ['id', 'state'], rows: orders });
const aws = await startAwsForTests({ answers: athena.answers });

it('makes a table over a folder, and shows every row that a query finds in it', async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'lake' }));
  await aws.client().send(new PutObjectCommand({ Bucket: 'lake', Key: 'orders/1.csv', Body: 'id,state' }));
  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  await page.getByRole('button', { name: 'Select bucket: lake', exact: true }).click();
  await page.getByRole('row', { name: 'Open folder orders/' }).click();
  await page.getByText('1.csv').first().waitFor();
  await page.getByRole('button', { name: 'More bucket actions' }).click();
  await page.getByRole('menuitem', { name: 'Athena query', exact: true }).click();
  const dialog = page.getByRole('dialog', { name: 'Athena Workbench' });
  const press = (name: string) => dialog.getByRole('button', { name, exact: true }).click();

  await dialog.getByRole('tab', { name: 'Glue Catalog' }).click();
  await dialog.getByLabel('Name').fill('sales');
  await press('Create database');
  await approveCosts(page);
  await press('Create table');
  await dialog.getByLabel('Name').fill('orders');
  await dialog.getByLabel('Columns', { exact: true }).fill('id bigint\nstate string');
  await press('Create table');
  await approveCosts(page);
  await dialog.getByText('s3://lake/orders/').waitFor();

  await press('Query');
  await press('Run query');
  await approveCosts(page);
  // Athena gives at most 1,000 rows a page, and the first page spends one on the column names. So
  // the counts go 999, 1999 and, with the last 501, 2,500.
  for (const count of [999, 1999]) {
    await dialog.getByText(`First ${count.toLocaleString('en')} rows`).waitFor();
    await press('Load more rows');
  }
  await dialog.getByText('2,500 rows').waitFor();
  // One entry proves that loading more rows went on with the same query and did not start, and
  // bill, another.
  expect(athena.queries).toEqual(['SELECT *\nFROM "sales"."orders"\nLIMIT 100']);

  // The table draws just the rows near the visible part, so they are gathered while scrolling.
  // Rows seen twice fall together under their id.
  const seen = new Map<string, string>();
  const scroller = dialog.getByRole('table', { name: 'Results' }).locator('..');
  while (!seen.has('2499')) {
    const shown = await scroller.evaluate(async (element) => {
      const cells = [...element.querySelectorAll('td')].map(({ textContent }) => textContent);
      element.scrollBy(0, element.clientHeight);
      // The rows of the new place are drawn in the next frame.
      for (const _ of [1, 2]) await new Promise(requestAnimationFrame);
      return cells;
    });
    // The cells come as one flat list, id and state in turn, hence steps of two.
    for (let cell = 0; cell < shown.length; cell += 2) seen.set(shown[cell]!, shown[cell + 1]!);
  }
  // A Map keeps the order of first insertion, so this checks the order of the rows as well as
  // their content.
  expect([...seen]).toEqual(orders.map(([id, state = 'NULL']) => [id, state]));
});
