import { codeRunnerRequests } from '@corvane/bridge/code-runner/requests.ts';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { type BackgroundOwner, isSameOwner, type RunningWork } from '../../connections/index.ts';

interface Run {
  owner: Owner | undefined;
  end: AbortController;
  /** Something runs, and not only its review is open. */
  isApproved: boolean;
}

/** What a run gets: the signal that ends it, and what it calls once the user has approved it. */
export interface RunHandle {
  signal: AbortSignal;
  onApproved(): void;
}

/** All that is being reviewed or runs. It ends with the sign-in that it works for, and with the program. */
export class RunsUnderWay implements BackgroundOwner {
  readonly name = 'code and AWS CLI runs';
  readonly requests = codeRunnerRequests;
  readonly #runs = new Map<Run, Promise<unknown>>();
  readonly #currentOwner: () => Owner | undefined;

  constructor(currentOwner: () => Owner | undefined) {
    this.#currentOwner = currentOwner;
  }

  async run<Reply>(work: (handle: RunHandle) => Promise<Reply>): Promise<Reply> {
    const run: Run = { owner: this.#currentOwner(), end: new AbortController(), isApproved: false };
    const onApproved = () => {
      run.isApproved = true;
    };
    const running = work({ signal: run.end.signal, onApproved });
    this.#runs.set(run, running);
    try {
      return await running;
    } finally {
      this.#runs.delete(run);
    }
  }

  stop = () => this.#endAll('Stopped because you signed out.');
  suspend = () => this.#endAll('Stopped because Corvane was closed.');
  isActive = () => this.#runs.size > 0;

  onIdentityChanged(): void {
    const owner = this.#currentOwner();
    for (const run of this.#runs.keys())
      if (!run.owner || !isSameOwner(run.owner, owner)) end(run, 'Stopped because you signed out.');
  }

  describeWork(): RunningWork | undefined {
    if (![...this.#runs.keys()].some(({ isApproved }) => isApproved)) return undefined;
    const outcome = 'Code and AWS CLI commands are stopped halfway.';
    const ended = Promise.allSettled(this.#runs.values());
    return { phrase: 'runs of code or AWS CLI commands', rank: 7, outcome, ifLeft: outcome, ended };
  }

  async #endAll(reason: string): Promise<void> {
    for (const run of this.#runs.keys()) end(run, reason);
    await Promise.allSettled(this.#runs.values());
  }
}

function end(run: Run, reason: string): void {
  run.end.abort(Object.assign(new Error(reason), { name: 'AbortError' }));
}
