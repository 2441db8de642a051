import { expect, it } from 'vitest';
import { type BenchServer, startBenchServer } from '../bench/s3Server.ts';
import { makeCertificate } from '../support/certificates.ts';
import { launchApp } from '../support/launchApp.ts';
import { passOnTo, startTlsServer } from '../support/tlsServers.ts';

it('connects to a server with a self-signed certificate, and stays where it was until that succeeds', async () => {
  await using first = await startBenchServer({ buckets: { photos: {} } });
  await using second = await startBenchServer({ buckets: { backups: {} } });
  await using secure = await startTlsServer(
    makeCertificate({ name: 'storage', hosts: ['localhost'] }),
    passOnTo(second.endpoint),
  );
  await using app = await launchApp();
  const { page } = app;
  const dialog = page.getByRole('dialog', { name: 'S3-compatible connection' });
  const bucket = (name: string) => page.getByRole('button', { name: `Select bucket: ${name}` });

  const connect = async (endpoint: string, keys: BenchServer['credentials']) => {
    await dialog.getByLabel('S3-compatible endpoint URL').fill(endpoint);
    await dialog.getByLabel('Compatible access key ID').fill(keys.accessKeyId);
    await dialog.getByLabel('Compatible secret access key').fill(keys.secretAccessKey);
    await page.keyboard.press('Enter');
    await page.getByRole('checkbox', { name: 'Acknowledge estimated AWS charges' }).click();
    await page.getByRole('button', { name: 'Continue with operation' }).click();
  };
  const open = async () => {
    await page.getByRole('button', { name: 'Home' }).click();
    await page.getByRole('button', { name: 'S3-compatible', exact: true }).click();
  };

  await open();
  await connect(first.endpoint, first.credentials);
  await page.getByRole('button', { name: 'Skip for now' }).click();
  await bucket('photos').waitFor();

  await open();
  const failures: [endpoint: string, secretAccessKey: string, error: string][] = [
    ['http://127.0.0.1:9', 'secret', 'connect ECONNREFUSED 127.0.0.1:9'],
    [second.endpoint, 'wrong', 'The request signature we calculated does not match'],
    [`https://localhost:${secure.port}`, second.credentials.secretAccessKey, 'self-signed certificate'],
  ];
  for (const [endpoint, secretAccessKey, error] of failures) {
    await connect(endpoint, { ...second.credentials, secretAccessKey });
    await dialog.getByRole('alert').getByText(error).waitFor();
    expect(await page.evaluate(() => api.refreshBuckets())).toEqual({ success: true, buckets: ['photos'] });
  }

  await dialog.getByRole('button', { name: 'Private CA or self-signed certificate' }).click();
  await dialog.getByRole('checkbox', { name: 'Allow self-signed certificate' }).click();
  await dialog.getByRole('checkbox', { name: 'I understand the risk' }).click();
  await connect(`https://localhost:${secure.port}`, second.credentials);
  await bucket('backups').waitFor();
  expect(await bucket('photos').count()).toBe(0);
});
