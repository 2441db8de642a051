import type { SecretStorageStatus } from '@corvane/bridge/connections/savedCredentials.ts';
import type { Secret } from '@corvane/bridge/connections/secret.ts';
import type { Shell } from '@corvane/shell';
import { SecretVault } from './secretVault.ts';

/** Secrets that could not be read when others were saved: the keyring was locked, or has another key now. */
interface Unread {
  ciphertext: string;
  /** The accounts whose secret in there still counts. */
  ids: string[];
}

/** The secrets of the saved accounts, by the account's id. Those that cannot be read now outlast every save. */
export class AccountSecrets extends SecretVault<Record<string, Secret>> {
  constructor(shell: Pick<Shell, 'secureStorage' | 'settings'>) {
    super(shell, 'aws-account-secrets-v2');
  }

  /** All secrets that can be read now. */
  loadAll(): Map<string, Secret> {
    const earlier = this.#unread.flatMap(({ ciphertext, ids }) =>
      Object.entries(this.read(ciphertext) ?? {}).filter(([id]) => ids.includes(id)),
    );
    return new Map([...earlier, ...Object.entries(this.load() ?? {})]);
  }

  /** Replaces all secrets but those of the `absent` accounts, which may be among what cannot be read now. */
  saveAll(secrets: ReadonlyMap<string, Secret>, absent: readonly string[]): SecretStorageStatus {
    const ciphertext = this.file.store.get('ciphertext');
    const unread = [...this.#unread, ...(ciphertext ? [{ ciphertext, ids: absent }] : [])]
      .map(({ ciphertext, ids }) => ({ ciphertext, ids: ids.filter((id) => absent.includes(id)) }))
      .filter((unread) => this.#mayHold(unread));
    return this.save(Object.fromEntries(secrets), { unread: unread.length > 0 ? unread : undefined });
  }

  /** Also when it can be read: the keyring may have been opened since the caller looked. */
  #mayHold({ ciphertext, ids }: Unread): boolean {
    const secrets = ids.length > 0 ? this.read(ciphertext) : {};
    return secrets === null || ids.some((id) => Object.hasOwn(secrets, id));
  }

  protected override persist(): void {
    const secrets = this.loadAll();
    const ids = this.#unread.flatMap((unread) => unread.ids);
    this.saveAll(
      secrets,
      ids.filter((id) => !secrets.has(id)),
    );
  }

  get #unread(): Unread[] {
    return (this.file.store.get('unread') as Unread[] | undefined) ?? [];
  }
}
