/*
 * Handles the window's requests to list, save, delete and switch profiles, and to open or choose
 * their folders. Requests that alter a profile wait in a single queue and answer with the
 * account's full list, whether they succeed or not. Changes of a setting go through the account
 * object, which checks ownership, stores them and informs the registry. Reading requests skip the
 * queue.
 */
import { profileRequests, type SyncProfilesReply } from '@corvane/bridge/folder-sync/profiles.ts';
import type { RequestRegistry } from '@corvane/shell';
import { messageOf } from '../../errors/messageOf.ts';
import { answer } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { requireInput } from '../../requests/inputs.ts';
import type { FolderSync } from '../folderSync.ts';
import { findStats, folderPlace } from '../policies/folderPlace.ts';
import { findOverlap } from '../policies/overlaps.ts';
import { AccountProfiles } from './accountProfiles.ts';
import { deleteProfile } from './deleteProfile.ts';
import { saveProfile } from './saveProfile.ts';

/** Answers what the window asks about profiles, and changes them. */
export function registerProfileRequests(requests: RequestRegistry, sync: FolderSync): void {
  const { services, engine, automatic, registry } = sync;
  const { dialogs, system } = services.shell;
  const account = new AccountProfiles(sync);

  // Shared by all handlers of this registration; a change made outside this queue is not held back
  // by it.
  let lastChange: Promise<unknown> = Promise.resolve();
  /** Makes one change after the other, so that two profiles cannot both find the same place free. */
  const change = async (work: () => Promise<unknown>): Promise<SyncProfilesReply> => {
    // The work begins only when the change before it has settled, so its checks see what that
    // change has stored.
    const turn = lastChange.then(work);
    // The queue keeps a promise that cannot reject. Without the catch, one failed change would
    // make every later one fail unrun. The error still reaches its own caller through the turn
    // awaited below.
    lastChange = turn.catch(() => {});
    try {
      await turn;
      return { profiles: account.list() };
    } catch (error) {
      // The list is read again after a failure too, so the window can go back to what is really
      // stored.
      return { profiles: account.list(), error: messageOf(error) };
    }
  };
  /** Turns a profile, or what it does by itself, on or off. */
  const set = async (id: string, field: 'enabled' | 'autoSync', isOn: boolean) => {
    // The message says 'enabled' for both fields, because both requests call their parameter so.
    requireInput(typeof isOn === 'boolean', 'enabled must be a boolean');
    account.update(id, { [field]: isOn });
    // The setting is stored before the run is told to pause. The stop is not awaited, so neither
    // the reply nor the next change waits for it.
    if (!isOn) void engine.stopSync(id, 'pause');
    // Nobody has looked for changes while it was off.
    automatic.begin(id);
  };

  registerHandlers(
    requests,
    profileRequests,
  )({
    async folderSyncSelectFolder() {
      const parent = services.getMainWindow();
      const chosen = await dialogs.showOpenDialog({
        parent,
        title: 'Select folder to sync',
        select: 'folder',
      });
      // A cancelled dialog answers null, not an error. Otherwise the first path is taken to exist.
      return { path: chosen.canceled ? null : chosen.paths[0]! };
    },

    folderSyncOpenLocalFolder: ({ id }) =>
      answer('Could not open local folder.', async () => {
        const { localPath } = account.get(id);
        const found = await findStats(localPath);
        // The system would run a program that has taken its place.
        requireInput(found?.isDirectory(), 'The local sync folder no longer exists.');
        await system.openPath(await folderPlace(localPath));
        return {};
      }),

    folderSyncGetProfiles: () => ({ profiles: account.list() }),

    folderSyncSaveProfile: (profile) => change(() => saveProfile(sync, profile)),

    // The profile is looked up when its turn comes, not when the request arrives. If the same
    // deletion is asked for twice, the second finds no profile and answers with an error.
    folderSyncDeleteProfile: ({ id }) => change(() => deleteProfile(sync, account.get(id).id)),

    folderSyncToggleEnabled: ({ id, enabled }) =>
      change(async () => {
        const profile = account.get(id);
        // Only turning on needs the check. It happens within the same turn as the change below, so
        // no other queued change can take the place in between.
        const overlap = enabled ? await findOverlap(profile, account.list()) : undefined;
        if (overlap) {
          const { name, localPath, bucketName, s3Prefix } = overlap.profile;
          const place =
            overlap.kind === 'local'
              ? `${localPath} (or a parent/child of your folder)`
              : `an overlapping S3 prefix at s3://${bucketName}/${s3Prefix}`;
          throw new Error(`Cannot enable: "${name}" already syncs ${place}.`);
        }
        await set(id, 'enabled', enabled);
      }),

    folderSyncToggleAutoSync: ({ id, enabled }) => change(() => set(id, 'autoSync', enabled)),

    folderSyncGetAllProfiles: ({ email }) => registry.fetchAllProfiles(email),

    folderSyncGetOtherDeviceProfiles: () => registry.listOtherDeviceProfiles(),

    folderSyncSetAutoPull: ({ id, enabled, intervalMs }) =>
      change(async () => {
        // Without a finite number this is false, and spreading false adds no field, so the stored
        // interval stays as it was. An interval of 45000.8 is stored as 45000.
        const interval = Number.isFinite(intervalMs) && {
          autoPullIntervalMs: Math.max(0, Math.floor(intervalMs!)),
        };
        account.update(id, { autoPullEnabled: Boolean(enabled), ...interval });
        if (enabled) automatic.begin(id);
      }),

    folderSyncGetPollingModeProfiles: () => ({
      profileIds: automatic.getPollingModeProfileIds(),
      uncheckedIds: automatic.getUncheckedProfileIds(),
    }),
  });
}
