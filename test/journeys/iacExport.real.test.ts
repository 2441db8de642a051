/*
 * Exports one richly configured bucket from the window in each offered format and reads every
 * export back, to compare what it says with what the app's api reports of the same bucket.
 * CloudFormation and SAM are parsed as YAML and linted, Terraform is read back, and the CDK
 * programs are run. All texts come through the clipboard, so they are copied strictly one after
 * another. At the end one read is made to fail, and the window and the export must both say so.
 */
import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { answerOf } from '../../packages/renderer/answers/answerOf.ts';
import type { IacBucketConfig } from '../../packages/renderer/developer-tools/iac-export/bucketConfig.ts';
import {
  runPythonStacks,
  runTypeScriptStack,
} from '../../packages/renderer/developer-tools/iac-export/cdk/testStacks.ts';
import {
  readYaml,
  saidByBucket,
  saidByStack,
  saidByTemplate,
  saidByTerraform,
} from '../../packages/renderer/developer-tools/iac-export/testReadBack.ts';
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

/** The furnished bucket by what the program reads of it. */
async function readBucket(page: Page, bucketName: string): Promise<IacBucketConfig> {
  const bucket = { bucketName };
  // The functions run inside the page and cannot see the variables of the test, so the bucket is
  // handed over as their argument.
  const lifecycle = await answerOf(page.evaluate((of) => api.getBucketLifecycleConfiguration(of), bucket));
  const encryption = await answerOf(page.evaluate((of) => api.getBucketEncryption(of), bucket));
  const replication = await answerOf(page.evaluate((of) => api.getBucketReplication(of), bucket));
  const policy = await answerOf(page.evaluate((of) => api.getBucketPolicy(of), bucket));
  // The region and the public access block are fixed here and not asked of the app, so they have
  // to agree with the bucket that furnishBucket makes. A missing policy, role or encryption comes
  // as null and is turned into undefined.
  return {
    ...bucket,
    region: 'us-east-1',
    versioning: await answerOf(page.evaluate((of) => api.getBucketVersioning(of), bucket)),
    lifecycleRules: lifecycle.rules,
    smallestObjects: lifecycle.smallestObjects,
    corsRules: (await answerOf(page.evaluate((of) => api.getBucketCors(of), bucket))).rules,
    policy: policy.policy ?? undefined,
    publicAccessBlock: {
      blockPublicAcls: true,
      blockPublicPolicy: true,
      ignorePublicAcls: true,
      restrictPublicBuckets: true,
    },
    notifications: await answerOf(page.evaluate((of) => api.getBucketNotificationConfiguration(of), bucket)),
    replication: { role: replication.role ?? undefined, rules: replication.rules },
    encryption: encryption.encryption ?? undefined,
  };
}

it('exports a bucket with all that it has, and names what it could not read', async () => {
  // The bucket is furnished before the launch, so that it is complete when the window first lists
  // and reads it.
  await furnishBucket(aws.client(), 'films');
  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page, context } = app;
  // Chromium lets a page read the clipboard only with this permission, and copy depends on it.
  await context.grantPermissions(['clipboard-read']);
  await page.getByRole('button', { name: 'Select bucket: films', exact: true }).click();
  await open(page);
  const copy = async (tab: string, id: string) => {
    await page.getByRole('tab', { name: tab, exact: true }).click();
    await page.getByRole('button', { name: `Copy ${id} template` }).click();
    // The mark inside the button tells that the copying is done. Reading sooner could return the
    // template that was copied before.
    await page
      .getByRole('button', { name: `Copy ${id} template` })
      .locator('.text-success')
      .waitFor();
    return await page.evaluate(() => navigator.clipboard.readText());
  };
  const bucket = await readBucket(page, 'films');
  // Replication is split off because the CDK stacks are compared without it, while the other
  // formats must have it too.
  const { replication, ...said } = saidByBucket(bucket);
  const python = pythonWithBoto3();

  // The elements are awaited in turn. Copying both at once would let one text overwrite the other
  // on the shared clipboard.
  const templates = [await copy('CloudFormation', 'cloudformation'), await copy('SAM', 'sam')];
  for (const template of readYaml(python, templates))
    expect(saidByTemplate(template, bucket)).toEqual({ ...said, replication });
  const folder = temporaryFolder();
  const files = templates.map((text, index) => {
    const path = join(folder, `${index}.yaml`);
    writeFileSync(path, text);
    return path;
  });
  // It stands beside what plays AWS, and fails when it finds an error.
  const lint = 'import sys, cfnlint.runner; sys.exit(cfnlint.runner.main())';
  // What follows the -c script becomes its sys.argv, which cfnlint reads as its command line. A
  // failing exit code makes execFileSync throw, so no expectation is needed.
  execFileSync(python, ['-c', lint, '--non-zero-exit-code', 'error', ...files]);

  expect(await saidByTerraform(await copy('Terraform', 'terraform'), 'films')).toEqual({
    ...said,
    replication,
  });
  const stacks = runPythonStacks(python, [await copy('CDK (Python)', 'cdk-py')]);
  // The stacks of both languages go through the same comparison, so TypeScript and Python have to
  // say the same of the bucket.
  for (const stack of [runTypeScriptStack(await copy('CDK (TS)', 'cdk-ts')), ...stacks])
    expect(saidByStack(stack, 'films')).toEqual(said);

  await page.keyboard.press('Escape');
  // The fault is set only now, so that the complete export above is not touched by it. The view is
  // closed before and opened again after, which makes the app read the bucket once more.
  aws.fault('GetBucketPolicy', { status: 403, code: 'AccessDenied' });
  await open(page);
  const warning = page.getByRole('alert').filter({ hasText: 'Some settings' });
  await expect.poll(() => warning.textContent()).toContain("couldn't read bucket policy (AccessDenied)");
  // The expected text ends before the apostrophe, so the check does not depend on how that is
  // written in the Terraform file.
  expect(await copy('Terraform', 'terraform')).toContain('# WARNING: Corvane couldn');
});
