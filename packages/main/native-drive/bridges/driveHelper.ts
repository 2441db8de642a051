/*
 * Keeps one child process running for a drive and joins its standard output and input to the RPC
 * server. Control starts in start(), which spawns the process; when that ends, a timer leads back
 * to start() until too many restarts have piled up. stop() is final: after it, neither start() nor
 * the timer spawns anything, so a drive that is to run again needs a new object.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { createInterface } from 'node:readline';
import { withinTime } from '../../async/withinTime.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { DriveRpcServer } from '../rpc/driveRpcServer.ts';

export interface HelperCommand {
  program: string;
  args: string[];
  env: NodeJS.ProcessEnv;
}

/** In milliseconds, for the first and each further restart; the last one repeated. */
const restartDelays = [1000, 5000, 15_000, 60_000];
/** In milliseconds: restarts of before do not count. */
const counted = 10 * 60 * 1000;
const mostRestarts = 5;
/** In milliseconds. */
const longestEnd = 10_000;

/** The program that shows one drive in Explorer. It is started again when it ends by itself, unless that happens too often. */
export class DriveHelper {
  readonly #server: DriveRpcServer;
  /**
   * Called at each start rather than once, so every restart gets a freshly built command and
   * environment.
   */
  readonly #getCommand: () => HelperCommand;
  readonly #delays: readonly number[];
  #process: ChildProcess | undefined;
  #hasGreeted = false;
  #isStopped = false;
  #restarts: number[] = [];
  #restart: NodeJS.Timeout | undefined;

  constructor(
    server: DriveRpcServer,
    getCommand: () => HelperCommand,
    delays: readonly number[] = restartDelays,
  ) {
    this.#server = server;
    this.#getCommand = getCommand;
    this.#delays = delays;
  }

  get isConnected(): boolean {
    return this.#process !== undefined && this.#hasGreeted;
  }

  noteHello(): void {
    this.#hasGreeted = true;
  }

  start(): void {
    if (this.#process || this.#isStopped) return;
    const { program, args, env } = this.#getCommand();
    const helper = spawn(program, args, { env, stdio: 'pipe', windowsHide: true });
    this.#process = helper;
    const connection = this.#server.attach(helper.stdout, helper.stdin);
    createInterface({ input: helper.stderr }).on('line', (line) => {
      if (line) console.info('[nativeDrive] helper:', line.slice(0, 500));
    });
    // Both `error` and `exit` can come for the same process. Only the first one counts, or a
    // single failure would schedule two restarts.
    let hasEnded = false;
    const end = (reason: unknown) => {
      if (hasEnded) return;
      hasEnded = true;
      connection.close();
      this.#process = undefined;
      this.#hasGreeted = false;
      if (!this.#isStopped) this.#startAgain(reason);
    };
    helper.on('error', (error) => end(messageOf(error))).on('exit', end);
  }

  /** Lets the program disconnect its folder. One that does not is ended. */
  async stop(): Promise<void> {
    // Set before the process is asked to end, because its `exit` handler would otherwise schedule
    // a restart.
    this.#isStopped = true;
    clearTimeout(this.#restart);
    const helper = this.#process;
    if (!helper?.pid) return;
    const ended = once(helper, 'exit');
    // The end of its input is the signal to finish. The wait for `exit` is set up beforehand, so
    // that a quick end is not missed.
    helper.stdin?.end();
    await withinTime(ended, longestEnd, 'The helper did not end.').catch(() => helper.kill('SIGKILL'));
  }

  #startAgain(reason: unknown): void {
    console.warn('[nativeDrive] Explorer drive helper exited', reason);
    const now = Date.now();
    this.#restarts = this.#restarts.filter((time) => now - time < counted);
    if (this.#restarts.length >= mostRestarts) return;
    // With the default delays, a helper that keeps failing at once is restarted after 1, 5, 15, 60
    // and 60 seconds; the sixth end within ten minutes leaves it down.
    const delay = this.#delays[this.#restarts.length] ?? this.#delays.at(-1);
    this.#restarts.push(now);
    this.#restart = setTimeout(() => this.start(), delay).unref();
  }
}
