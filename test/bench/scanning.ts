/*
 * Times Corvane and rclone at syncing a large folder whose files are in the bucket already, so
 * that the work is in comparing. The folder, the bucket and the entries of the hash cache all come
 * from one list of names, and they have to agree before the first round starts. After that the two
 * programs take turns, while small requests of the window are timed between the syncs and during
 * them. The medians and the load are printed at the end.
 */
import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { openSyncStore } from '../../packages/main/folder-sync/store/syncStore.ts';
import { inThousands } from '../../packages/main/text/inThousands.ts';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { rcloneEnvironment, timeOf } from './clients/commands.ts';
import { median, printComparison, printLoad } from './figures.ts';
import { saveSyncProfile, syncOnce } from './folderSync.ts';
import { watchLoad } from './programLoad.ts';
import { startServerThread } from './serverThread.ts';

const bucketName = 'photos';
const rounds = 5;
const written = new Date('2026-01-02T03:04:05Z');
/**
 * A thousand files to a folder, a hundred folders: index 12345 gives `12/12345`.
 */
const names = Array.from({ length: 100_000 }, (_, index) => `${Math.floor(index / 1000)}/${index}`);

console.log(`
Corvane and rclone take turns at syncing a folder of ${inThousands(names.length)} files that are in the bucket already (the median
of ${rounds} times). Meanwhile the window asks for small things. Other programs that run spoil the figures.
`);
const folder = mkdtempSync(join(tmpdir(), 'corvane-bench-'));
try {
  for (const name of names) {
    mkdirSync(join(folder, name, '..'), { recursive: true });
    // The content is the name itself, as it is for the objects in the bucket, so the sizes agree
    // and rclone's `--size-only` finds no difference.
    writeFileSync(join(folder, name), name);
    utimesSync(join(folder, name), written, written);
  }
  const objects = Object.fromEntries(names.map((name) => [`files/${name}`, name]));
  await using server = await startServerThread({ buckets: { [bucketName]: objects } });
  await using app = await launchApp();
  await signInToServer(app.page, server);
  await saveSyncProfile(app.page, { id: 'files', localPath: folder, bucketName, s3Prefix: 'files' });
  // Has to come before the first `syncOnce`, and under the id of the profile that was just saved.
  noteAsSynced(app.userDataDir);
  const rclone = ['sync', folder, `bench:${bucketName}/files`, '--size-only', '--exclude', '/.mirelo-sync'];

  const times = { program: [] as number[], rclone: [] as number[] };
  const requests = { meanwhile: [] as number[], otherwise: [] as number[] };
  const loadSoFar = await watchLoad(app);
  for (let round = 0; round < rounds; round += 1) {
    requests.otherwise.push(...(await askAgainAndAgain(app.page)));
    const run = await syncOnce(app.page, 'files');
    times.program.push(run.time);
    requests.meanwhile.push(...run.requests);
    times.rclone.push(await timeOf('rclone', rclone, rcloneEnvironment({ bench: server })));
  }
  printComparison('Finding nothing to upload', [
    ['Corvane', median(times.program)],
    ['rclone', median(times.rclone)],
  ]);
  printComparison('A small request of the window', [
    ['meanwhile', median(requests.meanwhile)],
    ['otherwise', median(requests.otherwise)],
  ]);
  printLoad([await loadSoFar()]);
} finally {
  // The app and the server are declared inside the `try` block, so they are disposed of before
  // this runs, and the folder goes last.
  rmSync(folder, { recursive: true });
}

/** Spares the program a first sync, which takes minutes. */
function noteAsSynced(userDataFolder: string): void {
  const store = openSyncStore({ userDataFolder, onError: console.error });
  const md5 = '0'.repeat(32);
  // Size and time have to be those of the files on disk: the names are plain ASCII, so their
  // length is the size in bytes, and `written` is what `utimesSync` has set.
  const entries = names.map(
    (name) => [name, { size: name.length, mtimeMs: written.getTime(), md5 }] as const,
  );
  store.hashCaches.applyHashCacheChanges('files', entries, []);
  store.close();
}

/** Answers how long each request took. */
function askAgainAndAgain(page: Page): Promise<number[]> {
  return page.evaluate(async () => {
    const requests: number[] = [];
    while (requests.length < 1000) {
      const asked = performance.now();
      await api.folderSyncHasActiveSyncs();
      requests.push(performance.now() - asked);
    }
    return requests;
  });
}
