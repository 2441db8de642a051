/*
 * Indexes a text file through the app's private search, looks for two words, and then searches
 * what the app has left on the computer for them. The searches have to come before the traces are
 * collected, or there would be nothing to find.
 */
import { PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { approveCosts } from '../support/approveCosts.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { launchApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';
import { tracesOf } from '../support/tracesOf.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'papers' } });

it('finds a file by a word in it, and leaves no trace of the word on the computer', async () => {
  const Body = 'The cormorant dives.';
  await aws.client().send(new PutObjectCommand({ Bucket: 'papers', Key: 'birds.txt', Body }));
  const userDataDir = temporaryFolder();
  const app = await launchApp({ userDataDir, env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  await page.getByRole('button', { name: 'Select bucket: papers', exact: true }).click();
  await page.getByText('birds.txt').first().waitFor();
  await page.getByRole('button', { name: 'More bucket actions' }).click();
  await page.getByRole('menuitem', { name: 'Private content search', exact: true }).click();
  const dialog = page.getByRole('dialog', { name: 'Private content search' });
  await dialog.getByRole('button', { name: 'Look for text files' }).click();
  await approveCosts(page);
  await dialog.getByRole('button', { name: 'Index 1 file' }).click();
  await approveCosts(page);
  const field = dialog.getByRole('searchbox');
  // First a word that the file lacks, then one that it has, written with a capital to show that
  // case does not matter.
  for (const [word, answer] of [
    ['sturgeon', 'No indexed file has this word.'],
    ['Cormorant', '1 file'],
  ]) {
    await field.fill(word!);
    await page.keyboard.press('Enter');
    await dialog.getByText(answer!, { exact: true }).waitFor();
  }
  const traces = await tracesOf(app);
  // The file name has to turn up, which proves that the traces were really read. With empty traces
  // the next check would pass for nothing.
  expect(traces).toContain('birds.txt');
  // Covers the word without a result as well, in any case.
  expect(traces).not.toMatch(/sturgeon|cormorant/i);
});
