import type { SecretStorageStatus } from '@corvane/bridge/connections/savedCredentials.ts';
import type { Shell } from '@corvane/shell';
import { StoreFile } from '../../disk/storeFile.ts';

/** A vault's file. Whoever extends a vault may keep more in it. */
export interface VaultFile extends Record<string, unknown> {
  version: number;
  ciphertext?: string | undefined;
  /** When a ciphertext was last written. */
  updatedAt?: string;
}

/**
 * Keeps one JSON value in a file of its own, encrypted for the user of this computer. While the system's keyring is
 * not available, the value lives in memory only, and is written as soon as the user has opened the keyring.
 */
export class SecretVault<Value> {
  readonly #secureStorage: Shell['secureStorage'];
  protected readonly file: StoreFile<VaultFile>;
  /** The value last saved or read. */
  #held: Value | undefined;

  constructor(shell: Pick<Shell, 'secureStorage' | 'settings'>, name: string) {
    this.#secureStorage = shell.secureStorage;
    this.file = new StoreFile(shell, name, { version: 1 });
  }

  /**
   * Replaces the value; the status tells whether it is on disk now. An earlier one is gone from there in any case.
   * What else changes in the file is written in the same step.
   */
  save(value: Value, changes: Partial<VaultFile> = {}): SecretStorageStatus {
    this.#held = structuredClone(value);
    const status = this.#secureStorage.status();
    const written = status.available ? this.#encrypted(value) : { ciphertext: undefined };
    this.file.replaceable.set({ ...changes, ...written });
    if (!status.available) this.#persistOnceUnlocked();
    return status;
  }

  /** A copy of the value. Null when there is none, or it cannot be read now; then it stays for a later attempt. */
  load(): Value | null {
    if (this.#held === undefined) {
      const ciphertext = this.file.store.get('ciphertext');
      this.#held = (ciphertext && this.read(ciphertext)) || undefined;
    }
    return structuredClone(this.#held) ?? null;
  }

  clear(): void {
    this.#held = undefined;
    this.file.replaceable.clear();
  }

  /** Whether a value is on disk, readable or not. */
  hasPersistentSecret(): boolean {
    return this.file.store.has('ciphertext');
  }

  hasSecret(): boolean {
    return this.#held !== undefined || this.hasPersistentSecret();
  }

  /** Decrypts a value; null when that is not possible now. */
  protected read(ciphertext: string): Value | null {
    if (!this.#secureStorage.status().available) {
      this.#secureStorage.unlock();
      return null;
    }
    try {
      return JSON.parse(this.#secureStorage.decrypt(Buffer.from(ciphertext, 'base64')));
    } catch (error) {
      console.error(`[SecretVault:${this.file.store.path}] Failed to decrypt vault`, error);
      return null;
    }
  }

  /** Writes the value that was saved while the keyring was locked. */
  protected persist(value: Value): void {
    this.save(value);
  }

  #encrypted(value: Value): Partial<VaultFile> {
    const ciphertext = this.#secureStorage.encrypt(JSON.stringify(value)).toString('base64');
    return { ciphertext, updatedAt: new Date().toISOString() };
  }

  async #persistOnceUnlocked(): Promise<void> {
    try {
      if ((await this.#secureStorage.unlock()) && this.#held !== undefined) this.persist(this.#held);
    } catch (error) {
      console.error('[SecretVault] What was saved while the keyring was locked could not be written', error);
    }
  }
}
