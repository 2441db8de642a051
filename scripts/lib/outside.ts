import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { findBrowser } from '../../packages/shell/browser/findBrowser.ts';
import { cache } from './project.ts';

/** Something that must be on the computer and that no npm package brings. */
interface Need {
  /** Throws a sentence for the user when it is not there. */
  check(): void;
  /** What to install for it on Debian and its relatives. */
  packages: string[];
}

export const browser: Need = {
  check: () => findBrowser(),
  packages: process.env.CORVANE_BROWSER ? [] : [onUbuntu() ? 'chromium-browser' : 'chromium'],
};

export const keyring: Need = {
  check() {
    if (process.platform !== 'linux') return;
    if (!isOnPath('dbus-run-session') || !isOnPath('gnome-keyring-daemon'))
      throw new Error(
        'The tests need a keyring: install the packages dbus and gnome-keyring, and start again.',
      );
  },
  // The last two let a test answer the keyring's own dialog; it is left out without them.
  packages: ['dbus', 'gnome-keyring', 'xvfb', 'xdotool'],
};

export const openssl: Need = {
  check() {
    if (!isOnPath('openssl'))
      throw new Error('The tests make certificates with openssl: install it, and start again.');
  },
  packages: ['openssl'],
};

/** Opens what the program encrypts, as its users can without it. */
export const age: Need = {
  check() {
    if (!isOnPath('age'))
      throw new Error('The tests open encrypted files with age: install it, and start again.');
  },
  packages: ['age'],
};

export const unzip: Need = {
  check() {
    if (!isOnPath('unzip'))
      throw new Error('The tests open ZIP files with unzip: install it, and start again.');
  },
  packages: ['unzip'],
};

/** They mount buckets as folders. */
export const drives: Need = {
  check() {
    if (process.platform === 'linux' && !(isOnPath('rclone') && isOnPath('fusermount3')))
      throw new Error(
        'The tests mount buckets as folders: install the packages rclone and fuse3, and start again.',
      );
  },
  packages: ['rclone', 'fuse3'],
};

/** Servers whose folders the tests mount. */
export const fileServers: Need = {
  check() {
    const programs = ['/usr/sbin/sshd', '/usr/sbin/vsftpd'];
    if (process.platform === 'linux' && !programs.every(existsSync)) throw new Error('There are no servers.');
  },
  packages: ['openssh-server', 'vsftpd'],
};

/** With it, more is kept from the scripts that users run. The tests do without it, too, but then leave that out. */
export const bubblewrap: Need = {
  check() {
    if (process.platform === 'linux' && !isOnPath('bwrap')) throw new Error('There is no bubblewrap.');
  },
  packages: ['bubblewrap'],
};

/** With it, the Go programs of the code generator are built and run. */
export const goSdk: Need = {
  check() {
    if (!existsSync('/usr/share/gocode/src/github.com/aws/aws-sdk-go-v2') || !isOnPath('go'))
      throw new Error('There is no AWS SDK for Go.');
  },
  packages: ['golang-go', 'golang-github-aws-aws-sdk-go-v2-dev'],
};

/** With it and fusermount, the tests show what Finder and Explorer would as a folder. */
export const fuse: Need = {
  check() {
    const places = [
      '/lib',
      '/usr/lib',
      `/usr/lib/${process.arch === 'arm64' ? 'aarch64' : 'x86_64'}-linux-gnu`,
    ];
    if (process.platform === 'linux' && !places.some((place) => isIn(place, 'libfuse.so.2')))
      throw new Error('The tests need FUSE 2: install the package libfuse2, and start again.');
  },
  packages: ['libfuse2'],
};

const pythonProgram = process.platform === 'win32' ? 'python' : 'python3';

const python: Need = {
  check() {
    if (spawnSync(pythonProgram, ['-c', 'import ensurepip']).status !== 0)
      throw new Error('The local AWS needs Python 3 with its module venv: install it, and start again.');
  },
  packages: ['python3-venv'],
};

/** Installs what is missing where that can be done without asking, which is as root on Debian, or throws. */
export function provide(...needs: Need[]): void {
  const missing = needs.filter((need) => !isMet(need));
  const packages = missing.flatMap((need) => need.packages);
  if (packages.length && process.getuid?.() === 0 && isOnPath('apt-get')) {
    console.error(`Installing ${packages.join(', ')}…`);
    runApt('update');
    runApt('install', '--yes', ...packages);
  }
  for (const need of missing) need.check();
}

/** The same for what nobody misses where it cannot be had. */
export function provideIfPossible(...needs: Need[]): void {
  try {
    provide(...needs);
  } catch {
    // It stays missing.
  }
}

/** Makes sure of moto, which plays AWS: the computer's own, or one that is installed for this project alone. */
export function provideMoto(): void {
  if (process.env.CORVANE_MOTO_SERVER || isOnPath('moto_server')) return;
  const folder = join(cache, 'moto');
  const programs = join(folder, process.platform === 'win32' ? 'Scripts' : 'bin');
  if (!isIn(programs, 'moto_server')) {
    provide(python);
    console.error('Installing moto, which plays AWS…');
    run(pythonProgram, ['-m', 'venv', folder]);
    run(join(programs, 'python'), ['-m', 'pip', 'install', 'moto[server]==5.2.1']);
  }
  process.env.CORVANE_MOTO_SERVER = join(programs, 'moto_server');
}

function isMet({ check }: Need): boolean {
  try {
    check();
    return true;
  } catch {
    return false;
  }
}

function isOnPath(name: string): boolean {
  return (process.env.PATH ?? '').split(delimiter).some((folder) => isIn(folder, name));
}

function isIn(folder: string, name: string): boolean {
  return existsSync(join(folder, name)) || existsSync(join(folder, `${name}.exe`));
}

function onUbuntu(): boolean {
  return existsSync('/etc/os-release') && /^ID=ubuntu$/m.test(readFileSync('/etc/os-release', 'utf8'));
}

/**
 * Waits up to five minutes while the system's own updates hold apt's locks. `DPkg::Lock::Timeout` would not do: with it
 * apt waits for the lock of the installed packages alone, not for those of its lists and downloads.
 */
function runApt(...args: string[]): void {
  for (let seconds = 0; ; seconds += 1) {
    try {
      run('apt-get', args);
      return;
    } catch (error) {
      if (seconds === 300 || !(error as Error).message.includes('Could not get lock')) throw error;
      if (seconds === 0) console.error('Waiting until the system has installed its own updates…');
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 1000);
    }
  }
}

/** Runs a program that nobody needs to watch; its output is shown when it fails. */
function run(program: string, args: string[]): void {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive', LC_ALL: 'C.UTF-8' };
  const { status, error, stdout, stderr } = spawnSync(program, args, { encoding: 'utf8', env });
  if (status !== 0)
    throw new Error(`"${program} ${args.join(' ')}" failed.\n${error?.message ?? stdout + stderr}`);
}
