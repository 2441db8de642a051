import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, isAbsolute, join } from 'node:path';
import { afterAll, beforeAll, beforeEach, describe, it } from 'vitest';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import { launchApp, type RunningApp } from '../support/launchApp.ts';
import { pythonWithBoto3 } from '../support/pythonWithBoto3.ts';
import { findRunReview } from '../support/runReview.ts';
import { fillPhotos, tryBucketOperations, tryObjectOperations } from '../support/snippetTrials.ts';

const TMPDIR = mkdtempSync(join(tmpdir(), 'corvane-code-'));
let aws: LocalAws;
let app: RunningApp;
beforeAll(async () => {
  aws = await startLocalAws();
  const tools = join(TMPDIR, 'tools');
  mkdirSync(tools);
  const python = pythonWithBoto3();
  if (isAbsolute(python))
    writeFileSync(join(tools, 'python3'), `#!/bin/sh\nexec '${python}' "$@"\n`, { mode: 0o755 });
  const PATH = [tools, process.env.PATH].join(delimiter);
  await fillPhotos(aws);
  app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1', TMPDIR, PATH } });
});
afterAll(async () => {
  await app.close();
  await aws.stop();
  rmSync(TMPDIR, { recursive: true });
});
beforeEach(async () => {
  await aws.erase();
  await fillPhotos(aws);
  await app.page.reload();
});

const labels: Record<string, string> = {
  listBucketObjects: 'List Bucket Objects',
  getObject: 'Get/Download Object',
  putObject: 'Put/Upload Object',
  deleteObject: 'Delete Object',
  copyObject: 'Copy Object',
  getObjectUrl: 'Generate Presigned URL',
  createBucket: 'Create Bucket',
  deleteBucket: 'Delete Bucket',
  getBucketPolicy: 'Get Bucket Policy',
  putBucketPolicy: 'Put/Update Bucket Policy',
  deleteBucketPolicy: 'Delete Bucket Policy',
};

/** Opens the generator on the odd file, and answers how to run its programs as a user does. */
async function openGenerator(language: string, scope: string) {
  const { page } = app;
  await page.getByRole('button', { name: 'Select bucket: photos' }).click();
  await page.getByRole('row', { name: 'Open folder */', exact: true }).click();
  await page.getByRole('row', { name: /^Open object it's/ }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Generate code' }).click();
  const dialog = page.getByRole('dialog', { name: 'Generate S3 Code' });
  const choose = async (field: string, option: string) => {
    await dialog.getByRole('combobox', { name: field, exact: true }).click();
    await page.getByRole('option', { name: option, exact: true }).click();
  };
  await choose('Language', language);
  await choose('Scope', scope);
  return async (operation: string) => {
    await choose('Operation', labels[operation]!);
    await dialog.getByRole('button', { name: 'Execute', exact: true }).click();
    await (await findRunReview(TMPDIR)).approve();
    const ending = dialog.getByText(/^(Done in|Failed)/);
    await ending.waitFor({ timeout: 60_000 });
    const output = await dialog.getByRole('region', { name: 'Terminal Output' }).innerText();
    return { success: (await ending.innerText()).startsWith('Done'), output };
  };
}

/** In milliseconds: each operation starts two programs, which takes ten seconds on a very busy machine. */
const timeout = 600_000;

describe.each(['TypeScript', 'JavaScript', 'Python'])('programs in %s, run in the window', (language) => {
  it('do to an object what they say', { timeout }, async () => {
    await tryObjectOperations(aws, await openGenerator(language, 'Object Operations'));
  });

  it('do to a bucket what they say', { timeout }, async () => {
    await tryBucketOperations(aws, await openGenerator(language, 'Bucket Operations'));
  });
});
