import { posix } from 'node:path';
import { startProgram } from '../programs/runningProgram.ts';
import { searchPath } from '../searchPath.ts';

export interface SandboxedProgram {
  program: string;
  args: readonly string[];
}

/** What every program needs, its time zone and what finds the addresses of hosts. */
const systemPaths = [
  ...['/lib', '/lib32', '/lib64', '/usr/lib', '/usr/lib64', '/nix/store', '/etc/ld.so.cache'],
  ...['/etc/resolv.conf', '/etc/hosts', '/etc/host.conf', '/etc/nsswitch.conf', '/etc/gai.conf'],
];

/**
 * The program that shows another one no process and no file of the computer but those it is given. Undefined where it is
 * not installed, or where the system does not let it work.
 */
export function findBubblewrap(): Promise<string | undefined> {
  found ??= search();
  return found;
}

let found: Promise<string | undefined> | undefined;

async function search(): Promise<string | undefined> {
  if (process.platform !== 'linux') return undefined;
  const [bubblewrap] = searchPath(process.env.PATH, posix, 'bwrap');
  if (!bubblewrap) return undefined;
  const trial = wrapped({ program: process.execPath, args: ['--version'] }, bubblewrap, {});
  const { outcome } = await startProgram({ ...trial, env: {}, timeLimit: 10_000, outputLimit: 10_000 })
    .finished;
  return outcome === 'succeeded' ? bubblewrap : undefined;
}

interface Visible {
  readable?: string[];
  writable?: string[];
  /** What it finds as "/tmp". */
  temporary?: string;
}

/** The same program behind that wall. Of the user's files it sees only those that are named, of networks all. */
export function wrapped(
  { program, args }: SandboxedProgram,
  bubblewrap: string,
  { readable = [], writable = [], temporary }: Visible,
): SandboxedProgram {
  const bind = (option: string) => (path: string) => [option, path, path];
  return {
    program: bubblewrap,
    args: [
      ...['--unshare-all', '--share-net', '--die-with-parent', '--new-session', '--cap-drop', 'ALL'],
      ...systemPaths.flatMap(bind('--ro-bind-try')),
      ...['--dev', '/dev'],
      ...(temporary ? ['--bind', temporary, '/tmp'] : []),
      ...[program, ...readable].flatMap(bind('--ro-bind')),
      ...writable.flatMap(bind('--bind')),
      ...['--', program, ...args],
    ],
  };
}
