/*
 * Lets a test play several rounds of a push without a bucket. Files are put on disk, scan reads
 * them, plan turns the scan into a push plan, and run writes the outcome to the hash cache as
 * though the uploads, renames and deletions had succeeded. The store carries this from one round
 * to the next, so the order of calls matters: a second run starts from what the first has noted.
 */
import { mkdirSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { onTestFinished } from 'vitest';
import { type PushPlan, planPush } from '../plan/planPush.ts';
import { FOLDER_MARKER_MD5, type HashCacheEntry } from '../store/hashCacheEntry.ts';
import { openSyncStore, type SyncStore } from '../store/syncStore.ts';
import { testProfile } from '../testProfile.ts';
import { hashEntryOf } from './hashEntries.ts';
import { scanFolder } from './scanFolder.ts';

/** For tests: a folder that is scanned again and again, with a real store. */
export class TestFolder {
  readonly store: SyncStore;
  readonly path: string;
  readonly profile: FolderSyncProfile;

  /** The folder and the store lie in a temporary one, unless the profile says otherwise. */
  constructor(temporary: string, profile: Partial<FolderSyncProfile> = {}) {
    const userDataFolder = join(temporary, 'data');
    const path = profile.localPath ?? join(temporary, 'files');
    for (const folder of [userDataFolder, path]) mkdirSync(folder, { recursive: true });
    this.path = path;
    this.store = openSyncStore({ userDataFolder, onError: () => {} });
    // The caller's fields are spread last, so a test can still switch autoSync on.
    this.profile = testProfile(path, { autoSync: false, ...profile });
    this.store.profiles.saveProfile(this.profile);
    onTestFinished(() => this.store.close());
  }

  /** The file was written an hour ago, unless another time is named. */
  write(name: string, content = name, time = new Date(Date.now() - 3_600_000)): void {
    const path = join(this.path, name);
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, content);
    // Writing the file sets its time to now, so the wanted time has to be set afterwards.
    utimesSync(path, time, time);
  }

  scan(signal = new AbortController().signal) {
    return scanFolder(this.profile, { store: this.store, signal });
  }

  async plan(): Promise<PushPlan> {
    const scan = await this.scan();
    // This is stored even when a test asks only for a plan, so plan changes the store too.
    this.store.hashCaches.setDrives(this.profile.id, scan.drives);
    return planPush(scan, { profile: this.profile, signal: new AbortController().signal });
  }

  /** Plans a run, and notes it as done. Answers what it has come to. */
  async run() {
    const { uploads, renames, markers, deletions, refreshed, forgotten, locked } = await this.plan();
    const synced = [...uploads, ...renames.map(({ to }) => to)].map(
      (file) => [file.relPath, hashEntryOf(file, undefined)] as const,
    );
    const marked = markers.map((path): [string, HashCacheEntry] => [
      path,
      { size: 0, mtimeMs: 0, md5: FOLDER_MARKER_MD5 },
    ]);
    // A rename from a to b counts on both sides: b is among the synced files above, and a is
    // dropped here.
    const gone = [...deletions, ...renames.map(({ from }) => from)].map(({ relPath }) => relPath);
    this.store.hashCaches.applyHashCacheChanges(
      this.profile.id,
      [...refreshed, ...synced, ...marked],
      [...gone, ...forgotten],
    );
    const done = {
      uploads: uploads.map(({ relPath }) => relPath),
      renames: renames.map(({ from, to }) => `${from.relPath} -> ${to.relPath}`),
      markers,
      deletions: deletions.map(({ relPath }) => relPath),
      refreshed: refreshed.map(([relPath]) => relPath),
      forgotten,
      locked,
    };
    // Empty lists are left out, so a round that finds nothing to do answers {}.
    return Object.fromEntries(Object.entries(done).filter(([, list]) => list.length > 0));
  }
}
