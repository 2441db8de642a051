/*
 * Tries the watching of folders on real file systems. The first test drives a `FolderWatch`
 * directly, on a drive that vanishes and returns, and moves a faked clock forward until a report
 * comes. The second runs `WatchedFolders` in a process of its own, where the system allows few
 * watches, and compares what that process prints.
 */
import { execFile } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { canMakeDrives, ExfatDrive } from '../../../../../test/support/exfatDrive.ts';
import { FolderWatch } from './folderWatch.ts';

let home: string;
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'watching-'));
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(home, { recursive: true, force: true });
});

test.runIf(canMakeDrives)('a drive that is pulled out and comes back is watched again', async () => {
  using drive = new ExfatDrive(home);
  // Waiting for quiet would take seconds for each report. On the faked clock each pass below skips
  // 500 ms, while the events of the file system still arrive in real time.
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  let reports = 0;
  let isChanging = false;
  const watch = new FolderWatch(
    { localPath: drive.path, excludePatterns: [] },
    {
      onChanging: (now) => {
        isChanging = now;
      },
      onChange: () => reports++,
      // A drive that is pulled out must not count as a failed watch.
      onError: ({ message }) => expect.unreachable(message),
    },
  );
  /** Until the folder is watched, a change may have to be made again. Nothing is left of it for the next report. */
  const expectReport = async (change = () => {}) => {
    const before = reports;
    const pass = () => {
      // Changes again only while nothing is on its way: writing without pause would keep the
      // folder from becoming quiet.
      if (reports === before && !isChanging) change();
      vi.advanceTimersByTime(500);
      return reports > before && !isChanging;
    };
    await expect.poll(pass, { interval: 5 }).toBe(true);
  };
  await expectReport(() => writeFileSync(join(drive.path, 'first'), ''));
  drive.pullOut();
  // Nothing is written here: the loss of the drive has to be reported by itself, and so has its
  // return below.
  await expectReport();
  drive.plugIn();
  await expectReport();
  // Shows that the watch sees new files again, not only that the drive came back.
  await expectReport(() => writeFileSync(join(drive.path, 'second'), ''));
  watch.close();
});

/** Watches two folders with a limit that one of them exceeds later, and prints what is heard of that. */
const exceedLimit = `
  import { mkdirSync } from 'node:fs';
  import { WatchedFolders } from ${JSON.stringify(import.meta.resolve('./watchedFolders.ts'))};
  const home = process.argv[2];
  const heard = [];
  let threads = 0;
  process.on('worker', () => threads++);
  const profileOf = (id) => ({ id, localPath: home + '/' + id, excludePatterns: [] });
  const watchers = new WatchedFolders({
    onChanging() {},
    onChange() {},
    onPollingMode(profileId, reason) {
      heard.push([profileId, Boolean(reason?.includes('ENOSPC'))]);
      // The same thread still answers.
      if (heard.length === 1) return watchers.watch(profileOf('large'));
      if (heard.length < 3) return;
      console.log(JSON.stringify({ heard, threads }));
      process.exit();
    },
  });
  watchers.watch(profileOf('small'));
  watchers.watch(profileOf('large'));
  let folders = 0;
  setInterval(() => mkdirSync(home + '/large/' + folders++), 5);`;

test.runIf(process.platform === 'linux')('a reached limit ends the watch of one folder only', async () => {
  for (const name of ['small', 'large']) mkdirSync(join(home, name));
  // The new user namespace lets the script's shell set the limit, which then holds for that
  // namespace alone. The `sh` after the command becomes `$0`, so that `"$@"` is just the call of
  // node.
  const limited = 'echo 20 > /proc/sys/user/max_inotify_watches && exec "$@"';
  const script = join(home, 'exceedLimit.mjs');
  writeFileSync(script, exceedLimit);
  const node = [process.execPath, script, home];
  const { stdout } = await promisify(execFile)('unshare', ['-Ur', 'sh', '-c', limited, 'sh', ...node], {
    timeout: 60_000,
  });
  // The first entry is the limit being hit. Watching `large` anew ends its polling, which is told
  // without a reason, hence `false`. Its many subfolders then hit the limit again. `small` is
  // never named, and one thread served throughout.
  expect(JSON.parse(stdout)).toEqual({
    heard: [
      ['large', true],
      ['large', false],
      ['large', true],
    ],
    threads: 1,
  });
});
