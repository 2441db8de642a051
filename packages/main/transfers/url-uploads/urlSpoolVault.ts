import type { Shell } from '@corvane/shell';
import { SecretVault } from '../../connections/index.ts';

/** What the user can do when nothing can be kept. */
export const lockedKeyring =
  'Secure OS storage is unavailable. Unlock the system keychain before starting a resumable URL upload.';

/**
 * Keeps a list of records. Those that cannot be read now, as the keyring is locked or has another key, stay on disk
 * beside whatever is saved.
 */
export class UrlSpoolVault extends SecretVault<unknown[]> {
  readonly #secureStorage: Shell['secureStorage'];
  /** What is on disk and was not read yet in this run. */
  #unread: string[];
  /** A key serves for a whole run: what it does not open once, it never does. */
  #isTried = false;

  constructor(shell: Pick<Shell, 'secureStorage' | 'settings'>) {
    super(shell, 'url-upload-recovery');
    this.#secureStorage = shell.secureStorage;
    const { ciphertext, unread } = this.file.replaceable.all();
    this.#unread = [...((unread as string[] | undefined) ?? []), ...(ciphertext ? [ciphertext] : [])];
  }

  /** Whether nothing is left that could not be read. */
  get isComplete(): boolean {
    return this.#unread.length === 0;
  }

  /** Whether all was read that the keyring has a key for. */
  get isRead(): boolean {
    return this.isComplete || this.#isTried;
  }

  /** The records that nobody could read before. */
  readMore(): unknown[] {
    if (this.isComplete || this.#isTried) return [];
    if (!this.#secureStorage.status().available) {
      // The user is asked to open it, and whoever reads after that finds more.
      void this.#secureStorage.unlock();
      return [];
    }
    this.#isTried = true;
    const lists = this.#unread.map((ciphertext) => this.read(ciphertext));
    this.#unread = this.#unread.filter((_, index) => lists[index] === null);
    return lists.flatMap((list) => list ?? []);
  }

  /** Replaces all records that could be read, and keeps the others. Fails when that cannot be written. */
  write(records: unknown[], unread = this.#unread): void {
    if (!this.#secureStorage.status().available) {
      throw new Error(lockedKeyring);
    }
    this.save(records, { unread: unread.length > 0 ? unread : undefined });
    this.#unread = unread;
  }
}
