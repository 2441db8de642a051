import { execFile } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import { promisify } from 'node:util';
import { readMountPoints } from './drives.ts';

/** How long a drive may take to answer, in milliseconds. */
const patience = 3000;

/** What another program or another computer serves, which may have stopped to answer. */
const served = /^(fuse|nfs|cifs|smb|9p|afs|sshfs)/;

/**
 * Whether a path lies on a drive that answers. A call into one that does not never ends, and a few of these would stop all work
 * with files. So another program is sent first, which can be ended.
 */
export async function isReachable(path: string): Promise<boolean> {
  const drive = (await servedDrives())
    .filter((point) => `${path}/`.startsWith(`${point}/`))
    .sort((one, other) => other.length - one.length)[0];
  if (drive === undefined) return true;
  try {
    await promisify(execFile)('stat', ['--', drive], { timeout: patience, killSignal: 'SIGKILL' });
    return true;
  } catch (error) {
    // It may be refused at once: then the call itself is refused as well.
    return !(error as { killed?: boolean }).killed;
  }
}

/** Where such drives are mounted. Their own folders must not be looked at without need either. */
export async function servedDrives(): Promise<string[]> {
  if (process.platform !== 'linux') return [];
  const mounts = readMountPoints(await readFile('/proc/self/mounts', 'utf8').catch(() => ''));
  return mounts.filter(({ type }) => served.test(type)).map(({ folder }) => folder);
}
