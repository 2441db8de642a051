/*
 * Switches between two accounts in each way the window offers, and checks where the user ends up.
 * For each way the other server first never answers and the switch is cancelled, then answers late
 * and the switch succeeds; after that the window returns to the first account. In the end the user
 * logs out and comes back through the list of saved accounts.
 */
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import { connect } from '../support/connect.ts';
import { launchApp } from '../support/launchApp.ts';

/** Each leads from the one account to the other. */
const ways: Record<string, (page: Page, label: string) => Promise<unknown>> = {
  async 'the profile menu'(page, label) {
    await page.getByRole('button', { name: 'AWS profile switcher' }).click();
    await page.getByRole('menuitem', { name: label }).click();
  },
  'its tab': (page, label) => page.getByRole('tab', { name: label }).click(),
  async 'the palette'(page, label) {
    await page.keyboard.press('Control+k');
    await page.getByRole('combobox', { name: 'Search commands' }).fill(label);
    await page.getByRole('option', { name: label }).first().click();
  },
  'the buckets of all accounts': (page, label) =>
    page.getByRole('button', { name: `Open bucket shared in account ${label}` }).click(),
};

it('every way to another account leads there once its server answers, and nowhere when it never does', async () => {
  await using work = await startServer('work');
  await using play = await startServer('play');
  await using app = await launchApp();
  const { page } = app;
  // The accounts are labelled by host and port, and the port is what tells two servers on one
  // machine apart.
  const labelOf = (server: LocalAws) => new URL(server.endpoint).host;
  // Both servers have a bucket `shared`, so only the name of the object in it proves whose bucket
  // is shown.
  const shows = (server: 'work' | 'play') =>
    page.getByRole('row', { name: `Open object ${server}.txt` }).waitFor();
  const cover = page.getByRole('dialog', { name: 'Switching profile...' });

  await connect(page, play);
  await page.getByRole('button', { name: 'Skip for now' }).click();
  await page.getByRole('button', { name: 'Select bucket: shared' }).click();
  await shows('play');
  // `work` is connected last, so each round below begins there and has `play` as its goal.
  await connect(page, work);
  await page.getByRole('button', { name: 'Select bucket: shared' }).click();
  await shows('work');

  for (const [way, go] of Object.entries(ways)) {
    if (way === 'the buckets of all accounts') {
      await page.getByRole('button', { name: 'Toggle All Accounts view' }).click();
      // The buckets of `play` must be listed before its `ListBuckets` is frozen, or there would be
      // no button to press.
      await page.getByRole('button', { name: `in account ${labelOf(play)}` }).waitFor();
    }

    // The request is held before any of it gets through, so no answer comes until `thaw` is
    // called.
    const thaw = play.fault('ListBuckets', { cutRequestAfter: 0, freeze: true });
    await go(page, labelOf(play));
    await cover.getByText(`Signing in to “${labelOf(play)}”`).waitFor();
    await cover.getByRole('button', { name: 'Cancel' }).click();
    await cover.waitFor({ state: 'detached' });
    // The server is released only after the switch was cancelled, so an answer that still comes
    // must not lead to `play`.
    thaw();
    await shows('work');
    // The rows show only what the window believes, so the program is also asked which server its
    // session uses.
    const { session } = (await page.evaluate(() => api.getAwsSessionStatus())) as {
      session: { endpoint: { endpoint: string } };
    };
    expect(session.endpoint.endpoint, way).toBe(work.endpoint);

    // The answer waits for this promise, which keeps the cover up for as long as the checks below
    // need it.
    const answer = Promise.withResolvers<void>();
    const end = play.fault('ListBuckets', { delay: answer.promise });
    await go(page, labelOf(play));
    await cover.getByRole('button', { name: 'Cancel' }).waitFor();
    // Nothing else can be begun meanwhile.
    await page.keyboard.press('Control+k');
    expect(await page.getByRole('combobox', { name: 'Search commands' }).count()).toBe(0);
    answer.resolve();
    await shows('play');
    end();

    // Going back to `work` makes the next way a real switch, and after the last round it makes the
    // login to `play` one too.
    await page.getByRole('tab', { name: labelOf(work) }).click();
    await shows('work');
  }

  await page.getByRole('button', { name: 'Open profile menu' }).click();
  await page.getByRole('menuitem', { name: 'Log out' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Log out' }).click();
  const saved = page.getByRole('list', { name: 'Saved accounts' });
  await saved.getByRole('button', { name: labelOf(play) }).click();
  await page.getByRole('button', { name: 'Select bucket: shared' }).click();
  await shows('play');
});

/** A server with the same bucket as others, but another object in it. */
async function startServer(name: string): Promise<LocalAws> {
  // The caller owns the server and stops it, here by `await using`.
  const server = await startLocalAws();
  await server.client().send(new CreateBucketCommand({ Bucket: 'shared' }));
  await server.client().send(new PutObjectCommand({ Bucket: 'shared', Key: `${name}.txt`, Body: name }));
  return server;
}
