import { execFile } from 'node:child_process';
import { hash } from 'node:crypto';
import { appendFile, mkdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { codedError } from '../../errors/codedError.ts';
import type { Server } from './checkServer.ts';

interface HostKey {
  type: string;
  key: string;
}

/** In the order in which rclone asks a server for its keys. */
const asked = [
  'ecdsa-sha2-nistp256',
  'ecdsa-sha2-nistp384',
  'ecdsa-sha2-nistp521',
  'ssh-rsa',
  'ssh-dss',
  'ssh-ed25519',
];

const execute = promisify(execFile);

/**
 * The keys of SFTP servers: those that the user's own programs know, and those to which the user has agreed here. rclone is
 * given these alone, as it would take any key otherwise.
 */
export class HostKeys {
  readonly #file: string;
  readonly #home: string;

  constructor(userDataFolder: string, home = homedir()) {
    this.#file = join(userDataFolder, 'virtual-drive-known-hosts');
    this.#home = home;
  }

  /**
   * Makes sure of a server's key, and answers the file in which rclone finds it. An unknown one is refused with its fingerprint,
   * to be agreed to; one that has changed is refused.
   */
  async check({ label, port = 22 }: Server, agreed: string | undefined): Promise<string> {
    const name = port === 22 ? label : `[${label}]:${port}`;
    const shown = await this.#ask(label, port);
    const known = await this.#findKnown(name);
    const { type, key } = shown;
    const ofType = known.filter((each) => each.type === type);
    if (ofType.some((each) => each.key === key)) {
      await this.#remember(name, shown);
      return this.#file;
    }
    const fingerprint = `SHA256:${hash('sha256', Buffer.from(key, 'base64'), 'base64').replace(/=+$/, '')}`;
    if (ofType.length > 0) {
      throw codedError(
        'HOST_KEY_CHANGED',
        `The key of ${label} has changed. Somebody may be in between: ask who runs the server before you go on. It shows ${type} ${fingerprint} now. If that is right, remove the old key with: ssh-keygen -R "${name}"`,
      );
    }
    if (agreed !== fingerprint) {
      throw Object.assign(
        codedError(
          'UNKNOWN_HOST_KEY',
          `${label} is not known yet. It shows the key ${type} ${fingerprint}. Go on only if this is the server’s.`,
        ),
        { hostKey: fingerprint },
      );
    }
    await this.#remember(name, shown);
    return this.#file;
  }

  /** The key that rclone will be shown. */
  async #ask(host: string, port: number): Promise<HostKey> {
    const args = ['-T', '10', '-p', String(port), host];
    const { stdout } = await execute('ssh-keyscan', args, { timeout: 15_000 }).catch((error) => {
      if (error.code === 'ENOENT')
        throw new Error('The key of the server cannot be checked: install OpenSSH, and try again.');
      return { stdout: String(error.stdout ?? '') };
    });
    const keys = readKeys(stdout);
    const shown = asked.map((type) => keys.find((key) => key.type === type)).find((key) => key !== undefined);
    if (!shown) throw new Error(`${host} does not answer on port ${port}.`);
    return shown;
  }

  async #findKnown(name: string): Promise<HostKey[]> {
    const own = ['known_hosts', 'known_hosts2'].map((file) => join(this.#home, '.ssh', file));
    const files = [...own, '/etc/ssh/ssh_known_hosts', this.#file];
    const found = await Promise.all(
      // It also finds names that are hashed, and fails where there is none.
      files.map((file) => execute('ssh-keygen', ['-F', name, '-f', file]).catch(() => ({ stdout: '' }))),
    );
    // What the user's own programs know comes first.
    const others = readKeys(
      found
        .slice(0, -1)
        .map(({ stdout }) => stdout)
        .join('\n'),
    );
    const agreed = readKeys(found.at(-1)!.stdout);
    return [...others, ...agreed.filter(({ type }) => !others.some((each) => each.type === type))];
  }

  async #remember(name: string, { type, key }: HostKey): Promise<void> {
    const { stdout } = await execute('ssh-keygen', ['-F', name, '-f', this.#file]).catch(() => ({
      stdout: '',
    }));
    if (readKeys(stdout).some((each) => each.type === type && each.key === key)) return;
    await mkdir(dirname(this.#file), { recursive: true });
    await appendFile(this.#file, `${name} ${type} ${key}\n`, { mode: 0o600 });
  }
}

/** Reads lines with a server's name, a type and a key. */
function readKeys(text: string): HostKey[] {
  return text.split(/\r?\n/).flatMap((line) => {
    const [name = '', type, key] = line.split(' ');
    return type && key && !/^[#@]/.test(name) ? [{ type, key }] : [];
  });
}
