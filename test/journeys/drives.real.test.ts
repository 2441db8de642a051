/*
 * Runs the real program with buckets shown as folders, and works in those folders with shell
 * commands as any other program would. Each check looks at two sides, what the folder shows and
 * what the bucket holds, and polls where one follows the other with a delay. The first test goes
 * through a drive's life from adding to removal, the second kills the program during a large save,
 * and the third looks at the hint for Linux.
 */
import { once } from 'node:events';
import { mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ListMultipartUploadsCommand } from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { testBucket } from '../../packages/main/testing/testBucket.ts';
import { helperPath, inFolder, untilMounted } from '../drives/shownDrives.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { launchApp } from '../support/launchApp.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { objects, put } = testBucket(aws);

const session = { ...aws.env, CORVANE_DEMO_SESSION: '1' };

/** Lets the program keep its drives in a folder of the test, where the stand-in for Explorer's helper shows them. */
const envOf = (home: string) => ({
  ...session,
  CORVANE_DRIVE_HELPER: helperPath,
  LOCALAPPDATA: home,
  HOME: home,
});

function temporaryHome(): string {
  // The real path is taken because a system's temporary folder can be a symbolic link, and paths
  // are compared and joined from here on.
  const home = realpathSync(mkdtempSync(join(tmpdir(), 'corvane-home-')));
  onTestFinished(() => rmSync(home, { recursive: true, force: true, maxRetries: 3 }));
  return home;
}

/** Lets the window take this computer for one with another system. */
async function pretendWindows(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const userAgent = 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) Chrome';
  // The override reaches only what the page asks from now on, so the reload is needed for its code
  // to start under the new platform.
  await session.send('Emulation.setUserAgentOverride', { userAgent, platform: 'Win32' });
  await page.reload();
}

test('a bucket becomes a folder in which everybody works, and goes when its user has no use for it', async () => {
  const home = temporaryHome();
  await put('docs/a.txt', 'first');
  await using app = await launchApp({ env: envOf(home) });
  const { page } = app;
  await pretendWindows(page);
  await page.getByRole('button', { name: 'Select bucket: photos' }).click();
  await page.getByRole('button', { name: 'More bucket actions' }).click();
  await page.getByRole('menuitem', { name: 'Add to Explorer' }).click();
  const dialog = page.getByRole('dialog', { name: 'Explorer drives' });
  await dialog.getByRole('button', { name: 'Add to Explorer' }).click();
  await approveCosts(page);
  const card = dialog.getByRole('listitem', { name: 'photos' });
  await card.getByText('Working').waitFor();
  const folder = join(home, 'Corvane', 'photos');
  await expect.poll(() => inFolder(folder, 'ls')).toBe('docs\n');
  expect(await inFolder(folder, 'cat docs/a.txt')).toBe('first');

  // The drive starts read-only, so the write has to fail for the one who writes. The program keeps
  // the file nevertheless, which is why it can go up once changes are allowed.
  await expect(inFolder(folder, 'echo mine | dd status=none of=docs/mine.txt')).rejects.toThrow();
  await card.getByText(/Add “mine\.txt” .*: This drive is read-only\./).waitFor();
  expect(await objects()).toEqual({ 'docs/a.txt': 'first' });
  await card.getByRole('switch', { name: 'Allow changes in photos' }).click();
  await approveCosts(page);
  // What could not be saved before goes up by itself.
  await expect.poll(objects).toEqual({ 'docs/a.txt': 'first', 'docs/mine.txt': 'mine\n' });
  // A failure becomes its text, which differs from the empty output of a successful `cp`, so the
  // copy is tried again until the drive accepts it.
  await expect.poll(() => inFolder(folder, 'cp docs/a.txt b.txt').catch(String)).toBe('');

  // Set before the write, so that `late.txt` stays behind as a file not uploaded and the removal
  // has something to warn about.
  aws.fault({ operation: 'PutObject', key: 'late.txt' }, { status: 403, code: 'AccessDenied' });
  await expect(inFolder(folder, 'echo late | dd status=none of=late.txt')).rejects.toThrow();
  await card.getByRole('button', { name: 'Remove', exact: true }).click();
  await card.getByRole('button', { name: 'Remove from Explorer' }).click();
  await card.getByText("1 file hasn't been uploaded yet").waitFor();
  await card.getByText('late.txt', { exact: true }).waitFor();
  await card.getByRole('button', { name: 'Remove and discard' }).click();
  await dialog.getByText('“photos” was removed from Explorer. Nothing on S3 was changed.').waitFor();
  expect(Object.keys(await objects())).toEqual(['b.txt', 'docs/a.txt', 'docs/mine.txt']);
}, 180_000);

test('after the program was killed in the middle of a save, all is saved, and no part is left behind', async () => {
  const home = temporaryHome();
  // Both starts get the same data folder and home, or the second would know nothing of the drive
  // and the unfinished save.
  const options = { userDataDir: join(home, 'data'), env: envOf(home) };
  const first = await launchApp(options);
  const reply = await first.page.evaluate(() => api.nativeDriveAdd({ bucket: 'photos', readOnly: false }));
  // Besides giving the reason, this narrows the type, so that `reply.drive` can be read below.
  if (!reply.success) throw new Error(reply.error);
  const folder = reply.drive.location!;
  await untilMounted(folder);
  writeFileSync(join(home, 'film'), 'x'.repeat(12 * 1024 ** 2));
  // The first part passes and later ones hang. More than one request therefore means that the
  // upload is halfway: one part is through and another is under way.
  const release = aws.fault('UploadPart', { delay: new Promise(() => {}), after: 1 });
  // The copy breaks off with the program. Its rejection is caught at once, since it is awaited
  // only after the kill.
  const saving = inFolder(folder, 'cp ../../film film').catch(() => 'It is told to whoever saves.');
  await expect.poll(() => aws.requests('UploadPart').length).toBeGreaterThan(1);
  // Listening starts before the kill, so the exit cannot be missed.
  const ended = once(first.main, 'exit');
  first.main.kill('SIGKILL');
  await Promise.all([ended, saving]);
  release();
  // Added while the program is down, to see that the restarted drive shows changes from elsewhere
  // along with the rescued save.
  await put('theirs', 'x');

  await using _ = await launchApp(options);
  await untilMounted(folder);
  await expect.poll(() => inFolder(folder, 'ls').catch(String)).toBe('film\ntheirs\n');
  await expect.poll(async () => Object.keys(await objects())).toEqual(['film', 'theirs']);
  const uploads = () => aws.client().send(new ListMultipartUploadsCommand({ Bucket: 'photos' }));
  // S3 leaves the list out when there are no uploads, hence the empty default. An upload begun
  // before the kill must have been completed or aborted.
  await expect.poll(async () => (await uploads()).Uploads ?? []).toEqual([]);
}, 180_000);

test('Linux says what to use in place of such drives', async () => {
  await using app = await launchApp({ env: session });
  const { page } = app;
  // The event opens the dialog without a menu. The platform is not overridden here, so the text
  // appears only if the test itself runs on Linux.
  await page.evaluate(() => window.dispatchEvent(new CustomEvent('mirelo:open-native-drives')));
  const dialog = page.getByRole('dialog', { name: 'Finder or Explorer drives' });
  await dialog.getByText('On Linux, use Virtual drive.').waitFor();
}, 60_000);
