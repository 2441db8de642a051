/*
 * Connects the window's requests about external servers to the mounted drives. A start request is
 * turned into a DrivePlan: the server is reached and its folder listed first, then the rclone
 * arguments, the environment and a cache id are derived from the result. Test and start share one
 * HostKeys, so a key agreed to in a test is known when the drive is mounted. Status and start both
 * read the running drives through the same list, and failures come back as answers instead of
 * rejections.
 */
import { hash } from 'node:crypto';
import {
  externalProtocolRequests,
  protocolNames,
  type ServerMount,
  type StartServerRequest,
} from '@corvane/bridge/mounted-drive/servers.ts';
import type { RequestRegistry } from '@corvane/shell';
import { failureOf } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, requireConfirmation } from '../../requests/inputs.ts';
import type { DriveCaches } from '../cache/driveCaches.ts';
import { type DriveEvents, filesOf } from '../drives/driveEvents.ts';
import type { DrivePlan } from '../drives/drivePlan.ts';
import type { DriveServices } from '../drives/driveServices.ts';
import type { MountedDrives } from '../drives/mountedDrives.ts';
import { findMethod, requireRclone } from '../drives/planBucketDrive.ts';
import { buildVirtualDriveCacheArgs, validateVirtualDriveCacheOptions } from '../rclone/cacheOptions.ts';
import { requireWriteCache } from '../rclone/mountArgs.ts';
import { HostKeys } from './hostKeys.ts';
import { type ReachedServer, reachServer } from './reachServer.ts';
import { sendToServer } from './sendToServer.ts';

interface ServerTools {
  services: Pick<DriveServices, 'findRclone' | 'shell'>;
  drives: MountedDrives;
  caches: DriveCaches;
  events: DriveEvents;
}

/** Lets the window look at SFTP, WebDAV and FTPS servers, and mount them. */
export function registerServers(
  requests: RequestRegistry,
  { services, drives, caches, events }: ServerTools,
): void {
  const hostKeys = new HostKeys(services.shell.userDataFolder);
  // Reaches the server anew for each start, so a wrong password, a changed key or an unreadable
  // folder throws before there is a plan. The checks of rclone and of the write cache throw here
  // as well.
  const plan = async (request: StartServerRequest, mountPath: string): Promise<DrivePlan> => {
    const rclone = await requireRclone(services);
    const reached = await reachServer(rclone.path, hostKeys, request);
    const { server, remotePath, env } = reached;
    // Only an explicit false makes the drive writable. A missing value mounts it read-only.
    const readOnly = request.readOnly !== false;
    const cacheOptions = validateVirtualDriveCacheOptions({}, readOnly);
    const method = await findMethod(rclone);
    requireWriteCache(method, readOnly, cacheOptions.cacheMode);
    const cacheId = cacheIdOf(reached);
    return {
      ...{ bucket: server.label, prefix: remotePath, region: '', protocol: server.protocol },
      ...{ method, readOnly, cacheOptions, cacheId, rclonePath: rclone.path, env },
      manifest: { encrypted: false, identityLabel: server.username },
      // A function, because the cache folder is not known while the plan is made. Port 0 lets the
      // system pick a free port for rclone's remote control, so several drives can run side by
      // side.
      args: (cacheFolder) => [
        ...[method, `external:${remotePath}`, mountPath],
        ...['--dir-cache-time', '5m', '--rc', '--rc-addr', '127.0.0.1:0', '--log-level', 'NOTICE'],
        ...(readOnly ? ['--read-only'] : []),
        ...buildVirtualDriveCacheArgs(cacheOptions, cacheFolder),
      ],
      // Sends what an earlier drive with the same cache id has left. The cache is scanned a second
      // time because sendToServer skips files it cannot place and keeps those that fail: with
      // three pending and one failing, the message tells of two sent and pendingUploads is 1.
      // Nothing is recorded where none has arrived.
      async sendUnsent() {
        const folder = caches.folderOf(cacheId);
        const sent = await sendToServer(reached, await caches.scan(folder));
        if (sent === 0) return;
        const { pending } = await caches.scan(folder);
        events.record({
          type: 'uploads-finished',
          ...{ bucket: server.label, prefix: remotePath, mountPath, pendingUploads: pending.length },
          message: `Sent ${filesOf(sent)} to ${server.label} that an earlier drive had not finished.`,
        });
      },
    };
  };
  const list = async (): Promise<ServerMount[]> =>
    (await drives.list()).flatMap(({ protocol, bucket, prefix, mountPath, startedAt, ...drive }) => {
      // Drives without a protocol were not planned here and are left out. The plan stored the
      // label as bucket and the folder as prefix, and this turns them back.
      if (!protocol) return [];
      const { logs, readOnly, pendingUploads } = drive;
      return [
        { protocol, label: bucket, remotePath: prefix, mountPath, startedAt, logs, readOnly, pendingUploads },
      ];
    });

  registerHandlers(
    requests,
    externalProtocolRequests,
  )({
    // A missing rclone is no failure here: the answer succeeds with ready false and a null path.
    async externalProtocolPrerequisites() {
      const rclone = await services.findRclone();
      return { success: true, rclonePath: rclone?.path ?? null, ready: rclone !== undefined };
    },
    async externalProtocolStatus() {
      const unsent = await caches.listUnsentToServers((cacheId) => drives.usesCache(cacheId));
      return { success: true, mounts: await list(), unsent };
    },
    externalProtocolTest: (input) =>
      answerWithKey('Protocol connection test failed', async () => {
        const { path } = await requireRclone(services);
        // Without input, checkServer gets an empty object and refuses it with its sentence about
        // the protocol, where undefined would give a TypeError.
        const { server, entries } = await reachServer(path, hostKeys, input ?? {});
        return { label: server.label, entries };
      }),
    externalProtocolStart: (input) =>
      answerWithKey('Protocol mount failed', async () => {
        requireConfirmation(input?.confirm, 'Explicit confirmation is required');
        // The plan uses the folder that drives.start hands to it, and the lookup below uses the
        // path it answers, so neither relies on how the user has written the path.
        const { mountPath } = await drives.start(input.mountPath, (folder) => plan(input, folder));
        const mount = (await list()).find((each) => each.mountPath === mountPath);
        if (!mount) throw new Error('The drive has just been unmounted.');
        return { mount };
      }),
    externalProtocolStop: async (input) => {
      try {
        const { mountPath, force, confirm } = input ?? {};
        const isAsked = confirm === true && isFilled(mountPath);
        requireConfirmation(isAsked, 'Explicit confirmation and mount path are required');
        // A forced stop gives uploads no time, any other a minute.
        const options = { force: force === true, waitForUploadsMs: force ? 0 : 60_000 };
        return { success: true, ...(await drives.stop(mountPath, options)) };
      } catch (error) {
        return failureOf(error, 'Unmount failed');
      }
    },
  });
}

/** The same folder for the same user of a server, whatever its password. */
function cacheIdOf({ server, remotePath }: ReachedServer): string {
  const { protocol, username, label, port, url } = server;
  // The password is left out, so files that wait in the cache are found again after it has
  // changed. JSON keeps the parts apart: "a" and "bc" give another id than "ab" and "c". A change
  // to these parts or their order gives every server a new id, and files left under the old one
  // would no longer be picked up.
  const parts = [protocolNames[protocol], username, url ?? `${label}:${port}`, remotePath];
  return hash('sha256', JSON.stringify(parts)).slice(0, 20);
}

/** An answer that also has the key of a server, where that is to be agreed to. */
async function answerWithKey<Result extends object>(otherwise: string, work: () => Promise<Result>) {
  try {
    return { success: true as const, ...(await work()) };
  } catch (error) {
    // HostKeys.check attaches hostKey to the refusal of an unknown key alone. A changed key comes
    // without it, so the window gets no fingerprint to send back.
    const { hostKey } = error as { hostKey?: string };
    return { ...failureOf(error, otherwise), ...(hostKey && { hostKey }) };
  }
}
