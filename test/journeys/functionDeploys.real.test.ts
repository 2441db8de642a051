/*
 * Deploys functions from the program's window and checks what they leave in the account. The first
 * test uploads a file and waits for the function's answer in each combination of trigger and
 * language, sharing one program and one local AWS. The other two start a second program, hold its
 * deploy at a chosen request, and then close or kill it. They compare the account before and
 * after, or let the shared program review and complete what was left.
 */
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CreateBucketCommand, GetObjectCommand } from '@aws-sdk/client-s3';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import { deployFromWindow } from '../support/deployFromWindow.ts';
import { idleFunction } from '../support/deployFunction.ts';
import { launchApp, type RunningApp } from '../support/launchApp.ts';
import { readAccount } from '../support/readAccount.ts';
import { shoutingFunctions } from '../support/shoutingFunctions.ts';

const folder = mkdtempSync(join(tmpdir(), 'corvane-deploys-'));
let aws: LocalAws;
let app: RunningApp;
beforeAll(async () => {
  writeFileSync(join(folder, 'sea view.txt'), 'sea');
  aws = await startLocalAws();
  app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
});
afterAll(async () => {
  // The program goes first, so that it does not lose its AWS while still running.
  await app.close();
  await aws.stop();
  rmSync(folder, { recursive: true, maxRetries: 3 });
});

const languages = ['TypeScript', 'Python'] as const;

it.each(
  (['s3', 'eventbridge', 'sqs'] as const).flatMap((mode) =>
    languages.map((language) => [mode, language] as const),
  ),
)('a file that is uploaded comes back through %s from a function in %s', async (mode, language) => {
  const bucketName = `photos-${mode}-${language.toLowerCase()}`;
  // Bucket names may not contain capitals, hence the lower case above; the function's name keeps
  // them.
  await aws.client().send(new CreateBucketCommand({ Bucket: bucketName }));
  // The idle function's own code is left out here, and the spread of the shouting one comes after
  // the settings, so its values win wherever both have a field.
  const { codeZipBase64, ...settings } = idleFunction;
  const params: DeployParams = {
    ...settings,
    ...shoutingFunctions[language],
    functionName: `shout-${mode}-${language}`,
    bucketName,
    triggerMode: mode,
  };
  expect(await deployFromWindow(app.page, params)).toMatchObject({ success: true });

  const items = [{ name: 'sea view.txt', path: join(folder, 'sea view.txt') }];
  const upload = { bucketName, s3BasePrefix: 'my photos/', items };
  await app.page.evaluate((request) => api.startFileUploads(request), upload);
  const Key = 'loud/my photos/sea view.txt';
  // GetObject rejects as long as the object does not exist, and waitFor tries again until the
  // function has written it.
  const made = await vi.waitFor(() => aws.client().send(new GetObjectCommand({ Bucket: bucketName, Key })), {
    timeout: 60_000,
    interval: 200,
  });
  expect(await made.Body!.transformToString()).toBe('SEA');
});

/** Begins a deploy in a program of its own, which is held when its function has just been made. */
async function beginDeploy(bucketName: string) {
  await aws.client().send(new CreateBucketCommand({ Bucket: bucketName }));
  const other = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const before = await readAccount(aws.client(), bucketName);
  const held = Promise.withResolvers<void>();
  // Requests of earlier deploys would otherwise count towards the single one that is awaited
  // below.
  aws.reset();
  aws.fault({ path: /recursion-config/ }, { delay: held.promise });
  const params = { ...idleFunction, functionName: bucketName, bucketName };
  // The program ends while this call is under way, so it may well reject. Without the catch, that
  // would be an unhandled rejection and fail the run.
  void deployFromWindow(other.page, params).catch(() => {});
  await expect.poll(() => aws.requests({ path: /recursion-config/ }).length, { timeout: 30_000 }).toBe(1);
  return { other, before, params, goOn: held.resolve };
}

it('whoever closes the program during a deploy is asked first, and finds the account as before', async () => {
  const { other, before, goOn } = await beginDeploy('holidays');
  await using closing = other;
  const ended = once(closing.main, 'exit');
  // Registered before the close, since the question opens as a new window in response to it.
  const opening = closing.context.waitForEvent('page');
  // With runBeforeUnload the page gets to object, and the call does not wait for it to be gone.
  await closing.page.close({ runBeforeUnload: true });
  const question = await opening;
  await question.getByText(/active deployments of functions.* is taken back first/).waitFor();
  await question.getByRole('button', { name: 'Close Anyway' }).click();
  // The deploy stays held until the question is answered, so it cannot finish beforehand. Only
  // when its request is answered can it go on to take back what it made.
  goOn();
  await ended;
  expect(await readAccount(aws.client(), 'holidays')).toEqual(before);
});

it('what a program has made that was killed stands in the next review, and the next deploy completes it', async () => {
  const { other, params, goOn } = await beginDeploy('sketches');
  const ended = once(other.main, 'exit');
  other.main.kill('SIGKILL');
  await ended;
  // Released after the exit, when the killed program can no longer take another step.
  goOn();
  // With its data gone, the review below can rest on nothing but what is in the account.
  rmSync(other.userDataDir, { recursive: true, maxRetries: 3 });
  const review = await app.page.evaluate((settings) => api.lambdaBuilderPreflight(settings), params);
  expect(review).toMatchObject({ function: { action: 'update' }, role: { action: 'reuse' }, blockers: [] });
  expect(await deployFromWindow(app.page, params)).toMatchObject({ success: true });
  expect(await readAccount(aws.client(), 'sketches')).toMatchObject({
    's3://sketches': { LambdaFunctionConfigurations: [{ Id: 'corvane-sketches-s3' }] },
  });
});
