/*
 * Goes through the drives listed by an earlier run, one after another, and brings each folder back
 * into use. The order within a drive matters: its process is ended, the mount removed, the folder
 * made again, and the cache settled last.
 */
import { mkdir } from 'node:fs/promises';
import { setTimeout as delay } from 'node:timers/promises';
import { isInside } from '../../disk/isInside.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { DriveCaches } from '../cache/driveCaches.ts';
import { countFiles, type DriveEvents, placeOfDrive } from './driveEvents.ts';
import type { MountEntry } from './mountsFile.ts';
import { type DriveSystem, isAlive } from './mountTable.ts';

interface RecoveryTools {
  system: DriveSystem;
  caches: Pick<DriveCaches, 'root' | 'settle'>;
  events: DriveEvents;
}

/** Cleans up after drives that an earlier run of the program has left: without it nobody could use their folders. */
export async function recoverMounts(entries: readonly MountEntry[], tools: RecoveryTools): Promise<void> {
  for (const entry of entries) {
    // One drive that cannot be cleaned up is logged and does not hold up the next.
    try {
      await recoverMount(entry, tools);
    } catch (error) {
      console.warn(`[virtualDrive] ${entry.mountPath} could not be cleaned up:`, messageOf(error));
    }
  }
}

async function recoverMount(entry: MountEntry, { system, caches, events }: RecoveryTools): Promise<void> {
  const { mountPath, pid, cacheDir, persistCache, recreateMountDir, bucket, prefix } = entry;
  // The system may have given this process id to another program since, so a process is not
  // signalled unless it is an rclone for this folder.
  const isOurs = await system.isRcloneProcess(pid, mountPath);
  const hasEnded = !isOurs || (await endProcess(pid));
  if (await system.isMountPoint(mountPath)) await system.forceUnmount(mountPath);
  if (recreateMountDir) await mkdir(mountPath, { recursive: true });
  // A process that still lives may be writing to its cache, so that is left alone. The path comes
  // from a file, so it must also lie inside the folder of the caches.
  const isCache = hasEnded && cacheDir && isInside(caches.root, cacheDir);
  const pendingUploads = isCache ? await caches.settle(cacheDir, persistCache) : 0;
  const waiting =
    pendingUploads > 0 ? `; ${countFiles(pendingUploads, ['still needs', 'still need'])} uploading` : '';
  events.record({
    type: 'recovered-after-restart',
    bucket,
    prefix,
    mountPath,
    pendingUploads,
    message: `The virtual drive for ${placeOfDrive({ bucket, prefix })} was left mounted when Corvane last closed. It has been cleaned up${waiting}.`,
  });
}

/** Lets it unmount by itself at first. Answers whether it has ended. */
async function endProcess(pid: number): Promise<boolean> {
  // Takes up to 8 seconds: 5 after the interrupt, then 3 after the kill, looking every 250 ms.
  for (const [signal, patience] of [
    ['SIGINT', 5000],
    ['SIGKILL', 3000],
  ] as const) {
    try {
      process.kill(pid, signal);
    } catch {
      // It has just ended.
    }
    for (const end = Date.now() + patience; Date.now() < end; await delay(250))
      if (!isAlive(pid)) return true;
  }
  // One more look, as the process may have ended during the last pause.
  return !isAlive(pid);
}
