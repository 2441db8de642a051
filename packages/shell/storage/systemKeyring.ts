import { execFile, spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { Entry, findCredentials } from '@napi-rs/keyring';

/** One entry of the system's keyring. On Linux reading and writing show no prompt, which would freeze the program. */
interface KeyringEntry {
  /** The entry's text, or null when there is none. Fails while the keyring is locked or not there. */
  read(): string | null;
  write(text: string): void;
  /** Lets the system ask the user to open a locked keyring, and settles once they have answered. Never fails. */
  askToOpen(): Promise<void>;
}

/** Thrown when nothing on this system can tell whether the keyring is open. */
export class UnknownKeyringError extends Error {}

export function keyringEntry(service: string, account: string, platform: NodeJS.Platform): KeyringEntry {
  // Without the option the kernel's keyring would stand in for a missing one, and that ends with the session.
  const entry = () => new Entry(service, account, { linux: { store: 'secret-service' } });
  const write = (text: string) => entry().setPassword(text);
  if (platform !== 'linux') {
    // The system asks by itself when the entry is read.
    return { read: withPauses(() => entry().getPassword()), write, askToOpen: async () => {} };
  }
  let reached = false;
  return {
    read() {
      // Where there is no keyring service this fails at once, much sooner than the question below.
      if (!reached) entry();
      reached = true;
      // Asked before the search: a locked keyring may hide its entries, and a hanging one never answers that.
      checkOpen();
      return findCredentials(service).find((found) => found.account === account)?.password ?? null;
    },
    write,
    askToOpen: () =>
      new Promise((resolve) => {
        const script = join(import.meta.dirname, 'openKeyring.ts');
        const asking = execFile(process.execPath, [script, service, account], { timeout: ANSWER_MS }, () => {
          process.off('exit', stop);
          resolve();
        });
        const stop = () => asking.kill();
        process.on('exit', stop);
      }),
  };
}

/** A keyring that hangs must not keep waiting those who wait for an answer. */
const ANSWER_MS = 3 * 60_000;

/** Fails unless the default collection of the Secret Service is there, unlocked and answering. */
function checkOpen(): void {
  const property = ['string:org.freedesktop.Secret.Collection', 'string:Locked'];
  const { error, stdout } = spawnSync(
    'dbus-send',
    [
      ...['--session', '--print-reply=literal', '--reply-timeout=1000', '--dest=org.freedesktop.secrets'],
      ...['/org/freedesktop/secrets/aliases/default', 'org.freedesktop.DBus.Properties.Get', ...property],
    ],
    { encoding: 'utf8', timeout: 2000 },
  );
  if ((error as NodeJS.ErrnoException | undefined)?.code === 'ENOENT') throw new UnknownKeyringError();
  if (!stdout?.includes('boolean false')) throw new Error('The keyring is locked or missing.');
}

/** The system may ask the user at every read, so after a refusal it is left in peace for a minute. */
function withPauses<T>(read: () => T): () => T {
  let refusal: { error: unknown; until: number } | undefined;
  return () => {
    if (refusal && Date.now() < refusal.until) throw refusal.error;
    try {
      return read();
    } catch (error) {
      refusal = { error, until: Date.now() + 60_000 };
      throw error;
    }
  };
}
