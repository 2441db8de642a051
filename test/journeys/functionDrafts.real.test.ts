/*
 * Fills in the function builder, saves a draft twice, kills the program's processes, and looks for
 * the draft after a restart and again after signing out and in. The draft survives in the
 * browser's local storage under the user data folder, so both launches use that folder and the
 * test waits until the text is on disk before it kills anything. The same check runs after the
 * restart and after the new login, and leaves the builder through Cancel, which must not discard
 * the draft.
 */
import { once } from 'node:events';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { launchApp } from '../support/launchApp.ts';
import { openLambdaBuilder } from '../support/openLambdaBuilder.ts';
import { processesWith } from '../support/processesWith.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

it('a draft is there again after the computer has failed, and after signing out and in', async () => {
  await using aws = await startLocalAws();
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
  const userDataDir = temporaryFolder();
  const launch = () => launchApp({ userDataDir, env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const first = await launch();
  const builder = await openLambdaBuilder(first.page, 'photos');
  const press = (name: string) => builder.getByRole('button', { name }).click();
  await builder.getByRole('radio', { name: 'Python 3.12' }).click();
  // End moves the slider to its maximum, which the check later expects as 10,240 MB.
  await builder.getByRole('slider', { name: 'Memory' }).press('End');
  await press('Next →');
  await builder.getByRole('textbox', { name: 'Prefix' }).fill('my photos/');
  await press('Next →');
  await press('Next →');
  await builder.getByRole('textbox', { name: 'Name of the payload' }).fill('cat');
  // Role names match on parts of the text, so without exact "Save Draft" would match too.
  await builder.getByRole('button', { name: 'Save', exact: true }).click();
  await press('← Back');
  // Saving twice shows that the later text replaces the earlier one.
  for (const text of ['first thoughts', 'second thoughts']) {
    await builder.getByRole('textbox', { name: 'Handler code' }).fill(`# ${text}`);
    await press('Save Draft');
  }
  // Seconds later, the browser has written it down in a file of its own. Left to itself, it takes a minute.
  await expect.poll(() => hasStored(userDataDir, '# second thoughts'), { timeout: 30_000 }).toBe(true);
  const ended = once(first.main, 'exit');
  // Killing the main process alone could leave others of the browser alive to write their data out
  // in good order, which a failed computer would not do.
  for (const { pid } of processesWith(userDataDir)) process.kill(pid, 'SIGKILL');
  await ended;

  await using next = await launch();
  const { page } = next;
  await expectDraft(page);
  await page.getByRole('button', { name: 'Open profile menu' }).click();
  await page.getByRole('menuitem', { name: 'Log out' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Log out' }).click();
  await page.getByText('You are signed out.').first().waitFor();
  // The same account as before, since the draft is expected to return for it.
  const keys = { ...aws.credentials, regionType: aws.region };
  expect(await page.evaluate((given) => api.loginWithCredentials(given), keys)).toMatchObject({
    success: true,
  });
  await page.reload();
  await expectDraft(page);
});

function hasStored(userDataDir: string, text: string): boolean {
  const folder = join(userDataDir, 'browser', 'Default', 'Local Storage', 'leveldb');
  // Searches the raw bytes of each file, so it needs no knowledge of how the database arranges its
  // entries.
  return readdirSync(folder).some((name) => readFileSync(join(folder, name)).includes(text));
}

async function expectDraft(page: Page): Promise<void> {
  const builder = await openLambdaBuilder(page, 'photos');
  const press = (name: string) => builder.getByRole('button', { name }).click();
  await builder.getByText('Restored draft from').waitFor();
  expect(await builder.getByRole('radio', { name: 'Python 3.12' }).isChecked()).toBe(true);
  // The second place with this text must exist too; a single 10,240 MB on the page is not enough.
  await builder.getByText('10,240 MB').nth(1).waitFor();
  // The pages are walked in the order in which they were filled in: runtime and memory, prefix,
  // code, payload.
  await press('Next →');
  expect(await builder.getByRole('textbox', { name: 'Prefix' }).inputValue()).toBe('my photos/');
  await press('Next →');
  await builder.getByRole('textbox', { name: 'Handler code' }).getByText('# second thoughts').waitFor();
  await press('Next →');
  await builder.getByRole('button', { name: 'cat', exact: true }).waitFor();
  await press('Cancel');
  // The next steps click on the page behind, so the builder has to be gone first.
  await builder.waitFor({ state: 'detached' });
}
