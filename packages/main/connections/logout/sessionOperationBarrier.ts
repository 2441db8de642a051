import type { RequestRegistry } from '@corvane/shell';
import { answerUntil, RequestEnd } from './requestCalls.ts';

/** Requests that must get through while a logout runs. */
const logoutChannels = new Set(['session:logout', 'account-auth:logout']);

/** What those hear who come too late, and those who were under way. */
const reasons = {
  logout: { refused: 'Logout is in progress. Please wait.', stopped: 'Stopped because you signed out.' },
  exit: { refused: 'Corvane is closing.', stopped: 'Stopped because Corvane was closed.' },
};

/** A request of the window that is being answered. */
interface RequestUnderWay {
  readonly channel: string;
  readonly ended: Promise<void>;
}

/** Admits work until a logout or the end of the program begins, which then waits for what was admitted before. */
export class SessionOperationBarrier {
  /** Raised by each logout, so that work which outlives its request can tell that one has begun since. */
  generation = 0;
  #reason: keyof typeof reasons | undefined;
  readonly #pending = new Set<Promise<unknown>>();
  readonly #requests = new Map<RequestUnderWay, RequestEnd>();
  /** The pending work that waits for work with an owner. */
  readonly #owned = new WeakSet<Promise<unknown>>();

  /** Whether new work is refused. */
  get closing(): boolean {
    return this.#reason !== undefined;
  }

  /** The window's requests under way, but for those that wait for work with an owner. */
  get requests(): readonly RequestUnderWay[] {
    return [...this.#requests.keys()];
  }

  /**
   * Runs every handler that is registered from now on as admitted work, the logout's own excepted. As soon as the
   * barrier closes, its calls to AWS are refused, unless the channel `hasOwner`, who ends the work that it waits for.
   */
  install(ipc: RequestRegistry, hasOwner: (channel: string) => boolean = () => false): void {
    const register = ipc.handle;
    ipc.handle = (channel, handler) =>
      register(channel, (event, input) => {
        const answer = () => handler(event, input);
        if (logoutChannels.has(channel)) return answer();
        if (!hasOwner(channel)) return this.run(() => this.#answer(channel, answer));
        const running = this.run(answer);
        this.#owned.add(running);
        return running;
      });
  }

  begin(reason: keyof typeof reasons = 'logout'): void {
    this.#reason = reason;
    this.generation += 1;
    for (const end of this.#requests.values()) this.#end(end, reason);
  }

  /** Starts the work and settles as it does, or fails at once while the barrier is closed. */
  run<Result>(work: () => Result | Promise<Result>): Promise<Result> {
    if (this.#reason) return Promise.reject(new Error(reasons[this.#reason].refused));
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

  /**
   * Somebody has signed in or out. Requests that work for somebody else end. No logout waits any more for those that wait
   * for work with an owner: they are those of an earlier sign-in.
   */
  onSignInChanged(): void {
    for (const end of this.#requests.values()) end.onSignInChanged();
    for (const running of this.#pending) if (this.#owned.has(running)) this.#pending.delete(running);
  }

  end(): void {
    this.#reason = undefined;
  }

  async #answer(channel: string, answer: () => unknown): Promise<unknown> {
    const ended = Promise.withResolvers<void>();
    const request = { channel, ended: ended.promise };
    const end = new RequestEnd();
    // The barrier may have closed since the request was admitted.
    if (this.#reason) this.#end(end, this.#reason);
    this.#requests.set(request, end);
    try {
      return await answerUntil(end, answer);
    } finally {
      // What it has left running is not its own any more.
      this.#requests.delete(request);
      ended.resolve();
    }
  }

  #end(request: RequestEnd, reason: keyof typeof reasons): void {
    request.end(Object.assign(new Error(reasons[reason].stopped), { name: 'AbortError' }));
  }
}
