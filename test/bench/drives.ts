/*
 * Measures a bucket that is mounted as a folder in two ways, each with a server and an app of its
 * own. The first part times reading one byte of a large file through the mount beside a full
 * download. The second times small calls from the window before the mount exists, and again while
 * a shell loop writes and lists files in it. The apps share a temporary home, which is removed
 * only after they have closed.
 */
import { mkdtempSync, realpathSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { helperPath, inFolder, untilMounted } from '../drives/shownDrives.ts';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { programClient } from './clients/program.ts';
import { median, printComparison } from './figures.ts';
import { startBenchServer } from './s3Server.ts';
import { startTransferServer } from './transferServer.ts';

const bucket = 'bench';
const film = 'film.mp4';
const length = 1024 ** 3;
const rounds = 5;
const watched = 100_000;

console.log(`
A bucket is a drive that is shown as a folder. A program opens a file of 1 GiB there, beside Corvane's own download of it. Then a
folder of ${watched.toLocaleString('en')} files is watched and others are saved, while the window asks the main process for something small (the
median of ${rounds} times). Other programs that run meanwhile spoil the figures.
`);

/** Starts a program in which the bucket is a drive, and answers its folder. */
async function launch(home: string) {
  const env = { CORVANE_DRIVE_HELPER: helperPath, LOCALAPPDATA: home, HOME: home };
  return await launchApp({ env });
}

async function show(page: Page): Promise<string> {
  const reply = await page.evaluate((name) => api.nativeDriveAdd({ bucket: name, readOnly: false }), bucket);
  if (!reply.success) throw new Error(reply.error);
  // The reply names the folder, but commands may run there only once it is mounted, so `show`
  // waits for that.
  const folder = reply.drive.location!;
  await untilMounted(folder);
  return folder;
}

async function timeOf(work: () => Promise<unknown>): Promise<number> {
  const begun = performance.now();
  await work();
  return performance.now() - begun;
}

/** In milliseconds, of so many calls one after another. */
const askOften = (page: Page) =>
  page.evaluate(async () => {
    const times: number[] = [];
    for (let count = 0; count < 3000; count++) {
      const begun = performance.now();
      await api.getAppVersion();
      times.push(performance.now() - begun);
    }
    // Sorted from short to long, because the shares at the end are read by position.
    return times.sort((one, other) => one - other);
  });

const home = realpathSync(mkdtempSync(join(tmpdir(), 'corvane-bench-')));
try {
  // The block closes the first app and server before the second ones start, so they can't disturb
  // the later figures.
  {
    await using server = await startTransferServer({ [bucket]: { [film]: { length } } });
    await using app = await launch(home);
    await signInToServer(app.page, server);
    const folder = await show(app.page);
    const program = programClient(app, bucket);
    const times = { opening: [] as number[], downloading: [] as number[] };
    for (let round = 0; round < rounds; round++) {
      times.opening.push(await timeOf(() => inFolder(folder, `head -c 1 ${film}`)));
      const file = join(home, 'downloaded');
      times.downloading.push(await program.downloadFile(film, file));
      // Each round thus writes a new file, and the disk holds no more than one download at a time.
      rmSync(file);
    }
    printComparison('Opening 1 GiB', [
      ['through the drive', median(times.opening)],
      ['the download alone', median(times.downloading)],
    ]);
  }

  await using server = await startBenchServer({ buckets: { [bucket]: { 'many/': watched } } });
  await using app = await launch(home);
  await signInToServer(app.page, server);
  // This has to come before `show`, or the times without a drive would be taken beside one.
  const alone = await askOften(app.page);
  const folder = await show(app.page);
  await inFolder(folder, 'ls many > /dev/null; mkdir notes');
  let isBusy = true;
  // Runs on without being awaited while the calls are timed. Only 50 names are used, so count 73
  // overwrites `notes/23` and the folder stops growing.
  const saving = (async () => {
    for (let count = 0; isBusy; count++)
      await inFolder(folder, `echo ${count} > notes/${count % 50}; ls notes`);
  })();
  const beside = await askOften(app.page);
  isBusy = false;
  // `isBusy` is looked at only between commands, so the last one may still be running. It must end
  // before the app closes and its folder goes away.
  await saving;
  for (const [name, share] of [
    ['half', 0.5],
    ['99 of 100', 0.99],
  ] as const) {
    // Of 3000 sorted times, 0.5 picks index 1500 and 0.99 index 2970, which leaves 29 behind it.
    const at = (times: number[]) => times[Math.floor(times.length * share)]!;
    printComparison(`A small request of the window: ${name} take at most`, [
      ['beside the drive', at(beside)],
      ['without it', at(alone)],
    ]);
  }
} finally {
  rmSync(home, { recursive: true });
}
