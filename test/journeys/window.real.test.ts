/*
 * Walks through the window of the running program: first start, command palette, restart, and the
 * questions it asks before something is lost or paid for. The tests share one local AWS, set up
 * once with the bucket `photos`, which has to stay empty because several of them wait for the
 * heading that says so. Each test launches a program of its own, and `await using` ends it with
 * the block it stands in. What has to outlast a program, or stay out of the user's home, goes into
 * a folder that is removed after the test.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it, onTestFinished } from 'vitest';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import { serveInterface } from '../support/interfaceModules.ts';
import { launchApp } from '../support/launchApp.ts';

let aws: LocalAws;
let signedIn: NodeJS.ProcessEnv;
beforeAll(async () => {
  aws = await startLocalAws();
  // For the tests that begin at the buckets. The first-start test takes `aws.env` alone, as it has
  // to sign in by hand.
  signedIn = { ...aws.env, CORVANE_DEMO_SESSION: '1' };
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
});
afterAll(() => aws.stop());

const bucket = (page: Page, name: string) => page.getByRole('button', { name: `Select bucket: ${name}` });
const workspace = (page: Page, name: string) => page.getByRole('button', { name: `${name} workspace` });
/** An empty folder that goes with the running test. */
const freshFolder = () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-window-'));
  // Runs after the test has ended its program. The retries help where files of a program that has
  // just ended are still locked for a moment.
  onTestFinished(() => rmSync(folder, { recursive: true, maxRetries: 3 }));
  return folder;
};
const rootClass = (page: Page) => page.evaluate(() => document.documentElement.className);

it('leads a new user from the first start to the buckets', async () => {
  // Set under both names, as Windows finds the home folder by `USERPROFILE` and other systems by
  // `HOME`. Otherwise the new profile would go into the credentials file of whoever runs the test.
  const home = freshFolder();
  await using app = await launchApp({ env: { ...aws.env, HOME: home, USERPROFILE: home } });
  const { page } = app;
  await page.getByRole('main').getByRole('button', { name: 'Use Access Keys' }).click();
  await page.getByLabel('Profile Name').fill('work');
  await page.getByLabel('AWS Access Key ID').fill(aws.credentials.accessKeyId);
  await page.getByLabel('AWS Secret Access Key').fill(aws.credentials.secretAccessKey);
  await page.getByLabel('AWS Region').fill('us-east-1');
  await page.keyboard.press('Enter');

  // Once the buckets are there, Corvane asks what the user works with.
  const picker = page.getByRole('dialog', { name: 'What do you use S3 for?' });
  await picker.getByRole('checkbox', { name: 'Data & analytics' }).click();
  await picker.getByRole('button', { name: 'Continue' }).click();
  await bucket(page, 'photos').click();
  await page.getByRole('heading', { name: 'This bucket is empty' }).waitFor();
  await workspace(page, 'Build').waitFor();
  // `count()` does not wait, so this would also hold on a page that is not drawn yet; the wait for
  // "Build" comes first for that reason.
  expect(await workspace(page, 'Operate').count()).toBe(0);
  expect(readFileSync(join(home, '.aws', 'credentials'), 'utf8')).toContain('[work]');
});

it('reaches a bucket, a workspace and a setting from the palette, by keyboard alone', async () => {
  await using app = await launchApp({ env: signedIn });
  const { page } = app;
  await bucket(page, 'photos').waitFor();
  // Waits for the search field before typing, or the first letters would go to the page behind the
  // palette.
  const run = async (query: string) => {
    await page.keyboard.press('Control+k');
    await page.getByRole('combobox', { name: 'Search commands' }).waitFor();
    await page.keyboard.type(query);
    await page.keyboard.press('Enter');
  };
  await run('#photos');
  await page.getByRole('heading', { name: 'This bucket is empty' }).waitFor();
  await run('home');
  await page.getByRole('heading', { name: 'Everything in Corvane' }).waitFor();
  await run('dark theme');
  // Nothing new appears that could be waited for, so the class is asked for until it has changed.
  await expect.poll(() => rootClass(page)).toBe('dark');
});

it('keeps language and theme over a restart', async () => {
  const userDataDir = freshFolder();
  // The block ends the first program before the second one opens the same data folder.
  {
    await using app = await launchApp({ userDataDir });
    const { page } = app;
    // The theme comes before the language, as the English names used here no longer fit once the
    // window speaks Spanish.
    const tools = page.getByRole('button', { name: 'Application tools' });
    await tools.click();
    await page.getByRole('menuitem', { name: 'Theme' }).click();
    await page.getByRole('menuitemradio', { name: 'Dark' }).click();
    await tools.click();
    await page.getByRole('menuitem', { name: 'Language' }).click();
    await page.getByRole('combobox', { name: 'Interface language' }).click();
    await page.getByRole('option', { name: 'Español' }).click();
    await page.getByRole('dialog', { name: 'Idioma y región' }).waitFor();
  }
  await using app = await launchApp({ userDataDir });
  await app.page.getByRole('button', { name: 'Espacio de trabajo Inicio' }).waitFor();
  expect(await rootClass(app.page)).toBe('dark');
  expect(await app.page.evaluate(() => document.documentElement.lang)).toBe('es');
});

it('asks before unsaved edits go and before money is spent, and comes back after a crash', async () => {
  // Serves these modules under addresses of their own, so that the page can import them and reach
  // the store that the window itself uses.
  await using served = await serveInterface(
    'window/inspector/accessEditsStore',
    'ui/askToConfirm',
    'testing/billableAction',
  );
  await using app = await launchApp({ env: { ...signedIn, ...served.env } });
  const { page } = app;
  await bucket(page, 'photos').click();

  // The script is handed over as text, so that the import is resolved in the page and not by the
  // test runner.
  const edits = (action: string) =>
    page.evaluate(
      `import('/window/inspector/accessEditsStore.js').then((module) => module.accessEditsStore.${action})`,
    );
  const edited = [
    { setting: 'policy', bucketName: 'photos', connection: 'another', value: 'edited', seen: '' },
  ];
  // Puts the unsaved edit straight into the store, which spares the test from typing a policy;
  // leaving the bucket must then raise the question.
  await edits(`setState({ edits: ${JSON.stringify(edited)} })`);
  const question = page.getByRole('alertdialog');
  await workspace(page, 'Home').click();
  // Cancelling has to keep both the place and the edit. Only the second answer, to discard, moves
  // on and empties the list.
  await question.getByRole('button', { name: 'Cancel' }).click();
  await page.getByRole('heading', { name: 'This bucket is empty' }).waitFor();
  expect(await edits('getState()')).toMatchObject({ edits: edited });
  await workspace(page, 'Home').click();
  await question.getByRole('button', { name: 'Discard changes' }).click();
  await page.getByRole('heading', { name: 'Everything in Corvane' }).waitFor();
  expect(await edits('getState()')).toMatchObject({ edits: [] });

  await page.evaluate("import('/testing/billableAction.js').then((module) => module.showBillableAction())");
  // The log is shared by the tests of this file and already holds earlier lists of buckets, so
  // only the difference counts: none after declining, one after agreeing.
  const sentBefore = aws.requests('ListBuckets').length;
  const review = page.getByRole('dialog', { name: 'Cost & permission review' });
  const action = page.getByRole('button', { name: 'List the buckets' });
  await action.click();
  await review.getByRole('button', { name: 'Cancel' }).click();
  await page.getByText('Declined').waitFor();
  expect(aws.requests('ListBuckets')).toHaveLength(sentBefore);
  await action.click();
  await review.getByRole('checkbox', { name: 'Acknowledge estimated AWS charges' }).click();
  await review.getByRole('button', { name: 'Continue with operation' }).click();
  await page.getByText('photos listed').waitFor();
  expect(aws.requests('ListBuckets')).toHaveLength(sentBefore + 1);

  // React cannot draw a plain object as a label and throws, which brings up the crash page. `void`
  // drops the promise of an answer that nobody will give, so that `evaluate` does not wait for it.
  await page.evaluate(
    "import('/ui/askToConfirm.js').then((module) => void module.askToConfirm({ title: 'Go on?', confirmLabel: {} }))",
  );
  await page.getByRole('heading', { name: 'Corvane crashed' }).waitFor();
  await page.getByRole('button', { name: 'Refresh' }).click();
  await bucket(page, 'photos').waitFor();
  // Asked only after the refresh, so the record of the crash has to outlast the page that crashed.
  expect(await page.evaluate(() => api.diagnosticsBundle({}))).toMatchObject({
    bundle: expect.stringContaining('[renderer/boundary] Error: Objects are not valid as a React child'),
  });
});
