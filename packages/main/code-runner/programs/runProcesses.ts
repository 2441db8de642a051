import { type ChildProcess, execFile, execFileSync } from 'node:child_process';
import { setImmediate, setTimeout } from 'node:timers/promises';
import { type ListedProcess, listProcesses, type RunMark, readProcess } from './listProcesses.ts';

/** How long the thread may be held up at a time, in milliseconds. */
const longestHold = 10;
/** How long to go on when no further process turns up: one that was killed may wait for a disk, for example. */
const patience = 3000;
/** How often to look at least, as the computer can sleep or be busy for longer than that. */
const fewestLooks = 20;
/** How long a process may take until it has become another program. */
const longestChange = 500;

/** The program that was started. */
type Root = Pick<ChildProcess, 'pid' | 'exitCode' | 'signalCode'>;

/** A program and all that it has started, children in sessions of their own included. */
export class RunProcesses {
  readonly #root: Root;
  readonly #mark: RunMark;
  readonly #found = new Set<string>();
  /** When each was first seen that was unclear. */
  readonly #unclear = new Map<string, number>();
  /** What is not of the run. To look at it once is enough. */
  #others = new Map<number, ListedProcess>();

  constructor(root: Root, mark: RunMark) {
    this.#root = root;
    const started = process.platform === 'linux' && root.pid ? readProcess(root.pid, mark)?.started : '';
    this.#mark = { ...mark, since: started };
  }

  /** Sends a signal to the program, and to what it has not sent into another group. */
  signal(signal: NodeJS.Signals): void {
    if (!this.#isRunning()) return;
    send(process.platform === 'win32' ? this.#root.pid! : -this.#root.pid!, signal);
  }

  /** Settles when nothing of the run is left. The thread answers meanwhile. */
  async end(): Promise<void> {
    if (process.platform === 'win32') {
      const { promise, resolve } = Promise.withResolvers<void>();
      execFile('taskkill', this.#taskkill(), { windowsHide: true }, () => resolve());
      await promise;
      return this.signal('SIGKILL');
    }
    let since = performance.now();
    for (const pause of this.#end()) {
      if (!pause && performance.now() - since < longestHold) continue;
      await (pause ? setTimeout(pause) : setImmediate());
      since = performance.now();
    }
  }

  /** The same, while this process exits. */
  endAtOnce(): void {
    if (process.platform !== 'win32') {
      for (const _ of this.#end());
      return;
    }
    try {
      execFileSync('taskkill', this.#taskkill(), { windowsHide: true, stdio: 'ignore' });
    } catch {
      // It has just ended by itself.
    }
  }

  /** Once it has ended, its number may be that of another program. */
  #isRunning(): boolean {
    const { pid, exitCode, signalCode } = this.#root;
    return pid !== undefined && exitCode === null && signalCode === null;
  }

  #taskkill(): string[] {
    return ['/T', '/F', '/PID', String(this.#root.pid)];
  }

  /** Stops them all before it kills any: what is stopped starts no others, and new ones do not get its place. */
  *#end(): Generator<number | undefined, void> {
    for (const signal of ['SIGSTOP', 'SIGKILL'] as const) {
      this.signal(signal);
      this.#others.clear();
      let deadline = Date.now() + patience;
      let looks = 0;
      for (let isDone = false; !isDone && (looks < fewestLooks || Date.now() < deadline); ) {
        looks++;
        const before = this.#found.size;
        const { reached, someUnclear } = yield* this.#signalAll(signal);
        const someNew = this.#found.size > before;
        if (someNew) {
          deadline = Date.now() + patience;
          looks = 0;
        }
        isDone = !someNew && !someUnclear && (signal === 'SIGSTOP' || reached === 0);
        // One that replaces itself all the time is only found by looking at once.
        if (!isDone && signal === 'SIGKILL') yield 1;
      }
      if (this.#found.size === 0 && !this.#isRunning()) return;
    }
  }

  /** What has ended leaves no trace after one more look. To become another program can take a while on a busy computer. */
  #isWorthAnotherLook(id: string, hasEnded: boolean): boolean {
    const now = Date.now();
    const since = this.#unclear.get(id);
    if (since === undefined) this.#unclear.set(id, now);
    return since === undefined || (!hasEnded && now - since < longestChange);
  }

  /** Answers how many it has reached, and whether to look again. */
  *#signalAll(signal: NodeJS.Signals): Generator<undefined, { reached: number; someUnclear: boolean }> {
    const members = new Set<number>();
    let others: ListedProcess[] = [];
    let reached = 0;
    let someUnclear = false;
    const take = ({ pid, started }: ListedProcess) => {
      if (send(pid, signal)) reached++;
      members.add(pid);
      this.#found.add(`${pid} ${started}`);
    };
    for (const listed of listProcesses(this.#mark, this.#others)) {
      const id = listed ? `${listed.pid} ${listed.started}` : '';
      if (!listed || (listed.isUnclear && this.#isWorthAnotherLook(id, listed.hasEnded))) someUnclear = true;
      if (listed && !listed.hasEnded) {
        if (listed.isMarked || this.#found.has(id)) take(listed);
        else others.push(listed);
      }
      yield;
    }
    // Those that were given another environment are known by the program's group, or by their parents.
    const root = this.#root.pid!;
    const successor = others.find(({ pid }) => pid === root);
    if (!successor || successor.started === this.#mark.since) members.add(root);
    for (let before = -1; members.size > before; ) {
      before = members.size;
      const belongs = ({ parent, groups }: ListedProcess) =>
        members.has(parent) || (members.has(root) && groups.includes(root));
      others.filter(belongs).forEach(take);
      others = others.filter(({ pid }) => !members.has(pid));
    }
    this.#others = new Map(others.filter(({ isUnclear }) => !isUnclear).map((other) => [other.pid, other]));
    return { reached, someUnclear };
  }
}

/** Whether the signal has reached a process. */
function send(pid: number, signal: NodeJS.Signals): boolean {
  try {
    return process.kill(pid, signal);
  } catch {
    return false;
  }
}
