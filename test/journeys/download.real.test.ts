/*
 * Kills the program in the middle of one large download and checks that a second start completes
 * it without fetching anything twice. Both starts share a user data folder and the path to save
 * to, so the second finds the interrupted transfer and its partial file. The size of that partial
 * file after the kill is then held against the ranges that the storage was asked for afterwards.
 */
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { launchApp } from '../support/launchApp.ts';
import { storages } from '../support/storages.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

/** So large that it is received in ranges. */
const film = randomBytes(24 * 2 ** 20 + 11);

it.each(storages)('on %s, a download that was killed goes on where it stopped', async (_, start) => {
  await using storage = await start();
  await storage.client.send(new PutObjectCommand({ Bucket: 'photos', Key: 'film.mov', Body: film }));
  const [folder, userDataDir] = [temporaryFolder(), temporaryFolder()];
  const file = join(folder, 'film.mov');
  const partial = `${file}.mirelo-part`;
  writeFileSync(file, 'the old film');
  const open = async () => {
    const app = await launchApp({ userDataDir, env: storage.env, dialogs: [{ save: file }] });
    await storage.signIn(app.page);
    return app;
  };

  const first = await open();
  await storage.openBucket(first.page);
  await first.page.getByRole('row', { name: 'Open object film.mov' }).hover();
  const speedUp = storage.slowDown('GetObject');
  await first.page.getByRole('button', { name: 'Download film.mov' }).click();
  await storage.approveCosts(first.page);
  // Until the partial file exists this yields false, which fails the check and is polled again.
  await expect.poll(() => existsSync(partial) && statSync(partial).size).toBeGreaterThan(0);
  first.main.kill('SIGKILL');
  // Only after the exit is the size of the partial file final, as its writer is gone.
  await once(first.main, 'exit');
  speedUp();
  const received = statSync(partial).size;
  expect(received).toBeLessThan(film.length);
  expect(readFileSync(file, 'utf8')).toBe('the old film');
  const askedBefore = storage.requests('GetObject').length;

  await using second = await open();
  // So that the window hears who has signed in.
  await second.page.reload();
  await second.page.getByRole('button', { name: /^Transfers:/ }).click();
  await second.page.getByText('Interrupted; download can resume').waitFor();
  await second.page.getByRole('button', { name: /^Retry Download/ }).click();
  await storage.approveCosts(second.page);
  await expect.poll(() => readFileSync(file).equals(film)).toBe(true);
  expect(readdirSync(folder)).toEqual(['film.mov']);

  // Each byte that was missing, and no other, was asked for once.
  const ranges = storage
    .requests('GetObject')
    .slice(askedBefore)
    .map(({ headers }) => /bytes=(\d+)-(\d+)/.exec(headers.range!)!.slice(1).map(Number))
    .sort(([one], [other]) => one! - other!);
  // The end of a range is inclusive, so each range must begin one past the last: with 1000 bytes
  // received, 1000-1999 and 2000-2999 give the begins 1000 and 1999 + 1.
  expect(ranges.map(([begin]) => begin)).toEqual([
    received,
    ...ranges.slice(0, -1).map(([, last]) => last! + 1),
  ]);
  expect(ranges.at(-1)![1]).toBe(film.length - 1);
});
