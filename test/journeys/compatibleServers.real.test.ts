import { randomBytes } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { CreateBucketCommand, GetObjectCommand } from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { type BenchServer, startBenchServer } from '../bench/s3Server.ts';
import { makeCertificate } from '../support/certificates.ts';
import { connect } from '../support/connect.ts';
import { dropFiles } from '../support/dropFiles.ts';
import { withKeyring } from '../support/keyring.ts';
import { launchApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';
import { passOnTo, startTlsServer } from '../support/tlsServers.ts';

const bucket = (page: Page, name: string) => page.getByRole('button', { name: `Select bucket: ${name}` });
const tab = (page: Page, name: string) => page.getByRole('tab', { name });

it.runIf(process.platform === 'linux')(
  'users go from one compatible server to another, to AWS and back, and type each secret once',
  async () => {
    await using nas = await startBenchServer({ buckets: { photos: { 'old.txt': 'an old file' } } });
    await using office = await startBenchServer({ buckets: { contracts: {} } });
    const certificate = makeCertificate({ name: 'office', hosts: ['localhost'] });
    await using secure = await startTlsServer(certificate, passOnTo(office.endpoint));
    await using aws = await startLocalAws();
    await aws.client().send(new CreateBucketCommand({ Bucket: 'website' }));
    const folder = temporaryFolder();
    const { accessKeyId, secretAccessKey } = aws.credentials;
    mkdirSync(join(folder, '.aws'));
    writeFileSync(
      join(folder, '.aws', 'credentials'),
      `[work]\naws_access_key_id = ${accessKeyId}\naws_secret_access_key = ${secretAccessKey}\n`,
    );
    const [nasName, officeName] = [new URL(nas.endpoint).host, `localhost:${secure.port}`];
    const file = join(folder, 'new.jpg');
    const picture = randomBytes(300_000);
    writeFileSync(file, picture);

    await withKeyring(async (keyring) => {
      const userDataDir = temporaryFolder();
      const env = { ...keyring.env, ...aws.env, HOME: folder };
      const launch = () => launchApp({ userDataDir, env });
      {
        await using app = await launch();
        const { page } = app;
        await connect(page, nas);
        await page.getByRole('button', { name: 'Skip for now' }).click();
        await bucket(page, 'photos').waitFor();
        await connect(page, office, `https://${officeName}`);
        await bucket(page, 'contracts').waitFor();
        await page.getByRole('button', { name: 'AWS profile switcher' }).click();
        await page.getByRole('menuitem', { name: 'AWS profile work' }).click();
        await bucket(page, 'website').waitFor();

        await tab(page, nasName).click();
        await bucket(page, 'photos').click();
        await dropFiles(page.getByRole('row', { name: 'Open object old.txt' }), [file]);
        // Not one click more.
        await page.getByRole('row', { name: 'Open object new.jpg' }).waitFor();
        const { Body } = await nas.client().send(new GetObjectCommand({ Bucket: 'photos', Key: 'new.jpg' }));
        expect(picture.equals(await Body!.transformToByteArray())).toBe(true);
      }
      await using app = await launch();
      const { page } = app;
      // Where the user was, without a click.
      await page.getByRole('row', { name: 'Open object new.jpg' }).waitFor();
      await page.getByRole('button', { name: 'AWS profile switcher' }).click();
      await page.getByRole('menuitem', { name: officeName }).click();
      await bucket(page, 'contracts').waitFor();
      await tab(page, 'work').click();
      await bucket(page, 'website').waitFor();
      await tab(page, nasName).click();
      await page.getByRole('row', { name: 'Open object new.jpg' }).waitFor();
    });
  },
);

it('one of three accounts hangs, and the buckets of the others can be used meanwhile', async () => {
  await using office = await startBenchServer({ buckets: { contracts: {} } });
  await using abroad = await startBenchServer({ buckets: { archive: {} } });
  await using nas = await startBenchServer({ buckets: { photos: { 'cat.jpg': 'a cat' } } });
  await using app = await launchApp();
  const { page } = app;
  await connect(page, nas);
  await page.getByRole('button', { name: 'Skip for now' }).click();
  await connect(page, abroad);
  await connect(page, office);
  await bucket(page, 'contracts').waitFor();
  // Until the end of the test.
  abroad.delay = 3_600_000;

  await page.getByRole('button', { name: 'Toggle All Accounts view' }).click();
  const account = (server: BenchServer) => page.getByRole('region', { name: new URL(server.endpoint).host });
  await account(nas)
    .getByRole('button', { name: /^Open bucket photos/ })
    .click();
  await page.getByRole('row', { name: 'Open object cat.jpg' }).waitFor();
  await bucket(page, 'photos').waitFor();
  expect(await bucket(page, 'contracts').count()).toBe(0);
  expect(abroad.requests('ListBuckets').at(-1)?.status).toBeUndefined();
});
