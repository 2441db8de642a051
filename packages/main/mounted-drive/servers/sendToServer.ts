import { utimes } from 'node:fs/promises';
import { messageOf } from '../../errors/messageOf.ts';
import { keepBothRelativePath } from '../../folder-sync/index.ts';
import { secondsOf } from '../cache/judgeObject.ts';
import { type CachedFile, type CacheScan, forgetUploadedItem } from '../cache/scanCache.ts';
import { runRclone } from '../rclone/runRclone.ts';
import type { ReachedServer } from './reachServer.ts';
import { explainServerFailure } from './serverFailure.ts';

/**
 * Sends the files that a drive has left on this computer. None replaces what somebody else has changed since: it gets a name of
 * its own beside that. Answers how many have arrived.
 */
export async function sendToServer(server: ReachedServer, { pending }: CacheScan): Promise<number> {
  let sent = 0;
  for (const file of pending) {
    const path = pathOnServer(server.remotePath, file);
    if (file.problem || path === undefined) continue;
    try {
      await sendFile(server, file, path);
      forgetUploadedItem(file);
      sent++;
    } catch (error) {
      console.warn('[externalProtocol] A file waits on this computer:', messageOf(error));
    }
  }
  return sent;
}

/** rclone's cache leaves out the slash at the beginning. */
function pathOnServer(folder: string, { fsName, remotePath }: CachedFile): string | undefined {
  const isOwn = /^external(\{[^}]*\})?$/.test(fsName);
  const below = folder.replace(/^\//, '');
  if (!isOwn || (below && !remotePath.startsWith(`${below}/`))) return undefined;
  return folder.startsWith('/') ? `/${remotePath}` : remotePath;
}

interface Found {
  Size: number;
  ModTime: string;
}

async function sendFile(server: ReachedServer, file: CachedFile, place: string): Promise<void> {
  const found = await findFile(server, place);
  const verdict = found ? judge(file, found) : 'expected';
  if (verdict === 'arrived') return;
  const path = verdict === 'expected' ? place : keepBothRelativePath(place);
  const time = file.modTime ? new Date(file.modTime) : undefined;
  if (time) await utimes(file.dataPath, time, time).catch(() => {});
  // Of the same size, it would count as sent on servers that keep no times.
  const how = ['--ignore-times', '--local-encoding', 'None', '--log-level', 'NOTICE'];
  await run(server, ['copyto', file.dataPath, `external:${path}`, ...how], 24 * 3_600_000);
}

function judge({ size, modTime, fingerprint }: CachedFile, found: Found): 'arrived' | 'expected' | 'other' {
  const [seenSize, seenTime] = fingerprint.split(',');
  const foundAt = secondsOf(found.ModTime);
  const savedAt = modTime ? secondsOf(modTime) : Number.NaN;
  if (found.Size === size && Math.abs(foundAt - savedAt) < 1) return 'arrived';
  // Some servers tell no more than the size: then it must not have been changed after the file was saved here.
  const isSeen = seenTime ? Math.abs(foundAt - secondsOf(seenTime)) < 1 : foundAt < savedAt;
  return seenSize && Number(seenSize) === found.Size && isSeen ? 'expected' : 'other';
}

async function findFile(server: ReachedServer, path: string): Promise<Found | undefined> {
  const args = ['lsjson', '--stat', `external:${path}`, '--log-level', 'NOTICE'];
  const { outcome, code, stdout, ...rest } = await runRclone({ ...toRun(server), args, timeLimit: 60_000 });
  // So it says that there is none.
  if (code === 3) return undefined;
  if (outcome === 'succeeded') return JSON.parse(stdout) as Found;
  throw new Error(explainServerFailure({ outcome, code, stdout, ...rest }, server.server.label));
}

async function run(server: ReachedServer, args: string[], timeLimit: number): Promise<void> {
  const finished = await runRclone({ ...toRun(server), args, timeLimit });
  if (finished.outcome !== 'succeeded') throw new Error(explainServerFailure(finished, server.server.label));
}

const toRun = ({ rclonePath: path, env }: ReachedServer) => ({ path, env });
