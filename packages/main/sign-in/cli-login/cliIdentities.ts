import type { SettingsStore } from '@corvane/shell/storage/settingsStore.ts';
import type { CliSessionIdentity } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { CliIdentityChangedError } from './identityCheck.ts';

/** By the name of the profile. */
type IdentityStore = SettingsStore<Record<string, CliSessionIdentity>>;

/** Who signed in to each profile, and which profiles have to sign in again because that changed. */
export class CliIdentities {
  readonly #store: IdentityStore | undefined;
  readonly #known = new Map<string, CliSessionIdentity>();
  /** Why a profile has to sign in again. */
  readonly #changed = new Map<string, string>();

  /** A damaged store only means that the identities of earlier runs are unknown. */
  constructor(openStore: () => IdentityStore) {
    try {
      this.#store = openStore();
      for (const [profileName, identity] of Object.entries(this.#store.all()))
        if (identity) this.#known.set(profileName, identity);
    } catch (error) {
      console.error('[AWS CLI] The identities recorded at earlier logins cannot be read:', messageOf(error));
    }
  }

  get(profileName: string): CliSessionIdentity | undefined {
    const identity = this.#known.get(profileName);
    return identity && { ...identity };
  }

  record(profileName: string, identity: CliSessionIdentity): void {
    const { accessKeyId: _, ...lasting } = identity;
    this.#known.set(profileName, { ...identity });
    this.#changed.delete(profileName);
    this.#save((store) => store.set(profileName, lasting));
  }

  /** Remembers the keys that are known to belong to the identity. */
  recordKey(profileName: string, accessKeyId: string): void {
    const identity = this.#known.get(profileName);
    if (identity) identity.accessKeyId = accessKeyId;
  }

  requireLogin(profileName: string, reason: string): void {
    this.#changed.set(profileName, reason);
  }

  /** Throws while the profile has to sign in again. */
  refuseChanged(profileName: string): void {
    const reason = this.#changed.get(profileName);
    if (reason) throw new CliIdentityChangedError(reason);
  }

  forget(profileName: string): void {
    this.#known.delete(profileName);
    this.#changed.delete(profileName);
    this.#save((store) => store.delete(profileName));
  }

  forgetAll(): void {
    this.#known.clear();
    this.#changed.clear();
    this.#save((store) => store.clear());
  }

  /** An old identity left in the file does no harm: it can only ask for one more login. */
  #save(change: (store: IdentityStore) => void): void {
    try {
      if (this.#store) change(this.#store);
    } catch (error) {
      console.error('[AWS CLI] The identities of the logins could not be saved:', messageOf(error));
    }
  }
}
