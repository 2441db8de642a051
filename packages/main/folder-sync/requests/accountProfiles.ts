import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { requireInput } from '../../requests/inputs.ts';
import type { FolderSync } from '../folderSync.ts';
import { isOwn, ownProfiles } from '../ownProfiles.ts';

/** The profiles of who is signed in: the window may see and name no others. */
export class AccountProfiles {
  readonly #sync: FolderSync;

  constructor(sync: FolderSync) {
    this.#sync = sync;
  }

  list(): FolderSyncProfile[] {
    return ownProfiles(this.#sync.services, this.#sync.store);
  }

  /** Answers what new profiles call the account. Fails when nobody is signed in. */
  requireName(): string {
    const [name] = this.#sync.services.identity.accountIdentifiers();
    requireInput(name, 'No credentials available');
    return name;
  }

  /** Fails, with a sentence for the user, for an id of no profile of this account. */
  get(id: unknown): FolderSyncProfile {
    this.requireName();
    const profile = this.#sync.store.profiles.getProfile(id as string);
    requireInput(profile, 'Profile not found');
    requireInput(isOwn(profile, this.#sync.services), 'Profile does not belong to the current account');
    return profile;
  }

  /**
   * Changes a profile, and what runs by itself with it. The user's other computers hear of it. One of an earlier version gets the
   * account's name for it.
   */
  update(id: string, changes: Partial<FolderSyncProfile>): void {
    const { engine, automatic, registry } = this.#sync;
    this.get(id);
    const profile = engine.updateProfile(id, { ...changes, accountIdentifier: this.requireName() });
    automatic.arm(profile!);
    registry.scheduleProfileUpsert(profile!);
  }

  /** Answers for a profile of this account; or `nothing`, with the reason. */
  async answerFor<Reply extends object>(
    id: string,
    nothing: NoInfer<Reply>,
    work: (profile: FolderSyncProfile) => Reply | Promise<Reply>,
  ): Promise<Reply & { error?: string }> {
    try {
      return await work(this.get(id));
    } catch (error) {
      return { ...nothing, error: messageOf(error) };
    }
  }

  /** Leaves out what concerns the profiles of others. */
  select<Row extends { profileId: string }>(rows: readonly Row[]): Row[] {
    const ids = new Set(this.list().map(({ id }) => id));
    return rows.filter(({ profileId }) => ids.has(profileId));
  }
}
