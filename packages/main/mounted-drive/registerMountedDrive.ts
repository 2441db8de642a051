/*
 * Builds the objects behind mounted drives once, joins them together, and registers them with the
 * app's background work and with the window's requests. Drives, unsent files and offline pins
 * share the same services and events; drives, unsent files and the clearing of caches also share
 * one set of locks. Cleaning up after the last run starts at once in the background, and handlers
 * that touch a cache by its id wait for it. Handlers check confirmation and input first, then hand
 * over to these objects, and errors come back as answers.
 */
import {
  mountedDriveEvents,
  mountedDriveRequests,
  offlinePinRequests,
  virtualDriveRequests,
} from '@corvane/bridge/mounted-drive/requests.ts';
import type { RequestRegistry, Shell, ShellWindow } from '@corvane/shell';
import {
  type BackgroundWork,
  DriveCredentials,
  type S3ClientManager,
  type Session,
} from '../connections/index.ts';
import { codedError } from '../errors/codedError.ts';
import { messageOf } from '../errors/messageOf.ts';
import { answer, answerCoded, failureOf } from '../requests/answer.ts';
import { push, registerHandlers } from '../requests/bridge.ts';
import { numberWithin, requireConfirmation, requireInput } from '../requests/inputs.ts';
import { DriveCaches, isCacheId } from './cache/driveCaches.ts';
import { pendingCount } from './cache/scanCache.ts';
import { UnsentFiles, unsentRefusal } from './cache/unsentFiles.ts';
import { DriveEvents, filesOf } from './drives/driveEvents.ts';
import { DriveJobs } from './drives/driveJobs.ts';
import type { DriveServices } from './drives/driveServices.ts';
import { Exclusive } from './drives/exclusive.ts';
import { MountedDrives } from './drives/mountedDrives.ts';
import { MountsFile } from './drives/mountsFile.ts';
import { createDriveSystem } from './drives/mountTable.ts';
import { planBucketDrive } from './drives/planBucketDrive.ts';
import { recoverMounts } from './drives/recoverMounts.ts';
import { getVirtualDriveNativeStatus } from './pins/nativeMark.ts';
import { OfflinePins } from './pins/offlinePins.ts';
import { type RcloneSurroundings, resolveRclone } from './rclone/findRclone.ts';
import { registerServers } from './servers/registerServers.ts';
import { getPrerequisites } from './setup/setupReport.ts';

/**
 * The services that the caller provides ready-made. The three left out are completed here: two are
 * functions built below, and `clients` is asked for again with more methods.
 */
type Given = Omit<DriveServices, 'findRclone' | 'resolveKeys' | 'clients'>;

interface MountedDriveOptions extends Given {
  shell: Given['shell'] & Pick<Shell, 'requests' | 'dialogs' | 'system'>;
  session: Session;
  clients: DriveServices['clients'] & Pick<S3ClientManager, 'getCredentialsExpiresAt' | 'renewExpired'>;
  cliLogins: ConstructorParameters<typeof DriveCredentials>[0]['cli'];
  work: Pick<BackgroundWork, 'register'>;
  rclone: RcloneSurroundings;
  getMainWindow(): ShellWindow | null;
}

/**
 * How long a sign-out waits for uploads, and then for each way to end a drive, in milliseconds: it has 30 seconds in all. The end
 * of the program has more.
 */
const signOut = {
  force: true,
  waitForUploadsMs: 12_000,
  patience: { quit: 6000, interrupt: 4000, kill: 2000 },
};
/**
 * If each step takes its full time this adds up to 20 + 10 + 5 + 3 = 38 seconds, which has to stay
 * below the 45 of `longestSuspend`. For a sign-out the sum is 12 + 6 + 4 + 2 = 24, below its 30.
 */
const programEnd = {
  force: true,
  waitForUploadsMs: 20_000,
  patience: { quit: 10_000, interrupt: 5000, kill: 3000 },
};

/** Lets the window mount buckets as folders of this computer. */
export function registerMountedDrive({
  session,
  cliLogins,
  work,
  rclone,
  getMainWindow,
  ...given
}: MountedDriveOptions): void {
  const { shell, clients } = given;
  const keys = new DriveCredentials({ session, clients, cli: cliLogins });
  // The window is looked up again for each event, because there may be none at that moment.
  const events = new DriveEvents((event) =>
    push(getMainWindow()?.page, mountedDriveEvents.onVirtualDriveEvent, event),
  );
  const services: DriveServices = {
    ...given,
    // Searches anew at each call, so an rclone installed while the program runs can be found
    // without a restart.
    findRclone: () => resolveRclone(rclone),
    async resolveKeys() {
      // They may have run out while the computer slept.
      await clients.renewExpired().catch(() => {});
      return await keys.resolveVirtualDriveCredentials();
    },
  };
  const system = createDriveSystem();
  const jobs = new DriveJobs(services);
  const caches = new DriveCaches(shell.userDataFolder);
  const pins = new OfflinePins({ services, jobs, system: shell.system });
  // One instance for all who work on a cache. Separate ones would let a cache be cleared while it
  // is being mounted or uploaded.
  const exclusive = new Exclusive();
  const mountsFile = new MountsFile(shell.userDataFolder);
  // `drives` is declared further down, so this may be called only after that line has run; a call
  // from a constructor in between would throw.
  const isActive = (cacheId: string) => drives.usesCache(cacheId);
  const unsent = new UnsentFiles({ services, caches, events, exclusive, isActive });
  // The callbacks run after this function has finished its synchronous part, so `drives` exists by
  // the time its entries are written. The catch stands before the write, so the file is brought up
  // to date even when the recovery has failed.
  const recovery = mountsFile
    .read()
    .then((entries) => recoverMounts(entries, { system, caches, events }))
    .catch((error) =>
      console.warn('[virtualDrive] The drives of the last run are not known:', messageOf(error)),
    )
    .then(() => mountsFile.write(drives.entries()));
  const isReadOnly = (profile: string) => given.workbench.profiles.blocks(profile);
  const drives = new MountedDrives({ system, isReadOnly, caches, events, exclusive, mountsFile, recovery });

  // Uploads of unsent files are told to stop first, then pins and drives end side by side, so that
  // the time limits of the drives are not lengthened by the pins.
  const stopAll = async (options: typeof signOut, reason: string) => {
    unsent.stop(reason);
    await Promise.all([pins.stop(reason), drives.stopAll(options)]);
  };
  work.register({
    name: 'mountedDrives',
    requests: mountedDriveRequests,
    stop: () => stopAll(signOut, 'Stopped, because you signed out.'),
    isActive: () => drives.isActive || unsent.isActive || pins.running.length > 0,
    suspend: () => stopAll(programEnd, 'Stopped, because Corvane was closed.'),
    longestSuspend: 45_000,
    // Another account ends the pin jobs only; mounted drives are not stopped here.
    onIdentityChanged: (identity) => pins.stop('Stopped, because you went to another account.', identity),
    updateCredentials: () => jobs.broker.refreshNow(),
    // Pending files take precedence over the mere presence of a drive. With neither, there is
    // nothing to describe.
    describeWork() {
      const count = drives.countPending();
      if (count === 0) return drives.isActive ? { phrase: 'a mounted virtual drive', rank: 7 } : undefined;
      // The 20 seconds in this text are written out by hand and have to follow
      // `programEnd.waitForUploadsMs`.
      return {
        phrase: `virtual drive uploads (${filesOf(count)} still on the way to S3)`,
        rank: 7,
        outcome:
          'Corvane waits up to 20 seconds for virtual drive uploads; any file still not on S3 stays on this computer and uploads when you next mount that drive.',
      };
    },
  });

  registerOfflinePins(shell.requests, pins);
  registerServers(shell.requests, { services, drives, caches, events });
  registerHandlers(
    shell.requests,
    virtualDriveRequests,
  )({
    virtualDrivePrerequisites: () => getPrerequisites(rclone),
    virtualDriveChooseMount: () =>
      answer('The folder cannot be used', async () => {
        const chosen = await shell.dialogs.showOpenDialog({
          parent: getMainWindow(),
          select: 'folder',
          title: 'Choose an empty folder for the drive',
        });
        if (chosen.canceled) return { canceled: true };
        return { path: await drives.chooseFolder(chosen.paths[0]!) };
      }),
    async virtualDriveStatus(input) {
      // Drives that have a `protocol` are left out of this list, and so do not count for `mounted`
      // either.
      const mounts = (await drives.list()).filter(({ protocol }) => !protocol);
      // The caches are listed unless `skipCaches` is exactly true; then the field is missing
      // altogether, which is different from an empty list.
      return {
        success: true,
        mounted: mounts.length > 0,
        mounts,
        ...(input?.skipCaches !== true && { caches: await caches.list(isActive) }),
        pins: await pins.list(),
        pinJobs: pins.running,
        nativeStatus: getVirtualDriveNativeStatus(),
        events: events.recent.slice(0, 10),
      };
    },
    virtualDriveStart: (input) =>
      answer('Mount failed', async () => {
        requireConfirmation(input?.confirm, notConfirmed);
        const tools = { services, jobs, unsent };
        // The plan is passed as a function, so that `drives.start` can supply the folder it is
        // made for.
        return {
          mount: await drives.start(input.mountPath, (folder) => planBucketDrive(tools, input, folder)),
        };
      }),
    virtualDriveStop: (input) =>
      answerWithCount('Unmount failed', async () => {
        const { mountPath, force, waitForUploadsMs, confirm } = input ?? {};
        requireConfirmation(confirm, notConfirmed);
        // Only a missing time gets the default of one minute; a given 0 is kept as a value and
        // goes through `waitTime`.
        const options = {
          force: force === true,
          waitForUploadsMs: waitForUploadsMs === undefined ? 60_000 : waitTime(waitForUploadsMs, 0),
        };
        // Without a path, or with an empty one, this ends all drives.
        return await (mountPath ? drives.stop(mountPath, options) : drives.stopAll(options));
      }),
    virtualDriveRefresh: (input) =>
      answer('Could not refresh', async () => {
        await drives.refresh(String(input?.mountPath ?? ''));
        return {};
      }),
    virtualDriveClearCache: (input) =>
      answerWithCount('Cache removal failed', async () => {
        const { cacheId, discardPendingUploads, confirm } = input ?? {};
        requireConfirmation(confirm, notConfirmed);
        requireInput(isCacheId(cacheId), 'Invalid cache identifier');
        // The order matters. The recovery is given these caches too, so it has to be over first.
        // Between the check for activity and the taking of the lock nothing is awaited, so no
        // mount can slip in. The lock is held until the handler ends, also when it throws, and so
        // covers both the count and the removal.
        await recovery;
        requireInput(!isActive(cacheId), 'Unmount this virtual drive before clearing its cache');
        using _ = exclusive.take(
          cacheId,
          'This drive is just being mounted, or its files are being uploaded',
        );
        const pendingUploads = pendingCount(await caches.scan(caches.folderOf(cacheId)));
        // Files that have not reached S3 are given up only for an explicit true. Otherwise the
        // count travels on the error: with 3 files waiting, `answerWithCount` answers with
        // `pendingUploads: 3`.
        if (pendingUploads > 0 && discardPendingUploads !== true)
          throw Object.assign(codedError('UPLOADS_PENDING', unsentRefusal(pendingUploads)), {
            pendingUploads,
          });
        await caches.remove(cacheId);
        return {};
      }),
    // Has its own catch instead of a helper, because the result of the upload is passed on as it
    // is, with no `success` added.
    virtualDriveUploadPending: async (input) => {
      try {
        const { cacheId, confirm } = input ?? {};
        requireConfirmation(confirm, notConfirmed);
        requireInput(isCacheId(cacheId), 'Invalid cache identifier');
        await recovery;
        return await unsent.upload(input);
      } catch (error) {
        return failureOf(error, 'Upload failed');
      }
    },
  });
}

/** Answers what the window asks about folders that are kept here whole. */
function registerOfflinePins(requests: RequestRegistry, pins: OfflinePins): void {
  registerHandlers(
    requests,
    offlinePinRequests,
  )({
    virtualDrivePin: (input) =>
      answer('Offline pin failed', async () => {
        requireConfirmation(input?.confirm, notConfirmed);
        return { pin: await pins.pin(input) };
      }),
    virtualDriveUnpin: (input) =>
      answerCoded('Could not remove offline pin', async () => {
        await pins.unpin(input ?? {});
        return {};
      }),
    virtualDriveOpenPin: (input) =>
      answer('Could not open offline copy', async () => ({ path: await pins.open(input?.pinId) })),
  });
}

/**
 * These two constants stand below the code that uses them, which works because handlers read them
 * only when called, after the module has loaded.
 */
const notConfirmed = 'Explicit confirmation is required';
/**
 * The upper limit is 30 minutes in milliseconds.
 */
const waitTime = numberWithin(0, 1_800_000);

/** An answer that also says how many files wait, where that is why something was refused. */
async function answerWithCount<Result extends object>(otherwise: string, work: () => Promise<Result>) {
  try {
    return { success: true as const, ...(await work()) };
  } catch (error) {
    // Compared with undefined further on, so a count of 0 would still be part of the answer.
    const { pendingUploads } = error as { pendingUploads?: number };
    return { ...failureOf(error, otherwise), ...(pendingUploads !== undefined && { pendingUploads }) };
  }
}
