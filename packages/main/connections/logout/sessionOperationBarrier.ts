import type { RequestRegistry } from '@corvane/shell';

/** Requests that must get through while a logout runs. */
const logoutChannels = new Set(['session:logout', 'account-auth:logout']);

/** Admits work until a logout begins, and lets the logout wait for what was admitted before. */
export class SessionOperationBarrier {
  /** A logout runs: new work is refused. */
  closing = false;
  /** Raised by each logout, so that work which outlives its request can tell that one has begun since. */
  generation = 0;
  readonly #pending = new Set<Promise<unknown>>();

  /** Runs every handler that is registered from now on as admitted work, the logout's own excepted. */
  install(ipc: RequestRegistry): void {
    const register = ipc.handle;
    ipc.handle = (channel, handler) =>
      register(
        channel,
        logoutChannels.has(channel) ? handler : (event, input) => this.run(() => handler(event, input)),
      );
  }

  begin(): void {
    this.closing = true;
    this.generation += 1;
  }

  /** Starts the work and settles as it does, or fails at once while a logout runs. */
  run<Result>(work: () => Result | Promise<Result>): Promise<Result> {
    if (this.closing) return Promise.reject(new Error('Logout is in progress. Please wait.'));
    const running = Promise.resolve().then(work);
    const done = () => this.#pending.delete(running);
    this.#pending.add(running);
    running.then(done, done);
    return running;
  }

  /** Settles once no admitted work is left, that which came while it waited included. */
  async drain(): Promise<void> {
    while (this.#pending.size > 0) await Promise.allSettled(this.#pending);
  }

  end(): void {
    this.closing = false;
  }
}
