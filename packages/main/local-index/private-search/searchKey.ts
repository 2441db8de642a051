import { randomBytes } from 'node:crypto';
import type { Shell } from '@corvane/shell';
import { SecretVault } from '../../connections/index.ts';

/** The key without which nobody can tell words from what is kept of them. It never leaves this computer. */
export class SearchKey {
  readonly #secureStorage: Shell['secureStorage'];
  readonly #vault: SecretVault<string>;

  constructor(shell: Pick<Shell, 'secureStorage' | 'settings'>) {
    this.#secureStorage = shell.secureStorage;
    this.#vault = new SecretVault(shell, 'private-search-secret-v2');
  }

  /** Makes it at its first use. One that cannot be read now is never replaced: all that was indexed depends on it. */
  get(): Buffer {
    return Buffer.from(this.#vault.hasSecret() ? this.#read() : this.#make(), 'base64');
  }

  #read(): string {
    const text = this.#vault.load();
    if (text !== null) return text;
    if (!this.#secureStorage.status().available)
      throw new Error('The OS keychain is unavailable; unlock it before using private content search');
    throw new Error(
      'The search key was encrypted with a key that the OS keychain no longer has. Restore the keychain, or delete the file private-search-secret-v2.json in the data folder of Corvane and index again.',
    );
  }

  #make(): string {
    const text = randomBytes(32).toString('base64');
    if (!this.#vault.save(text).available)
      console.warn('[privateSearch] Secure storage unavailable; the search key is session-only.');
    return text;
  }
}
