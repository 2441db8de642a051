import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { keyringEntry, UnknownKeyringError } from './systemKeyring.ts';

/** Whether secrets may be written to disk, and what protects them there. */
export interface SecretStorageStatus {
  available: boolean;
  persistence: 'os-protected' | 'session-only';
  backend: string;
  /** Only when not available: the explanation for the user. */
  reason?: string;
}

/** Encrypts texts for the current user, with a key that the system's keyring keeps. */
export interface SecureStorage {
  status(): SecretStorageStatus;
  /** Fails when the status is not available; nothing weaker takes the keyring's place. */
  encrypt(text: string): Buffer;
  /** Fails when the status is not available, and for bytes that were changed or need another key. */
  decrypt(bytes: Buffer): string;
  /**
   * Has the user asked to open a locked keyring, once in a run, without holding up the program. Tells whether secrets
   * are available then. Never fails.
   */
  unlock(): Promise<boolean>;
}

interface SecureStorageOptions {
  /** The keyring entry that holds the key. */
  service: string;
  account: string;
  /** Whether the program has started; before that, nothing is available. */
  isReady: () => boolean;
  platform?: NodeJS.Platform;
}

const BACKENDS: Partial<Record<NodeJS.Platform, string>> = { darwin: 'keychain', win32: 'dpapi' };

export function createSecureStorage(options: SecureStorageOptions): SecureStorage {
  const { service, account, isReady, platform = process.platform } = options;
  const entry = keyringEntry(service, account, platform);
  // Once read, the key serves for the whole run, even if the keyring is locked meanwhile.
  let key: Buffer | undefined;
  let answered: Promise<void> | undefined;

  const readKey = () => {
    const text = entry.read();
    if (text === null) return undefined;
    const bytes = Buffer.from(text, 'base64');
    if (bytes.length !== KEY_BYTES) throw new Error('The key in the credential store is damaged.');
    return bytes;
  };
  const status = (): SecretStorageStatus => {
    if (!isReady()) {
      return sessionOnly('not-ready', 'Secure storage is not available before the application is ready.');
    }
    try {
      key ??= readKey();
    } catch (error) {
      return error instanceof UnknownKeyringError
        ? sessionOnly('unknown', 'The Linux credential-store backend could not be determined.')
        : sessionOnly('unavailable', 'The operating-system credential store is locked or unavailable.');
    }
    return { available: true, persistence: 'os-protected', backend: BACKENDS[platform] ?? 'secret_service' };
  };
  const requireAvailable = () => {
    const { available, reason } = status();
    if (!available) throw new Error(reason);
  };

  return {
    status,
    encrypt(text) {
      requireAvailable();
      if (!key) {
        entry.write(randomBytes(KEY_BYTES).toString('base64'));
        // What the keyring gives back is what the next start will find.
        key = readKey();
        if (!key) throw new Error('The operating-system credential store did not keep the key.');
      }
      return seal(key, text);
    },
    decrypt(bytes) {
      requireAvailable();
      if (!key) throw new Error('The operating-system credential store holds no key for this secret.');
      return unseal(key, bytes);
    },
    async unlock() {
      if (!isReady()) return false;
      if (status().available) return true;
      answered ??= entry.askToOpen();
      await answered;
      return status().available;
    },
  };
}

function sessionOnly(backend: string, reason: string): SecretStorageStatus {
  return { available: false, persistence: 'session-only', backend, reason };
}

const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;
const HEADER_BYTES = 1 + NONCE_BYTES + TAG_BYTES;

/** The format's version. An encrypted text is: version, nonce, authentication tag, AES-256-GCM ciphertext. */
const VERSION = Buffer.from([1]);

function seal(key: Buffer, text: string): Buffer {
  const nonce = randomBytes(NONCE_BYTES);
  const cipher = createCipheriv('aes-256-gcm', key, nonce).setAAD(VERSION);
  const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  return Buffer.concat([VERSION, nonce, cipher.getAuthTag(), body]);
}

function unseal(key: Buffer, bytes: Buffer): string {
  if (bytes.length < HEADER_BYTES || bytes[0] !== VERSION[0]) {
    throw new Error('These bytes are no secret that this version can read.');
  }
  const nonce = bytes.subarray(1, 1 + NONCE_BYTES);
  const decipher = createDecipheriv('aes-256-gcm', key, nonce, { authTagLength: TAG_BYTES })
    .setAAD(VERSION)
    .setAuthTag(bytes.subarray(1 + NONCE_BYTES, HEADER_BYTES));
  try {
    return decipher.update(bytes.subarray(HEADER_BYTES), undefined, 'utf8') + decipher.final('utf8');
  } catch (error) {
    throw new Error('The secret was changed or encrypted with another key.', { cause: error });
  }
}
