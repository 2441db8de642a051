/*
 * Runs the security scan on a bucket that is open to the public and holds a file with secrets,
 * applies the offered fixes one by one, and scans again until nothing is found. The number of
 * findings carries the test: 8 at first, 3 after the fixes, none once the file is deleted. Finally
 * it gathers the app's traces and checks that the secrets from the file are not among them.
 */
import { CreateBucketCommand, DeleteObjectCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { testSecrets } from '../../packages/main/security-scan/testSecrets.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { exposeBucket } from '../support/exposeBucket.ts';
import { launchApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';
import { tracesOf } from '../support/tracesOf.ts';

const aws = await startAwsForTests();

it('finds what is open and what was left lying, closes it, and keeps no secret', async () => {
  const client = aws.client();
  const Bucket = 'photos';
  const { accessKey, secretKey, password } = testSecrets;
  await client.send(new CreateBucketCommand({ Bucket }));
  const Body = `AWS_ACCESS_KEY_ID=${accessKey}\nAWS_SECRET_ACCESS_KEY=${secretKey}\npassword="${password}"\n`;
  await client.send(new PutObjectCommand({ Bucket, Key: 'deploy/.env', Body }));
  await exposeBucket(client, Bucket);
  const userDataDir = temporaryFolder();
  const app = await launchApp({ userDataDir, env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  await page.getByRole('button', { name: 'Select bucket: photos', exact: true }).click();
  await page.getByText('open.txt').first().waitFor();
  await page.getByRole('button', { name: 'More bucket actions' }).click();
  await page.getByRole('menuitem', { name: 'Security scan', exact: true }).click();
  const dialog = page.getByRole('dialog', { name: 'Security scan' });
  await dialog.getByRole('button', { name: 'Start scan' }).click();
  await approveCosts(page);

  const findings = dialog.getByRole('region', { name: 'Findings' }).getByRole('listitem');
  await expect.poll(() => findings.count(), { timeout: 20_000 }).toBe(8);
  // Several findings can bear the same name, as the two bucket ACL grants below do, so the first
  // button is taken.
  const fix = (name: string) => dialog.getByRole('button', { name: `Fix: ${name}` }).first();
  await fix('Public bucket policy').click();
  const question = page.getByRole('alertdialog');
  await question.getByText('"arn:aws:s3:::photos/*"').waitFor();
  await question.getByRole('button', { name: 'Delete policy' }).click();
  // From there it can come back.
  const history = () => page.evaluate(() => localStorage.getItem('inspector-store'));
  // The deleted policy has to turn up in the local storage of the page, or there would be nothing
  // to restore it from.
  await expect.poll(history).toContain('arn:aws:s3:::photos/*');
  // The second right in the same list is closed with the first.
  for (const name of [
    'Block Public Access',
    'Public object ACL grant',
    'Public bucket ACL grant',
    'Public bucket ACL grant',
  ]) {
    // The count is read again before the click because a fix may remove more than one finding.
    // What matters is that it falls.
    const left = await findings.count();
    await fix(name).click();
    await expect.poll(() => findings.count()).toBeLessThan(left);
  }
  await expect.poll(() => findings.count()).toBe(3);

  // The 3 findings left stem from this file, for deleting it is the one change made before the
  // scan that finds nothing.
  await client.send(new DeleteObjectCommand({ Bucket, Key: 'deploy/.env' }));
  await dialog.getByRole('button', { name: 'Scan again' }).click();
  await approveCosts(page);
  await dialog.getByRole('heading', { name: 'Nothing found' }).waitFor();
  // Closing the bucket to the public must not lock out its owner, so a write with the app's own
  // session still has to succeed.
  const uploaded = await page.evaluate(() => api.createFolder({ bucketName: 'photos', folderKey: 'new/' }));
  expect(uploaded).toMatchObject({ success: true });

  const traces = await tracesOf(app);
  for (const secret of [accessKey, secretKey, password]) expect(traces).not.toContain(secret);
});
