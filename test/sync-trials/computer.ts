import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { GetObjectCommand } from '@aws-sdk/client-s3';
import type { ConflictChoice, RestoreTarget, SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { hashFileMD5 } from '../../packages/main/folder-sync/plan/hashFileMD5.ts';
import { TestFolderSync } from '../../packages/main/folder-sync/testFolderSync.ts';
import { BusyUser } from './busyUser.ts';
import { idAt, startOf } from './contents.ts';
import { Journal } from './journal.ts';
import { Lots } from './lots.ts';

export interface ComputerOptions {
  name: string;
  /** By it programs tell computers from each other. */
  machineId?: string;
  seed: number;
  keys: { accessKeyId: string; secretAccessKey: string };
  endpoint?: string | undefined;
  /** Of an earlier program, which goes on here. */
  home?: string | undefined;
  form?: 'NFC' | 'NFD';
  ahead?: number;
  isSlow?: boolean;
  /** How often something happens by accident, for each thing that the user does. */
  accidents?: number;
  /** What the user has chosen for the folder. */
  settings?: Partial<FolderSyncProfile>;
  log?: (text: string) => void;
}

/** A program that syncs a folder, and the person who uses both. */
export class Computer implements Disposable {
  readonly name: string;
  readonly sync: TestFolderSync;
  readonly journal: Journal;
  readonly user: BusyUser;
  readonly #lots: Lots;
  readonly #accidents: number;
  readonly #log: (text: string) => void;

  constructor({
    name,
    machineId = name,
    seed,
    keys,
    endpoint,
    home,
    form = 'NFC',
    ahead = 0,
    isSlow = false,
    accidents = 0,
    settings = {},
    log = () => {},
  }: ComputerOptions) {
    this.name = name;
    this.sync = new TestFolderSync(keys, endpoint, { home, machineId });
    const desk = join(this.sync.home, 'desk');
    mkdirSync(desk, { recursive: true });
    this.#lots = new Lots(seed);
    this.#accidents = accidents;
    this.#log = (text) => log(`${name}: ${text.replaceAll(`${this.sync.folder}/`, '')}`);
    this.journal = new Journal(join(this.sync.home, 'journal'));
    if (this.journal.read().length === 0) this.sync.store.profiles.updateProfile('photos', settings);
    const { folder } = this.sync;
    this.user = new BusyUser({
      name,
      folder,
      desk,
      journal: this.journal,
      lots: this.#lots,
      form,
      ahead,
      isSlow,
    });
  }

  /** Uses the folder while it is synced, so many times. */
  async work(times: number): Promise<void> {
    let isWorking = true;
    const use = async () => {
      await this.#waitOn();
      for (let count = 0; count < times; count++) {
        if (this.#lots.isDrawn(this.#accidents)) await this.#haveAccident();
        const done = this.user.act();
        if (done) this.#log(done);
        await sleep(this.#lots.next() * 60);
      }
      await this.user.finish();
      isWorking = false;
    };
    const run = async () => {
      while (isWorking) {
        await this.#sync();
        await sleep(this.#lots.next() * 30);
      }
    };
    await Promise.all([use(), run()]);
  }

  async #sync(): Promise<void> {
    const { engine } = this.sync;
    const lots = this.#lots;
    const stop = async (run: Promise<unknown>) => {
      await sleep(lots.next() * 100);
      await engine.stopSync('photos', lots.pick(['pause', 'cancel']));
      await run;
    };
    const action = lots.weigh<() => Promise<unknown>>([
      [8, () => this.push()],
      [6, () => this.pull()],
      [2, () => this.pull([lots.pick(['a', 'dir', 'Ordner/a', 'é', 'b.txt'])])],
      [1, () => stop(this.push())],
      [1, () => stop(this.pull())],
      [3, () => this.decide()],
      [2, () => this.restore()],
    ]);
    await action();
  }

  /** Does or suffers something by which nobody means to lose a text, at a quiet moment. */
  async #haveAccident(): Promise<void> {
    const { user } = this;
    await this.#untilSeen();
    const mirrorsDeletions = this.sync.profile.deleteRemoteOnLocalDelete;
    const accident = this.#lots.weigh<() => Promise<string>>([
      [6, async () => user.putBack(await this.#seeBucket(), { share: this.#lots.pick([0.3, 1]) })],
      // Otherwise it goes from the bucket, too.
      [mirrorsDeletions ? 0 : 5, () => this.#countAnew()],
      [1, () => this.editProfile()],
    ]);
    this.#log(await accident());
    await this.#untilSeen();
    // Otherwise more of the same may come back.
    if (this.#lots.isDrawn(0.6)) user.backUp();
  }

  /** A new file gets the name of one that was deleted, after a sync has seen that. */
  async #countAnew(): Promise<string> {
    const path = this.user.makeRoom(await this.#seeBucket());
    this.#log(`${path ?? 'nothing'} is deleted to make room`);
    await this.#untilSeen();
    return path ? this.user.reuseName(path) : '';
  }

  /** To be called while nothing is synced, when the program's own data, or the drive of its folder, are set back to a copy. */
  async setBack(backup?: string): Promise<void> {
    const inBucket = await this.#seeBucket();
    this.#forget();
    if (backup) this.#log(this.user.setBack(inBucket, backup));
    this.journal.add({ awaits: 'sync' });
  }

  /** Returns when a sync has seen all that is in the folder. Whoever goes on before may hide from it what is older. */
  async #untilSeen(): Promise<void> {
    this.journal.add({ awaits: 'sync' });
    await this.#waitOn();
  }

  /** The same for what was awaited when the program was killed. */
  async #waitOn(): Promise<void> {
    while (this.#isAwaited) await sleep(20);
  }

  get #isAwaited(): boolean {
    return this.journal.read().findLast((entry) => 'awaits' in entry)?.awaits === 'sync';
  }

  /** Excludes files or includes them again, and switches the profile and its mirroring of deletions on or off. */
  async editProfile(
    changes: Partial<FolderSyncProfile> = {
      excludePatterns: this.#lots.pick([[], ['dir/**'], ['*.txt'], ['a']]),
      deleteRemoteOnLocalDelete: this.#lots.isDrawn(0.5),
      enabled: this.#lots.isDrawn(0.5),
    },
  ): Promise<string> {
    this.#forget();
    const { error } = await this.sync.api.folderSyncSaveProfile({ ...this.sync.profile, ...changes });
    return `edits the profile: ${JSON.stringify(changes)} ${error ?? ''}`;
  }

  /** From here on the program may not know what the files were made from. */
  #forget(): void {
    this.journal.add({ forgot: [...this.user.files().values()].map((path) => idAt(path) ?? '') });
  }

  /** What is in the bucket at the places of the user's files. */
  async #seeBucket(): Promise<ReadonlyMap<string, string>> {
    const relPaths = [...this.user.files().keys()];
    const ids = await Promise.all(relPaths.map((relPath) => this.#seeRemote(relPath)));
    this.journal.add({ inBucket: ids.flatMap((id) => id ?? []) });
    return new Map(relPaths.map((relPath, index) => [relPath, ids[index] ?? '']));
  }

  async push(): Promise<void> {
    this.#log('pushes');
    const isAwaited = this.#isAwaited && !this.sync.engine.isBusy('photos');
    const { status } = await this.#confirmed();
    if (isAwaited && status.startsWith('success')) this.journal.add({ awaits: 'nothing' });
    this.#log(`has pushed: ${status}`);
  }

  async #confirmed() {
    const { engine } = this.sync;
    await this.sync.sync();
    if (engine.getPendingConfirmations().length > 0) {
      engine.confirmPendingSync('photos');
      await this.idle();
    }
    return { status: `${this.sync.profile.lastSyncStatus} ${this.sync.profile.lastSyncError}` };
  }

  async pull(paths?: string[]): Promise<void> {
    this.#log(`pulls ${paths ?? ''}`);
    const { sample, ...result } = await this.sync.engine.pullProfile('photos', 'asked', paths);
    this.#log(
      `has pulled: ${JSON.stringify(result)} ${JSON.stringify(sample.filter(({ action }) => action !== 'skipped'))}`,
    );
  }

  get conflicts(): SyncConflict[] {
    return this.sync.store.conflicts.listConflictsForProfile('photos');
  }

  /** Decides one of the open conflicts. */
  async decide(): Promise<void> {
    const { conflicts } = this;
    if (conflicts.length === 0) return;
    const conflict = this.#lots.pick(conflicts);
    const choice = this.#lots.pick<ConflictChoice>(['local', 'remote', 'both']);
    const { relPath } = conflict;
    if (!(await this.#consent(conflict, choice))) return;
    this.#log(`keeps ${choice} of ${relPath}`);
    const answer = await this.sync.api.folderSyncResolveConflict('photos', relPath, choice, conflict);
    this.#log(`has kept ${choice} of ${relPath}: ${JSON.stringify(answer)}`);
    await this.idle();
  }

  /** Notes what the user gives up by a choice. False when they have not seen it. */
  async #consent({ relPath, remoteEtag, localMd5 }: SyncConflict, choice: ConflictChoice): Promise<boolean> {
    const remote = remoteEtag && (await this.#seeRemote(relPath, { IfMatch: remoteEtag }));
    if (remote === undefined) return false;
    if (remote) this.journal.add(choice === 'local' ? { gaveUp: remote } : { moved: remote });
    const path = this.user.files().get(relPath);
    if (!path) return true;
    const { md5 } = await hashFileMD5(path, new AbortController().signal).catch(() => ({ md5: '' }));
    if (path !== this.user.files().get(relPath)) return false;
    if (choice !== 'remote') this.journal.add({ moved: idAt(path) ?? '' });
    // Nobody has agreed to lose what was written since.
    else if (md5 === localMd5) this.#giveUp(path);
    return true;
  }

  /** Brings an earlier version of a file back, if the bucket keeps any. */
  async restore(): Promise<void> {
    const lots = this.#lots;
    const relPath = lots.pick([...this.user.files().keys(), 'a']);
    const { versions } = await this.sync.api.folderSyncListFileVersions('photos', relPath);
    const earlier = versions.filter(({ isLatest, isDeleteMarker }) => !isLatest && !isDeleteMarker);
    if (earlier.length === 0) return;
    const { versionId } = lots.pick(earlier);
    const id = await this.#seeRemote(relPath, { VersionId: versionId });
    if (!id) return;
    const target = lots.pick<RestoreTarget>(['local', 'remote-and-local']);
    this.journal.add({ restored: id, at: relPath });
    const path = this.user.files().get(relPath);
    if (path) this.#giveUp(path);
    this.#log(`restores ${id} to ${relPath}, ${target}`);
    const answer = await this.sync.api.folderSyncRestoreFileVersion('photos', relPath, versionId, target);
    this.#log(`has restored ${id} to ${relPath}, ${target}: ${JSON.stringify(answer)}`);
  }

  /** Also what is in another place: this one may go only after that. */
  #giveUp(path: string): void {
    this.journal.add({ gaveUp: idAt(path) ?? '' });
  }

  async #seeRemote(
    relPath: string,
    revision: { IfMatch?: string; VersionId?: string } = {},
  ): Promise<string | undefined> {
    const { profile, store, clients } = this.sync;
    const Key = store.hashCaches.getOddKeys('photos').get(relPath) ?? `${profile.s3Prefix}/${relPath}`;
    try {
      const command = new GetObjectCommand({ Bucket: 'photos', Key, ...revision, Range: 'bytes=0-31' });
      const { Body } = await clients.getClient().send(command);
      return startOf(Buffer.from(await Body!.transformToByteArray()));
    } catch {
      return undefined;
    }
  }

  /** Returns when nothing is under way. */
  async idle(): Promise<void> {
    const { engine } = this.sync;
    while (engine.isBusy('photos') || engine.hasActiveSyncs()) await sleep(5);
  }

  [Symbol.dispose](): void {
    this.sync[Symbol.dispose]();
  }
}
