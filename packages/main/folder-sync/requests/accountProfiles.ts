import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { requireInput } from '../../inputs.ts';
import { isOwn } from '../ownProfiles.ts';
import type { FolderSyncServices } from '../services.ts';
import type { SyncStore } from '../store/syncStore.ts';

type Parts = { services: Pick<FolderSyncServices, 'identity'>; store: Pick<SyncStore, 'profiles'> };

/** The profiles of who is signed in: the window may see and name no others. */
export class AccountProfiles {
  readonly #identity: FolderSyncServices['identity'];
  readonly #profiles: SyncStore['profiles'];

  constructor({ services, store }: Parts) {
    this.#identity = services.identity;
    this.#profiles = store.profiles;
  }

  list(): FolderSyncProfile[] {
    return this.#profiles.getProfiles().filter((profile) => this.has(profile));
  }

  has(profile: FolderSyncProfile): boolean {
    return isOwn(profile, { identity: this.#identity });
  }

  /** Answers what new profiles call the account. Fails when nobody is signed in. */
  requireName(): string {
    const [name] = this.#identity.accountIdentifiers();
    requireInput(name, 'No credentials available');
    return name;
  }

  /** Fails, with a sentence for the user, for an id of no profile of this account. */
  get(id: unknown): FolderSyncProfile {
    this.requireName();
    const profile = this.#profiles.getProfile(id as string);
    requireInput(profile, 'Profile not found');
    requireInput(this.has(profile), 'Profile does not belong to the current account');
    return profile;
  }
}
