/*
 * Plants known leaks in a local AWS, lets the app scan for them, and compares the amounts and the
 * number of requests in the dialog with what was planted and sent. It then adds a lifecycle rule
 * to one bucket while another writer changes the rules of that bucket, and expects the first try
 * to write nothing. Last it exports the findings in two formats and reads the files. `readRules`
 * looks past the app at what S3 really holds.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  GetBucketLifecycleConfigurationCommand,
  type LifecycleRule,
  PutBucketLifecycleConfigurationCommand,
} from '@aws-sdk/client-s3';
import { formatLeakUsd } from '@corvane/bridge/money-leaks/amounts.ts';
import { expect, it } from 'vitest';
import { approveCosts } from '../support/approveCosts.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { launchApp } from '../support/launchApp.ts';
import { hugeAnswers, plantedUsd, plantLeaks } from '../support/plantLeaks.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const aws = await startAwsForTests({ answers: hugeAnswers });
const client = aws.client();

async function readRules(): Promise<LifecycleRule[]> {
  const get = new GetBucketLifecycleConfigurationCommand({ Bucket: 'inbox' });
  return (await client.send(get)).Rules ?? [];
}

it('finds each kind of leak with what it costs, and ends one without touching other rules', async () => {
  await plantLeaks(aws);
  // Read before anything is changed, as the rules that have to survive both writes below.
  const own = await readRules();
  const folder = temporaryFolder();
  const paths = { document: join(folder, 'report.md'), table: join(folder, 'report.csv') };
  // The chooser asks before it replaces them.
  for (const path of Object.values(paths)) writeFileSync(path, '');
  // The save dialogs are answered in this order, so the exports at the end have to ask for the
  // document first and the table second.
  await using app = await launchApp({
    env: { ...aws.env, CORVANE_DEMO_SESSION: '1' },
    dialogs: [{ save: paths.document }, { save: paths.table }],
  });
  const { page } = app;
  await page.getByRole('button', { name: 'Select bucket: photos', exact: true }).waitFor();
  await page.evaluate(() =>
    api.inventoryStartIngest({
      sourceBucket: 'photos',
      inventoryId: 'everything',
      destination: { bucket: 'reports' },
    }),
  );
  // Indexing goes on after the call has returned, so the scan waits until the index is reported as
  // there.
  await expect
    .poll(() => page.evaluate(() => api.inventoryIndexStatus({ bucket: 'photos' })), { timeout: 20_000 })
    .toMatchObject({ status: { indexed: true } });

  await page.keyboard.press('Control+K');
  await page.getByRole('combobox').fill('money leaks');
  await page
    .getByRole('option', { name: /Money leaks/i })
    .first()
    .click();
  const dialog = page.getByRole('dialog', { name: 'Money leaks' });
  // Stands right before the scan, because the requests counted below have to equal the number that
  // the dialog names.
  aws.reset();
  await dialog.getByRole('button', { name: 'Scan', exact: true }).click();
  await approveCosts(page);
  await dialog.getByText(/7 buckets read with/).waitFor({ timeout: 30_000 });
  // The sidebar may still have asked for table buckets.
  const used = aws.requests().filter(({ service }) => service !== 's3tables').length;
  await dialog.getByText(`with ${used} requests`).waitFor();

  // Gives pairs such as ['inbox', true] and not bare booleans, so that a failed comparison names
  // the bucket.
  const amounts = Object.entries(plantedUsd).map(async ([bucket, usd]) => {
    const card = dialog.getByRole('region', { name: bucket, exact: true }).getByRole('listitem').first();
    return [bucket, (await card.getByText(/\/mo$/).textContent()) === `${formatLeakUsd(usd)}/mo`];
  });
  expect(await Promise.all(amounts)).toEqual(Object.keys(plantedUsd).map((bucket) => [bucket, true]));
  await dialog.getByText(/3,000 invalidation paths so far this month/).waitFor();

  await dialog.getByRole('button', { name: /^Abort incomplete uploads/ }).click();
  const fix = page.getByRole('dialog', { name: 'Add a lifecycle rule to inbox' });
  const acknowledge = fix.getByRole('checkbox', { name: 'Acknowledge the new rule' });
  // Acknowledged before the colleague's write, so the consent belongs to rules that are out of
  // date when the button is pressed.
  await acknowledge.click();
  const colleague: LifecycleRule = {
    ID: 'colleague',
    Status: 'Enabled',
    Filter: { Prefix: 'old/' },
    Expiration: { Days: 10 },
  };
  // S3 replaces the whole lifecycle configuration with each put, so the bucket's own rules have to
  // be sent along with the new one.
  const Rules = [...own, colleague];
  await client.send(
    new PutBucketLifecycleConfigurationCommand({ Bucket: 'inbox', LifecycleConfiguration: { Rules } }),
  );
  await fix.getByRole('button', { name: 'Add rule' }).click();
  await fix.getByText(/Somebody else has changed the rules/).waitFor();
  // The refused try has left the colleague's rules exactly as they were.
  expect(await readRules()).toEqual(Rules);
  // A click toggles the box, so this ticks it only if the refusal has cleared it.
  await acknowledge.click();
  await fix.getByRole('button', { name: 'Add rule' }).click();
  await dialog.getByText(/^Rule added\. S3 applies it/).waitFor();
  // The order is compared too: the new rule comes last, behind all that were there.
  expect(await readRules()).toEqual([
    ...Rules,
    {
      ID: 'corvane-money-leaks-abort-incomplete-multipart',
      Status: 'Enabled',
      Filter: { Prefix: '' },
      AbortIncompleteMultipartUpload: { DaysAfterInitiation: 7 },
    },
  ]);

  for (const name of ['Document (Markdown)', 'Table (CSV)']) {
    await dialog.getByRole('button', { name: 'Export' }).click();
    await page.getByRole('menuitem', { name }).click();
    await page.getByText('Report saved').last().waitFor();
  }
  // 'Report saved' can still be the message of the first export, so the files themselves are
  // polled. They exist as empty files from the start and fill once the report is written.
  await expect
    .poll(() => readFileSync(paths.document, 'utf8'))
    .toContain('| medium | Incomplete multipart uploads | inbox | $40.02/mo savings (estimate) |');
  await expect
    .poll(() => readFileSync(paths.table, 'utf8'))
    .toContain('"incomplete-multipart:inbox","medium"');
});
