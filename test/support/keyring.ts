import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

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
  const start = (program: string, ...args: string[]) =>
    // Without a display the keyring's prompts are dismissed at once instead of waiting for an answer.
    spawn(program, args, {
      env: { ...env, DISPLAY: '', WAYLAND_DISPLAY: '' },
      stdio: ['pipe', 'pipe', 'ignore'],
    });
  const call = (service: string, path: string, ...call: string[]) =>
    execFileSync('dbus-send', ['--session', '--print-reply', `--dest=${service}`, path, ...call], {
      env,
      encoding: 'utf8',
    });

  const bus = start('dbus-daemon', '--session', '--nofork', '--nopidfile', '--print-address');
  let daemon: ChildProcess | undefined;
  // A running daemon takes no password from outside its login session, so a new one takes its place.
  const unlock = async () => {
    await stop(daemon);
    const options = ['--foreground', '--unlock', '--components=secrets', `--control-directory=${folder}`];
    const next = start('gnome-keyring-daemon', ...options);
    daemon = next;
    next.stdin.end('the password');
    const isThere = () => call(BUS, '/', `${BUS}.NameHasOwner`, `string:${SECRETS}`).includes('true');
    for (const end = Date.now() + 5000; !isThere(); await sleep(10)) {
      if (Date.now() > end) throw new Error('The test keyring did not start.');
    }
  };
  try {
    const [address] = await once(bus.stdout, 'data', { signal: AbortSignal.timeout(5000) });
    env.DBUS_SESSION_BUS_ADDRESS = String(address).trim();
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

async function stop(daemon: ChildProcess | undefined): Promise<void> {
  if (daemon?.kill()) await once(daemon, 'exit');
}
