/*
 * Keeps a record of each drive in a map keyed by its resolved folder, and takes it through
 * starting, mounted and stopping until it is cleaned up. A start checks the folder, gets a plan,
 * spawns rclone and waits until the folder is a mount point. A failed start, a stop and an
 * unexpected exit meet in one shared clean-up, which removes the record near its end. Until then
 * the folder and its cache count as used. The list for the next start of the program is rewritten
 * as drives are added, appear and go.
 */
import { randomBytes } from 'node:crypto';
import { mkdir, rmdir } from 'node:fs/promises';
import { resolve } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { CacheOptions, MountedDrive, StartedDrive } from '@corvane/bridge/mounted-drive/drives.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { DriveCaches } from '../cache/driveCaches.ts';
import type { CredentialLease } from '../keys/credentialBroker.ts';
import { callRclone, type UploadState, uploadStateFromStats } from '../rclone/remoteControl.ts';
import { countFiles, type DriveEvents, placeOfDrive } from './driveEvents.ts';
import type { DrivePlan } from './drivePlan.ts';
import type { Exclusive } from './exclusive.ts';
import { checkMountFolder } from './mountFolder.ts';
import type { MountEntry, MountsFile } from './mountsFile.ts';
import type { DriveSystem } from './mountTable.ts';
import { type Patience, RcloneMount, usualPatience } from './rcloneMount.ts';

/** A drive from the start of its rclone until everything after that is cleaned up. */
interface Drive extends StartedDrive, CacheOptions {
  mount: RcloneMount;
  /**
   * Goes from starting to mounted to stopping. A stop that fails puts an earlier state back.
   */
  state: MountedDrive['state'];
  /**
   * Belongs to the drive once its record exists, and is released by the clean-up.
   */
  lease?: CredentialLease | undefined;
  /** Missing without a cache. */
  cache?: { id: string; folder: string } | undefined;
  /** The folder was removed for the drive, and is to be there again after it. */
  recreateMountDir: boolean;
  profile?: string | undefined;
  /**
   * What rclone answered last. It stays as it was when a later request fails.
   */
  uploads?: UploadState;
  dirtyFiles?: number;
  /** When it may be counted again, by `performance.now()`. */
  nextScan?: number;
  pollTimer?: NodeJS.Timeout;
  /** Settles with the count of files that wait on this computer. */
  cleanup?: Promise<number>;
}

interface StopOptions {
  /** Ends it with files that have not arrived. */
  force?: boolean;
  /** How long to wait for these, in milliseconds. */
  waitForUploadsMs?: number;
  patience?: Patience;
}

interface DriveTools {
  system: DriveSystem;
  /** How long a drive may take to appear, in milliseconds. */
  longestStart?: number | undefined;
  isReadOnly(profile: string): boolean;
  caches: DriveCaches;
  events: DriveEvents;
  exclusive: Exclusive;
  mountsFile: MountsFile;
  /** Settles when what an earlier run has left is cleaned up. */
  recovery: Promise<unknown>;
}

const pollInterval = 2000;

/** The buckets that are folders of this computer now. */
export class MountedDrives {
  readonly #tools: DriveTools;
  readonly #drives = new Map<string, Drive>();

  constructor(tools: DriveTools) {
    this.#tools = tools;
  }

  /**
   * True also while a drive is still starting or being cleaned up, as its record is in the map
   * then.
   */
  get isActive(): boolean {
    return this.#drives.size > 0;
  }

  get folders(): string[] {
    return [...this.#drives.keys()];
  }

  /**
   * Stays true after rclone has exited, until the cache is settled and the record is gone.
   */
  usesCache(cacheId: string): boolean {
    return this.#drives.values().some(({ cache }) => cache?.id === cacheId);
  }

  /** Files that are written or sent at the moment, as far as was heard last. */
  countPending(): number {
    return this.#running().reduce((sum, drive) => sum + countPending(drive), 0);
  }

  entries(): MountEntry[] {
    return this.#running().map((drive) => {
      const { mountPath, mount, cache, persistCache, recreateMountDir, bucket, prefix, startedAt } = drive;
      const pid = mount.pid!;
      return {
        mountPath,
        pid,
        cacheDir: cache?.folder,
        persistCache,
        recreateMountDir,
        bucket,
        prefix,
        startedAt,
      };
    });
  }

  /**
   * Goes by the process and not by the state: a drive that is starting or stopping counts while
   * its rclone lives.
   */
  #running(): Drive[] {
    return [...this.#drives.values()].filter(({ mount }) => !mount.hasExited);
  }

  /**
   * Checks a folder without reserving it, so `start` checks it again.
   */
  async chooseFolder(path: string): Promise<string> {
    const folder = resolve(path);
    await checkMountFolder(folder, this.#tools.system, this.folders);
    return folder;
  }

  /** Answers once the drive is there. The message of a failure is for the user. */
  async start(path: unknown, makePlan: (folder: string) => Promise<DrivePlan>): Promise<StartedDrive> {
    const { system, caches, exclusive, recovery } = this.#tools;
    // An earlier run may have left this very folder mounted, which would spoil the checks below.
    await recovery;
    const folder = resolve(String(path ?? ''));
    // Held until this method returns or throws, so also during the wait for the drive to appear.
    using _folder = exclusive.take(folder, 'A virtual drive is just being mounted there');
    this.#refuseUsed(
      this.#drives.get(folder),
      'That drive',
      'That local directory is already an active virtual drive',
    );
    await checkMountFolder(folder, system, this.folders);
    const plan = await makePlan(folder);
    const { bucket, prefix, region, protocol, method, readOnly, cacheOptions, cacheId } = plan;
    let drive: Drive | undefined;
    let recreateMountDir = false;
    try {
      const name = prefix ? `${bucket}/${prefix}` : `${bucket}/`;
      // A drive without a cache has no id here and matches nothing, so a bucket can be mounted
      // twice in different folders if the first has no cache.
      const same = this.#drives.values().find(({ cache }) => cache?.id === cacheId);
      this.#refuseUsed(
        same,
        name,
        `${name} is already mounted at ${same?.mountPath}. Unmount it there first.`,
      );
      // Covers the time until the record is in the map, and ends with this `try` block. From then
      // on the search above finds a drive that has a cache. No `await` lies between that search
      // and this claim, so no other start can slip in.
      using _cache = exclusive.take(
        cacheId,
        `${name} is just being mounted, or its files are being uploaded`,
      );
      let cache: Drive['cache'];
      if (cacheOptions.cacheMode !== 'off') {
        const { cacheMode, cacheMaxSizeMiB, cacheMaxAgeHours } = cacheOptions;
        const cacheFolder = await caches.open(cacheId, {
          ...{ protocol, bucket, prefix, region, mountPath: folder },
          ...{ cacheMode, cacheMaxSizeMiB, cacheMaxAgeHours, updatedAt: new Date().toISOString() },
          ...plan.manifest,
        });
        cache = { id: cacheId, folder: cacheFolder };
        // Has to be over before rclone is spawned on this cache: it would send the waiting files
        // itself, even over newer ones.
        await plan.sendUnsent(folder);
      }
      if (process.platform === 'win32') {
        // There must be nothing yet where a drive is to appear.
        await rmdir(folder);
        // Set after the removal has succeeded, so a folder that could not be removed is not made
        // again.
        recreateMountDir = true;
      }
      const mount = new RcloneMount({
        path: plan.rclonePath,
        env: plan.env,
        control: { user: 'corvane', password: randomBytes(24).toString('hex') },
        args: plan.args(cache?.folder),
      });
      // Assigned once the process is spawned. From here the clean-up of the drive gives back the
      // lease and the folder, and the `finally` below leaves both alone.
      drive = {
        ...{ bucket, prefix, region, protocol, mountPath: folder, readOnly, method, ...cacheOptions },
        ...{ mount, state: 'starting', cache, recreateMountDir, lease: plan.lease, profile: plan.profile },
        startedAt: new Date().toISOString(),
      };
      this.#drives.set(folder, drive);
      // Written while the drive is still starting, so that the next run finds this process even if
      // the program is killed during the wait.
      this.#save();
    } finally {
      // Without a record no clean-up will run, so the lease and the removed folder are dealt with
      // here.
      if (!drive) {
        plan.lease?.release();
        if (recreateMountDir) await mkdir(folder, { recursive: true });
      }
    }
    // Does nothing while the drive is starting: an exit during the wait is reported by
    // `#untilReady`.
    drive.mount.onExit(() => void this.#onExit(drive));
    await this.#untilReady(drive);
    return describeStarted(drive);
  }

  /**
   * Tells a drive that runs from one whose rclone has exited but whose record waits for the
   * clean-up. The second is gone shortly, so the user is told to try again.
   */
  #refuseUsed(drive: Drive | undefined, name: string, otherwise: string): void {
    if (!drive) return;
    throw new Error(
      drive.mount.hasExited
        ? `${name} is still being cleaned up after it stopped. Try again in a moment.`
        : otherwise,
    );
  }

  /**
   * Looks every 250 ms whether the folder has become a mount point, and gives up when the time is
   * over or rclone exits. A failure is cleaned up before it is thrown, so the folder is no longer
   * taken when the user reads the message.
   */
  async #untilReady(drive: Drive): Promise<void> {
    const { system, longestStart = 30_000 } = this.#tools;
    const { mount, mountPath, method } = drive;
    for (const end = Date.now() + longestStart; Date.now() < end && !mount.hasExited; await delay(250)) {
      // Looks at the process again, as it may have exited while the mount point was being checked.
      // `continue` still runs the delay in the loop header.
      if (!(await system.isMountPoint(mountPath)) || mount.hasExited) continue;
      // Somebody may be stopping it already.
      if (drive.state === 'starting') drive.state = 'mounted';
      // A read-only drive has nothing to upload and is not polled. The timer does not keep the
      // program running by itself.
      if (!drive.readOnly) drive.pollTimer = setInterval(() => void this.#poll(drive), pollInterval).unref();
      this.#save();
      return;
    }
    // Keeps `#onExit` from reporting the coming exit as unexpected.
    drive.state = 'stopping';
    // Has to be read before `end`, after which a drive that was merely slow looks the same as one
    // that failed by itself.
    const hasFailed = mount.hasExited;
    // Shorter than the usual patience: 5 seconds after the interrupt and 3 after the kill, instead
    // of 10 and 5.
    await mount.end({ quit: 0, interrupt: 5000, kill: 3000 });
    await this.#cleanUp(drive);
    const words = mount.lastWords(3);
    const seconds = Math.round(longestStart / 1000);
    if (!hasFailed)
      throw new Error(
        `rclone started but the drive did not appear at ${mountPath} within ${seconds} seconds. ${words}`.trim(),
      );
    const hint =
      method === 'nfsmount'
        ? 'while mounting through the NFS client.'
        : `. Verify ${process.platform} FUSE prerequisites.`;
    // The last words of rclone win if there are some. Otherwise exit code 1 on Linux first gives
    // "rclone exited (code 1) . Verify linux FUSE prerequisites.", and the replacement takes out
    // the space before the full stop.
    throw new Error(words || `${mount.ending} ${hint}`.replace(' .', '.'));
  }

  /** What a drive's end comes to that nobody has asked for. */
  async #onExit(drive: Drive): Promise<void> {
    // An exit while starting is reported by `#untilReady`, and one while stopping belongs to
    // whoever is ending the drive.
    if (drive.state !== 'mounted') return;
    drive.state = 'stopping';
    const { bucket, prefix, mountPath, mount } = drive;
    const pendingUploads = await this.#cleanUp(drive);
    const kept =
      pendingUploads > 0
        ? ` ${countFiles(pendingUploads, ['is', 'are'])} kept on this computer and will upload when you mount it again.`
        : '';
    const message = `The virtual drive for ${placeOfDrive(drive)} stopped unexpectedly and was unmounted.${kept} ${mount.lastWords(2) || mount.ending}`;
    this.#tools.events.record({
      type: 'stopped-unexpectedly',
      ...{ bucket, prefix, mountPath, pendingUploads, message },
    });
  }

  /**
   * Runs on the timer of a writable drive. The state is checked so that a drive that is already
   * stopping is not stopped a second time from here.
   */
  async #poll(drive: Drive): Promise<void> {
    const { profile, state } = drive;
    if (state === 'mounted' && profile && this.#tools.isReadOnly(profile))
      return await this.#endChanges(drive);
    await this.#readUploads(drive);
  }

  /** A profile that has become read-only changes nothing through its drives either. */
  async #endChanges(drive: Drive): Promise<void> {
    const { bucket, prefix, mountPath, profile } = drive;
    // Forced, as waiting files must not keep a drive writable whose profile is read-only. They
    // stay in the cache and are counted in the event.
    const stopped = await this.stop(mountPath, { force: true });
    const kept =
      stopped.pendingUploads > 0
        ? ` ${countFiles(stopped.pendingUploads, ['waits', 'wait'])} on this computer.`
        : '';
    this.#tools.events.record({
      type: 'stopped-unexpectedly',
      ...{ bucket, prefix, mountPath, pendingUploads: stopped.pendingUploads },
      message: `“${profile}” is read-only now, so the drive for ${placeOfDrive(drive)}, which took changes, was unmounted.${kept}`,
    });
  }

  /** Asks rclone, and on request also the cache: that counts what is still being written. */
  async #readUploads(drive: Drive, isThorough = false): Promise<number> {
    const { mount, readOnly, cache, cacheMode } = drive;
    // Nobody is left to ask after an exit, and a read-only drive has no uploads.
    if (mount.hasExited || readOnly) return countPending(drive);
    if (mount.control) {
      // A request that fails or takes longer than 3 seconds leaves the numbers of the last answer
      // in place.
      const stats = await callRclone(mount.control, 'vfs/stats', 3000).catch(() => undefined);
      if (stats) drive.uploads = uploadStateFromStats(stats);
    }
    // A routine look reads the cache folder in the `writes` mode alone, and not before the pause
    // is over. A thorough one reads any cache at once.
    const isDue = cacheMode === 'writes' && performance.now() >= (drive.nextScan ?? 0);
    if (cache && (isThorough || isDue)) {
      const begun = performance.now();
      drive.dirtyFiles = await this.#tools.caches.countUnsentBy(cache.folder);
      // A cache with very many files would keep a processor busy all the time.
      const now = performance.now();
      // The pause is twenty times as long as the count took: after 50 ms the next one is due in a
      // second, after 500 ms in ten. Routine counts so take at most about a twentieth of the time.
      drive.nextScan = now + 20 * (now - begun);
    }
    return countPending(drive);
  }

  /**
   * Ends a drive once its files have arrived. With `force` those that have not by then stay on this computer. Answers their count;
   * one that is not there has ended.
   */
  async stop(path: string, options: StopOptions = {}): Promise<{ pendingUploads: number }> {
    const { force = false, waitForUploadsMs = 0, patience = usualPatience } = options;
    const drive = this.#drives.get(resolve(path));
    if (!drive) return { pendingUploads: 0 };
    const { mount, state } = drive;
    // A second stop may come while the first is waiting. It finds `stopping`, and going back to
    // that would leave a running drive stuck there.
    const before = state === 'stopping' ? 'mounted' : state;
    // Set before the first `await`, so that the poll and the exit listener leave the drive to this
    // call.
    drive.state = 'stopping';
    const end = Date.now() + waitForUploadsMs;
    let pendingUploads = await this.#readUploads(drive, true);
    // With no time to wait this loop is skipped, and the single count above decides.
    while (pendingUploads > 0 && Date.now() < end && !mount.hasExited) {
      // The last pause is cut to the time that is left: 2500 ms give two pauses of a second and
      // one of at most half a second.
      await delay(Math.min(1000, end - Date.now()));
      pendingUploads = await this.#readUploads(drive, true);
    }
    // Once rclone has exited nothing more can arrive, so refusing would help nobody and the
    // clean-up goes ahead.
    if (pendingUploads > 0 && !force && !mount.hasExited) {
      drive.state = before;
      // The count travels on the error, where `stopAll` picks it up for its sum.
      throw Object.assign(
        codedError(
          'UPLOADS_PENDING',
          `${countFiles(pendingUploads, ['is', 'are'])} still being saved or uploading to S3.`,
        ),
        { pendingUploads },
      );
    }
    if (!(await mount.end(patience))) {
      drive.state = before;
      // A forced stop gives the lease back even though rclone still runs. The record stays, so the
      // stop can be tried again.
      if (force) drive.lease?.release();
      throw codedError(
        'STOP_TIMEOUT',
        'The mount did not stop. Close any app using files on the drive and try again.',
      );
    }
    // Counted anew from the cache, as files may have arrived while rclone was ending.
    return { pendingUploads: await this.#cleanUp(drive) };
  }

  /** All at once. Fails with what each has to say that has not stopped. */
  async stopAll(options: StopOptions): Promise<{ pendingUploads: number }> {
    // A copy of the paths, in the order of the results below. Drives that leave the map meanwhile
    // do not shift it.
    const paths = this.folders;
    const stops = await Promise.allSettled(paths.map((path) => this.stop(path, options)));
    let pendingUploads = 0;
    const failures = stops.flatMap((stop, index) => {
      const outcome = stop.status === 'fulfilled' ? stop.value : stop.reason;
      // Adds files left by drives that stopped and files of those that refused: 2 and 3 make 5. An
      // error without a count adds nothing.
      pendingUploads += outcome.pendingUploads ?? 0;
      return stop.status === 'rejected' ? `${paths[index]}: ${messageOf(stop.reason)}` : [];
    });
    if (failures.length > 0) throw Object.assign(new Error(failures.join(' · ')), { pendingUploads });
    return { pendingUploads };
  }

  /** Forgets what rclone remembers of folders, so that changes made elsewhere show at once. */
  async refresh(path: string): Promise<void> {
    const mount = this.#drives.get(resolve(path))?.mount;
    if (!mount || mount.hasExited) throw new Error('That virtual drive is not mounted');
    // The address for orders is known once rclone has printed it, which may be after the process
    // was spawned.
    if (!mount.control) throw new Error('This drive cannot refresh its listings yet; try again in a moment');
    await callRclone(mount.control, 'vfs/forget');
  }

  async list(): Promise<MountedDrive[]> {
    await Promise.all(this.#running().map((drive) => this.#readUploads(drive)));
    // Filtered again, as a drive may have exited while the counts were read.
    return this.#running().map((drive) => {
      const { state, cacheMode, persistCache, cacheMaxSizeMiB, cacheMaxAgeHours, cache, mount, lease } =
        drive;
      return {
        ...describeStarted(drive),
        ...{ state, cacheMode, persistCache, cacheMaxSizeMiB, cacheMaxAgeHours },
        logs: mount.logs.slice(-20),
        cacheId: cache?.id,
        pendingUploads: countPending(drive),
        uploadErrors: drive.uploads?.errored ?? 0,
        credentialError: lease?.lastError ?? null,
        canRefresh: mount.control !== undefined,
      };
    });
  }

  /** For a drive whose rclone has ended. Answers how many files wait. */
  #cleanUp(drive: Drive): Promise<number> {
    // A stop, an exit and a failed start can all come here for the same drive. The first one does
    // the work, and the others get its promise and the same count.
    drive.cleanup ??= this.#cleanUpNow(drive);
    return drive.cleanup;
  }

  async #cleanUpNow(drive: Drive): Promise<number> {
    const { system, caches } = this.#tools;
    const { mountPath, lease, cache, persistCache, recreateMountDir } = drive;
    clearInterval(drive.pollTimer);
    lease?.release();
    // An rclone that was killed can leave its mount behind. Failures are swallowed here, so that
    // the cache is still settled and the record still removed.
    if (await system.isMountPoint(mountPath).catch(() => false))
      await system.forceUnmount(mountPath).catch(() => {});
    // Comes after the unmounting, so that the folder is made on the disk and not inside the drive.
    if (recreateMountDir) await mkdir(mountPath, { recursive: true }).catch(() => {});
    // A cache that cannot be read counts as one waiting file, so that the user hears that
    // something is kept.
    const pendingUploads = cache
      ? await caches.settle(cache.folder, persistCache).catch((error) => {
          console.warn('[virtualDrive] A cache could not be read, and is kept:', messageOf(error));
          return 1;
        })
      : 0;
    // Last but for the list: while the record is there, a new start on this folder or cache is
    // refused.
    this.#drives.delete(mountPath);
    this.#save();
    return pendingUploads;
  }

  #save(): void {
    this.#tools.mountsFile.write(this.entries());
  }
}

function countPending({ uploads, dirtyFiles = 0, mount }: Drive): number {
  if (mount.hasExited) return 0;
  // Both numbers can include the same file, so they are not added: 2 queued and 1 in progress
  // against 5 in the cache give 5.
  return Math.max((uploads?.queued ?? 0) + (uploads?.inProgress ?? 0), dirtyFiles);
}

/**
 * Picks the fields by name, so that the process, its password and the lease stay out of the
 * answer.
 */
function describeStarted(drive: Drive): StartedDrive {
  const { bucket, prefix, region, protocol, mountPath, readOnly, startedAt, method } = drive;
  return { bucket, prefix, region, protocol, mountPath, readOnly, startedAt, method };
}
