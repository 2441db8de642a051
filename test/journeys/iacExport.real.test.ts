import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { startAwsForTests } from '../support/awsForTests.ts';
import { furnishBucket } from '../support/furnishBucket.ts';
import { launchApp } from '../support/launchApp.ts';
import { pythonWithBoto3 } from '../support/pythonWithBoto3.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const aws = await startAwsForTests();

async function open(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'More bucket actions' }).click();
  await page.getByRole('menuitem', { name: 'Export infrastructure', exact: true }).click();
}

it('exports a bucket with all that it has, and names what it could not read', async () => {
  await furnishBucket(aws.client(), 'films');
  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page, context } = app;
  await context.grantPermissions(['clipboard-read']);
  await page.getByRole('button', { name: 'Select bucket: films', exact: true }).click();
  await open(page);
  const copy = async (tab: string, id: string) => {
    await page.getByRole('tab', { name: tab, exact: true }).click();
    await page.getByRole('button', { name: `Copy ${id} template` }).click();
    await page
      .getByRole('button', { name: `Copy ${id} template` })
      .locator('.text-success')
      .waitFor();
    return await page.evaluate(() => navigator.clipboard.readText());
  };
  const folder = temporaryFolder();
  const templates = [];
  for (const [tab, id] of [
    ['CloudFormation', 'cloudformation'],
    ['SAM', 'sam'],
  ] as const) {
    const text = await copy(tab, id);
    for (const part of ['NewerNoncurrentVersions: 3', 'ReplicaKmsKeyID', 'OnlyOverTls', 'EventBridgeEnabled'])
      expect(text).toContain(part);
    templates.push(join(folder, `${id}.yaml`));
    writeFileSync(templates.at(-1)!, text);
  }
  // It stands beside what plays AWS, and fails when it finds an error.
  const lint = 'import sys, cfnlint.runner; sys.exit(cfnlint.runner.main())';
  execFileSync(pythonWithBoto3(), ['-c', lint, '--non-zero-exit-code', 'error', ...templates]);
  expect(await copy('Terraform', 'terraform')).toContain('newer_noncurrent_versions = 3');
  expect(await copy('CDK (TS)', 'cdk-ts')).toContain('noncurrentVersionsToRetain: 3');

  await page.keyboard.press('Escape');
  aws.fault('GetBucketPolicy', { status: 403, code: 'AccessDenied' });
  await open(page);
  const warning = page.getByRole('alert').filter({ hasText: 'Some settings' });
  await expect.poll(() => warning.textContent()).toContain("couldn't read bucket policy (AccessDenied)");
  expect(await copy('Terraform', 'terraform')).toContain('# WARNING: Corvane couldn');
});
