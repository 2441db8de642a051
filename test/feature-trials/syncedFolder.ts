/*
 * Drives folder sync between the first desk and the folder one of the bucket. keepInStep saves a
 * profile if there is none yet; push, pull and decide then name theirs by the fixed id, and their
 * answers are texts that tell what was done. The ledger learns which two folders are linked and
 * what a decided conflict discards.
 */
import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ConflictChoice } from '@corvane/bridge/folder-sync/conflicts.ts';
import { testProfile } from '../../packages/main/folder-sync/testProfile.ts';
import { describe, type Person } from './person.ts';

const id = 'photos';
const prefix = 'one';

/** Lets the program keep a local folder and one in the bucket in step. */
export async function keepInStep({ api, ledger, lots, desks }: Person): Promise<string> {
  const { profiles } = await api.folderSyncGetProfiles();
  if (profiles.length > 0) return '';
  // The profile gets the desk without its last slash, while the link in the ledger keeps it.
  const profile = testProfile(desks[0]!.replace(/\/$/, ''), {
    ...{ s3Prefix: prefix, autoSync: lots.isDrawn(0.5), deleteRemoteOnLocalDelete: lots.isDrawn(0.5) },
  });
  const { error } = await api.folderSyncSaveProfile(profile);
  ledger.add({ links: [desks[0]!, `here:${prefix}/`], by: id });
  return `syncs ${desks[0]}: ${error ?? 'done'}`;
}

export async function push({ api }: Person): Promise<string> {
  // A waiting plan is confirmed instead of starting another sync.
  const { plan } = await api.folderSyncGetPendingConfirmation(id);
  if (plan) return `confirms a sync: ${describe(await api.folderSyncConfirmPendingSync(id))}`;
  return `pushes: ${describe(await api.folderSyncSyncNow(id))}`;
}

export async function pull({ api }: Person): Promise<string> {
  const { sample = [], ...reply } = await api.folderSyncPullFromS3(id);
  const done = sample.filter(({ action }) => action !== 'skipped');
  return `has pulled: ${JSON.stringify(reply)} ${JSON.stringify(done)}`;
}

/** Decides one of the open conflicts. */
export async function decide({ api, ledger, lots, desks }: Person): Promise<string> {
  const { conflicts } = await api.folderSyncGetConflicts(id);
  if (conflicts.length === 0) return '';
  const conflict = lots.pick(conflicts);
  const { relPath, remoteEtag, localMd5 } = conflict;
  const choice = lots.pick<ConflictChoice>(['local', 'remote', 'both']);
  const path = join(desks[0]!, relPath);
  // Without a file this is false, which equals no hash.
  const md5 = existsSync(path) && createHash('md5').update(readFileSync(path)).digest('hex');
  // What the choice discards is given up before the conflict is resolved: with local the object in
  // the bucket, with remote the local file, with both nothing. It must still be the text that the
  // conflict was about, so a newer one is not given up. For the path a, local looks for here:one/a
  // with the ETag of the conflict.
  const given = await ledger.giveUp(({ at, eTag }) =>
    choice === 'local'
      ? at === `here:${prefix}/${relPath}` && eTag === remoteEtag?.replaceAll('"', '')
      : choice === 'remote' && at === path && md5 === localMd5,
  );
  const reply = await api.folderSyncResolveConflict(id, relPath, choice, conflict);
  return `keeps ${choice} of ${relPath}, without ${given}: ${describe(reply)}`;
}
