import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { startSessionBus, stop } from './sessionBus.ts';

const BUS = 'org.freedesktop.DBus';
const SECRETS = 'org.freedesktop.secrets';

/** A real keyring with a D-Bus session of its own (Linux). */
export interface TestKeyring {
  /** The environment for processes that shall use this keyring. */
  readonly env: NodeJS.ProcessEnv;
  lock(): void;
  unlock(): Promise<void>;
}

/** Runs `use` with a new, empty, unlocked keyring and removes it afterwards. */
export async function withKeyring<T>(use: (keyring: TestKeyring) => T | Promise<T>): Promise<T> {
  const folder = mkdtempSync(join(tmpdir(), 'keyring-'));
  const env: NodeJS.ProcessEnv = { ...process.env, XDG_DATA_HOME: folder, XDG_RUNTIME_DIR: folder };
  // Without a display the keyring's prompts are dismissed at once instead of waiting for an answer.
  const withoutDisplay = () => ({ ...env, DISPLAY: '', WAYLAND_DISPLAY: '' });
  const call = (service: string, path: string, ...call: string[]) =>
    execFileSync('dbus-send', ['--session', '--print-reply', `--dest=${service}`, path, ...call], {
      env,
      encoding: 'utf8',
    });

  const { bus, address } = await startSessionBus(withoutDisplay());
  env.DBUS_SESSION_BUS_ADDRESS = address;
  let daemon: ChildProcess | undefined;
  // A running daemon takes no password from outside its login session, so a new one takes its place.
  const unlock = async () => {
    await stop(daemon);
    const options = ['--foreground', '--unlock', '--components=secrets', `--control-directory=${folder}`];
    const next = spawn('gnome-keyring-daemon', options, {
      env: withoutDisplay(),
      stdio: ['pipe', 'ignore', 'ignore'],
    });
    daemon = next;
    next.stdin.end('the password');
    const isThere = () => call(BUS, '/', `${BUS}.NameHasOwner`, `string:${SECRETS}`).includes('true');
    for (const end = Date.now() + 5000; !isThere(); await sleep(10)) {
      if (Date.now() > end) throw new Error('The test keyring did not start.');
    }
  };
  try {
    await unlock();
    return await use({
      env,
      lock() {
        const collection = 'array:objpath:/org/freedesktop/secrets/collection/login';
        call(SECRETS, '/org/freedesktop/secrets', 'org.freedesktop.Secret.Service.Lock', collection);
      },
      unlock,
    });
  } finally {
    await stop(daemon);
    await stop(bus);
    rmSync(folder, { recursive: true, force: true });
  }
}
