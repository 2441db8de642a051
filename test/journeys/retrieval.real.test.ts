/*
 * Builds a knowledge base from one folder of a bucket through the app's screens, then asks it a
 * question and opens the source file of the best answer. The objects and the role are put into the
 * local AWS before the app starts, so that the form can refer to them. The later steps wait for
 * the results of the earlier ones, from the scan to the vectors to the search.
 */
import { CreateRoleCommand, IAMClient } from '@aws-sdk/client-iam';
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { it } from 'vitest';
import { approveCosts } from '../support/approveCosts.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { launchApp } from '../support/launchApp.ts';

const aws = await startAwsForTests();

/**
 * Two files lie in a7 and one in b2, under a name that a7 has too. Reading a7 alone gives the 2
 * documents expected below, and the 3 vectors fit one per paragraph: two of a7/4711.md and one of
 * a7/4712.md.
 */
const manuals = {
  'a7/4711.md': 'Close the valve before you open the housing.\n\nChange the oil of the pump every year.',
  'a7/4712.md': 'The grinder starts only while both hands are on its buttons.',
  'b2/4711.md': 'The lamp glows red when the battery is nearly empty.',
};

it('makes a knowledge base of a folder, and opens the file that answers a question', async () => {
  const Bucket = 'manuals';
  await aws.client().send(new CreateBucketCommand({ Bucket }));
  for (const [Key, Body] of Object.entries(manuals))
    await aws.client().send(new PutObjectCommand({ Bucket, Key, Body }));
  const iam = new IAMClient({ region: aws.region, endpoint: aws.endpoint, credentials: aws.credentials });
  const trust = {
    Statement: [
      { Effect: 'Allow', Action: 'sts:AssumeRole', Principal: { Service: 'bedrock.amazonaws.com' } },
    ],
  };
  await iam.send(
    new CreateRoleCommand({ RoleName: 'reader', AssumeRolePolicyDocument: JSON.stringify(trust) }),
  );

  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  await page.getByRole('button', { name: 'Build workspace' }).click();
  await page.getByRole('tab', { name: 'AI retrieval' }).click();
  const form = page.getByRole('form', { name: 'New knowledge base' });
  await form.getByLabel('Folder').fill('s3://manuals/a7');
  await form.getByRole('combobox', { name: 'Role for Bedrock' }).click();
  await page.getByRole('option', { name: 'reader' }).click();
  await form.getByRole('button', { name: 'Create and read the folder' }).click();
  await approveCosts(page);

  await page.getByText('2 documents scanned · 2 added').waitFor();
  await page.getByText('3 vectors', { exact: false }).first().waitFor();
  await page.getByLabel('What are you looking for?').fill('How often does it need new oil?');
  await page.keyboard.press('Enter');
  await approveCosts(page);
  // The first list item has to be the right one, so the order of the hits is tested along with
  // their text.
  const answer = page.getByRole('list', { name: 'Nearest vectors' }).getByRole('listitem').first();
  await answer.getByText('Change the oil of the pump every year.').waitFor();
  await answer.getByRole('button', { name: 'Preview s3://manuals/a7/4711.md' }).click();
  // This sentence is from the other paragraph of the file, so the dialog shows more than the
  // passage that was found.
  await page.getByRole('dialog').getByText('Close the valve before you open the housing.').waitFor();
});
