/*
 * Measures whether a mounted drive with a full cache slows the opening of folders in the app. It
 * opens one group of folders to warm up, one without a drive and one after a drive was mounted and
 * its cache filled by hand, then prints the two medians. The order matters: the cache folder is
 * named by an id that is known only once the drive is mounted.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { launchApp } from '../support/launchApp.ts';
import { openBucket, signInToServer } from '../support/signInToServer.ts';
import { median, printComparison } from './figures.ts';
import { openFolder } from './folderOpening.ts';
import { startServerThread } from './serverThread.ts';

const bucket = 'bench';
/** Each is opened once: the program remembers them. */
const groups = ['warming/', 'without/', 'beside/'];
const names = Array.from({ length: 20 }, (_, index) => `${index}/`);
const cached = 20_000;

console.log(`
Corvane opens folders of 1,000 keys while a writable drive with ${cached} files in its cache is mounted, and without one (the
median of ${names.length} times). Other programs that run meanwhile spoil the figures.
`);
const home = mkdtempSync(join(tmpdir(), 'corvane-bench-'));
const drive = join(home, 'drive');
mkdirSync(drive);
try {
  // Three groups of 20 folders with 1,000 keys each, 60,000 in all.
  const content = Object.fromEntries(groups.flatMap((group) => names.map((name) => [group + name, 1000])));
  // Both are disposed of in reverse order when the block is left, the app first, and so before the
  // temporary folder is removed.
  await using server = await startServerThread({ buckets: { [bucket]: content } });
  await using app = await launchApp();
  const { page, userDataDir } = app;
  await signInToServer(page, server);
  await openBucket(page, bucket);
  // These times are dropped; the first folders would pay for what the app does just once.
  await openAll(page, 'warming/');
  const without = await openAll(page, 'without/');
  const cacheId = await page.evaluate(
    async (request) => {
      // Runs in the window, so the request is passed in as an argument. The first mount is taken
      // because this run starts a single one.
      const reply = await api.virtualDriveStart(request);
      if (!reply.success) throw new Error(reply.error);
      const { mounts } = await api.virtualDriveStatus({});
      return mounts[0]!.cacheId!;
    },
    { bucket, prefix: '', mountPath: drive, readOnly: false, confirm: true },
  );
  fillCache(join(userDataDir, 'virtual-drive-cache', cacheId));
  // Twice as long as it takes until the cache is looked through.
  await page.waitForTimeout(4000);
  const beside = await openAll(page, 'beside/');
  await page.evaluate((mountPath) => api.virtualDriveStop({ mountPath, confirm: true }), drive);
  printComparison('Opening a folder', [
    ['beside a drive', median(beside)],
    ['without one', median(without)],
  ]);
} finally {
  rmSync(home, { recursive: true });
}

/**
 * Has to begin at the top of the bucket and ends there, which lets the groups be opened one after
 * the other.
 */
async function openAll(page: Page, group: string): Promise<number[]> {
  const goUp = () => page.getByRole('button', { name: /^Up to/ }).click();
  const times: number[] = [];
  await page.getByRole('row', { name: `Open folder ${group}`, exact: true }).click();
  for (const name of names) {
    times.push(await openFolder(page, name));
    await goUp();
  }
  await goUp();
  return times;
}

/** As rclone leaves it when files have arrived. */
function fillCache(folder: string): void {
  // Describes the 4 bytes of "mine" as one range that is present in full, with nothing left to
  // upload. Size and range have to change along with that text.
  const record = JSON.stringify({ Size: 4, Rs: [{ Pos: 0, Size: 4 }], Fingerprint: '4,then', Dirty: false });
  for (let index = 0; index < cached; index += 1) {
    const place = join(':s3{bench}', bucket, String(index % 100));
    for (const [tree, text] of [
      ['vfsMeta', record],
      ['vfs', 'mine'],
    ] as const) {
      // The first 100 files fall into 100 different folders, which makes these once; file 12345
      // later finds folder 45 ready. Each folder ends up with 200 files.
      if (index < 100) mkdirSync(join(folder, tree, place), { recursive: true });
      writeFileSync(join(folder, tree, place, `${index}.txt`), text);
    }
  }
}
