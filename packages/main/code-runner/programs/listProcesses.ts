import { execFileSync } from 'node:child_process';
import { readdirSync, readFileSync, readlinkSync } from 'node:fs';

export interface ListedProcess {
  pid: number;
  parent: number;
  /** The numbers of its process group and session. A child begins in those of its parent. */
  groups: readonly number[];
  /** When it started: its number may have been another's before. */
  started: string;
  /** It only waits for somebody to notice its end. */
  hasEnded: boolean;
  isMarked: boolean;
  /** Worth another look: it may have started another before it ended, or is just becoming another program. */
  isUnclear: boolean;
}

/** How the processes of a run are told from others. */
export interface RunMark {
  /** Stands in the environment of the run, and of all that inherits it. */
  variable: string;
  /** What works in this folder belongs to the run, too. */
  folder?: string | undefined;
  /** What started earlier is not of the run. */
  since?: string | undefined;
}

/** Looks at each process in turn, the newest first, as it may be gone soon. For one that is gone comes undefined. */
export function* listProcesses(
  mark: RunMark,
  known: ReadonlyMap<number, ListedProcess> = new Map(),
): Generator<ListedProcess | undefined> {
  if (process.platform !== 'linux') {
    yield* listByPs(mark, ['-axwwE']);
    return;
  }
  const entries = attempt(() => readdirSync('/proc'));
  if (!entries) yield;
  const pids = (entries ?? []).map(Number).filter(Boolean);
  for (const pid of pids.sort((one, other) => other - one)) yield known.get(pid) ?? readProcess(pid, mark);
}

/** Looks at one process (Linux). */
export function readProcess(
  pid: number,
  { variable, folder, since = '0' }: RunMark,
): ListedProcess | undefined {
  const stat = attempt(() => readFileSync(`/proc/${pid}/stat`, 'latin1'));
  if (!stat) return undefined;
  // The name before the last bracket can hold anything.
  const fields = stat.slice(stat.lastIndexOf(')') + 2).split(' ');
  const started = fields[19]!;
  const isKernelThread = Number(fields[6]) & 0x20_0000;
  const isYoung = !isKernelThread && Number(started) >= Number(since);
  const hasEnded = /[ZX]/.test(fields[0]!);
  const environment = isYoung ? readEnvironment(pid) : undefined;
  const isAtWork = () => folder && attempt(() => readlinkSync(`/proc/${pid}/cwd`).startsWith(folder));
  return {
    pid,
    parent: Number(fields[1]),
    groups: [Number(fields[2]), Number(fields[3])],
    started,
    hasEnded,
    isMarked: isYoung && Boolean(environment?.includes(variable) || isAtWork()),
    isUnclear: isYoung && (hasEnded || environment === ''),
  };
}

/** Empty when it just ends or becomes another program, and undefined when it is another user's. */
function readEnvironment(pid: number): string | undefined {
  try {
    return readFileSync(`/proc/${pid}/environ`, 'latin1');
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EACCES' ? undefined : '';
  }
}

/** For systems without `/proc`. The options make `ps` show all processes, with the environment behind each command. */
export function listByPs({ variable }: RunMark, options: string[]): ListedProcess[] {
  const args = [...options, '-o', 'pid=,ppid=,pgid=,stat=,command='];
  const output = attempt(() =>
    execFileSync('ps', args, { encoding: 'utf8', maxBuffer: 2 ** 28, stdio: 'pipe' }),
  );
  return (output ?? '').split('\n').flatMap((line) => {
    const [pid, parent, group, state] = line.trim().split(/\s+/, 4);
    if (!state) return [];
    return {
      pid: Number(pid),
      parent: Number(parent),
      groups: [Number(group)],
      started: '',
      hasEnded: state.startsWith('Z'),
      isMarked: line.includes(variable),
      isUnclear: false,
    };
  });
}

/** Processes end while they are looked at, and those of other users keep their secrets. */
function attempt<T>(read: () => T): T | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
}
