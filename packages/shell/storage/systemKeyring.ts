import { spawnSync } from 'node:child_process';
import { Entry, findCredentials } from '@napi-rs/keyring';

/** One entry of the system's keyring. No call shows a prompt on Linux, where one would freeze the program. */
export interface KeyringEntry {
  /** The entry's text, or null when there is none. Fails while the keyring is locked or not there. */
  read(): string | null;
  write(text: string): void;
}

/** Thrown when nothing on this system can tell whether the keyring is open. */
export class UnknownKeyringError extends Error {}

export function keyringEntry(service: string, account: string, platform: NodeJS.Platform): KeyringEntry {
  // Without the option the kernel's keyring would stand in for a missing one, and that ends with the session.
  const entry = () => new Entry(service, account, { linux: { store: 'secret-service' } });
  const write = (text: string) => entry().setPassword(text);
  if (platform !== 'linux') return { read: withPauses(() => entry().getPassword()), write };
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
  };
}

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
