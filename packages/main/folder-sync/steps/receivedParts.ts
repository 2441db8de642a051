import { randomBytes } from 'node:crypto';
import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { hasCode } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { partialPathFor } from '../../transfers/index.ts';
import type { SyncStore } from '../store/syncStore.ts';

const partName = /^\.s3sync-[0-9a-f]{12}\.tmp/;

/** Where a file is received until it takes its place in the same folder. No two are the same. */
export function uniqueTempPath(folder: string): string {
  return join(folder, `.s3sync-${randomBytes(6).toString('hex')}.tmp`);
}

/** Removes a file that was not received, or only in part. */
export async function removePart(path: string): Promise<void> {
  for (const part of [path, partialPathFor(path)]) await rm(part, { force: true }).catch(() => {});
}

/** Removes what a program that was ended has left of files that a profile was receiving. Nothing may be received meanwhile. */
export async function removeReceivedParts(
  { receivingFolders }: Pick<SyncStore, 'receivingFolders'>,
  profileId: string,
): Promise<void> {
  for (const folder of receivingFolders.list(profileId)) {
    try {
      const names = await readdir(folder).catch((error) => {
        if (hasCode(error, 'ENOENT', 'ENOTDIR')) return [];
        throw error;
      });
      for (const name of names) if (partName.test(name)) await rm(join(folder, name), { force: true });
      receivingFolders.delete(profileId, folder);
    } catch (error) {
      // The next run tries again.
      console.warn(`[folderSync] Parts of files stay in ${folder} for now:`, messageOf(error));
    }
  }
}
