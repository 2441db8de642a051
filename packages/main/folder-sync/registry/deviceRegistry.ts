import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { OtherDevicesReply } from '@corvane/bridge/folder-sync/profiles.ts';
import { withinTime } from '../../async/withinTime.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { isReadOnly } from '../../workbench/index.ts';
import { isOwn } from '../ownProfiles.ts';
import type { FolderSyncServices } from '../services.ts';
import type { SyncStore } from '../store/syncStore.ts';
import { selectOtherDevices } from './otherDevices.ts';
import { type RegistryEntry, RegistryRequests } from './registryRequests.ts';
import { WriteQueue } from './writeQueue.ts';

/** All in milliseconds. */
const profilePause = 1000;
/** A folder in which much happens is synced all the time. */
const statusPause = 30_000;
const longestFlush = 3000;

type Services = Pick<FolderSyncServices, 'account' | 'getMachineId' | 'identity' | 'workbench'>;

/** What is between folder sync and one account with the service. */
interface Mirror {
  email: string;
  /** Whether a profile belongs to who was signed in at AWS when this began. */
  isOwn(profile: FolderSyncProfile): boolean;
  requests: RegistryRequests;
  profiles: WriteQueue;
  statuses: WriteQueue;
}

/**
 * Shows this computer's profiles, and how their last runs stand, to the user's other computers, and theirs here. For that the
 * account service keeps a list. Nothing else waits for it or fails with it.
 */
export class DeviceRegistry {
  readonly #services: Services;
  readonly #store: Pick<SyncStore, 'profiles'>;
  #mirror: Mirror | undefined;

  constructor(services: Services, store: Pick<SyncStore, 'profiles'>) {
    this.#services = services;
    this.#store = store;
  }

  /** From now on the account with this address hears of everything; none does with null. Drops what waits for another. */
  setFolderSyncUserEmail(email: string | null): void {
    if (email === (this.#mirror?.email ?? null)) return;
    this.#mirror?.profiles.end();
    this.#mirror?.statuses.end();
    this.#mirror = email === null ? undefined : this.#createMirror(email);
  }

  /** To be called for a profile that was saved, or turned on or off. */
  scheduleProfileUpsert(profile: FolderSyncProfile): void {
    if (this.#mirror?.isOwn(profile)) this.#mirror.profiles.add(profile.id);
  }

  handleStatusChange(profile: FolderSyncProfile): void {
    if (this.#mirror?.isOwn(profile) && !isReadOnly(this.#services.workbench)) {
      this.#mirror.statuses.add(profile.id);
    }
  }

  /** Sends at once what waits, and waits for that a few seconds. */
  async flushPendingRemoteStatus(): Promise<void> {
    const mirror = this.#mirror;
    if (!mirror) return;
    const flush = mirror.profiles.flush().then(() => mirror.statuses.flush());
    try {
      await withinTime(flush, longestFlush, 'The account service did not answer in time.');
    } catch (error) {
      console.warn('[folderSyncIPC] Not all news of sync profiles were sent:', error);
    }
  }

  /** Takes a profile that is deleted off the list. */
  async deleteRemoteProfile(profileId: string): Promise<void> {
    const mirror = this.#mirror;
    if (!mirror) return;
    try {
      // What arrives after the deletion would bring it back.
      await Promise.all([mirror.profiles.drop(profileId), mirror.statuses.drop(profileId)]);
      await mirror.requests.deleteRemoteProfile(profileId);
    } catch (error) {
      console.warn('[folderSyncIPC] Failed to delete remote profile:', error);
    }
  }

  /** The list of the account with this address, which must be the one that is signed in. */
  async fetchAllProfiles(email: unknown): Promise<{ profiles: RegistryEntry[]; error?: string }> {
    const mirror = this.#mirror;
    if (!mirror || mirror.email !== email) {
      return { profiles: [], error: 'Email does not match the authenticated user' };
    }
    try {
      return { profiles: await mirror.requests.fetchAllProfiles() };
    } catch (error) {
      return { profiles: [], error: messageOf(error) || 'Request failed' };
    }
  }

  async listOtherDeviceProfiles(): Promise<OtherDevicesReply> {
    const { account, getMachineId } = this.#services;
    const { available } = account.getAccountAuthStatus();
    const email = this.#mirror?.email;
    if (!email) return { available, signedIn: false, profiles: [] };
    const signedIn = { available, signedIn: true };
    const machineId = await getMachineId().catch(() => undefined);
    if (!machineId) {
      const error = "This device's identity is unavailable, so other devices cannot be listed.";
      return { ...signedIn, profiles: [], error };
    }
    const { profiles, ...failure } = await this.fetchAllProfiles(email);
    return { ...signedIn, profiles: selectOtherDevices(profiles, machineId), ...failure };
  }

  #createMirror(email: string): Mirror {
    const names = this.#services.identity.accountIdentifiers();
    const account = { identity: { ...this.#services.identity, accountIdentifiers: () => names } };
    const requests = new RegistryRequests(this.#services, email);
    const send = (write: (profile: FolderSyncProfile) => Promise<void>) => async (profileId: string) => {
      const profile = this.#store.profiles.getProfile(profileId);
      if (profile) await write(profile);
    };
    return {
      email,
      isOwn: (profile) => isOwn(profile, account),
      requests,
      profiles: new WriteQueue({
        pause: profilePause,
        send: send((profile) => requests.upsertProfile(profile)),
        failure: '[folderSyncIPC] Remote profile PUT failed for',
      }),
      statuses: new WriteQueue({
        pause: statusPause,
        send: send((profile) => requests.updateSyncStatus(profile)),
        failure: '[folderSyncIPC] Remote status PATCH failed for',
      }),
    };
  }
}
