import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { codedError } from '../../errors/codedError.ts';
import { isSameOwner } from '../identity/owner.ts';
import type { SignedIn } from '../session/heldClient.ts';

interface UnderWay {
  owner: Owner | undefined;
  end: AbortController;
  ended: Promise<unknown>;
}

/**
 * Work that ends with the sign-in that it was begun for, and with the program. Its owners extend this by what they run, and
 * keep what is known of each run in a `Run`.
 */
export class SignInRuns<Run extends object> {
  readonly #identity: SignedIn['identity'];
  readonly #underWay = new Map<Run, UnderWay>();

  constructor(identity: SignedIn['identity']) {
    this.#identity = identity;
  }

  /** Those that have not ended. */
  protected get runs(): readonly Run[] {
    return [...this.#underWay.keys()];
  }

  /** Begins a run, and settles as that does. Its signal says why it has to end, for the user. */
  protected begin<Reply>(run: Run, work: (signal: AbortSignal) => Promise<Reply>): Promise<Reply> {
    const owner = this.#identity.currentOwner();
    const end = new AbortController();
    const ended = work(end.signal).finally(() => this.#underWay.delete(run));
    this.#underWay.set(run, { owner, end, ended });
    return ended;
  }

  /** Ends a run because the user wants it, who needs no reason. */
  protected end(run: Run): void {
    this.#underWay.get(run)?.end.abort(stopped('AbortError', ''));
  }

  /** Settles when all runs have. */
  protected async allEnded(): Promise<void> {
    await Promise.allSettled([...this.#underWay.values()].map(({ ended }) => ended));
  }

  stop(): Promise<void> {
    return this.#endAll(signedOut());
  }

  suspend(): Promise<void> {
    return this.#endAll(stopped('AbortError', 'Stopped because Corvane was closed.'));
  }

  isActive(): boolean {
    return this.#underWay.size > 0;
  }

  /** Nobody else's sign-in goes on with a run. */
  onIdentityChanged(): void {
    const current = this.#identity.currentOwner();
    const reason = current
      ? stopped('ConnectionChanged', 'Stopped because you went to another account.')
      : signedOut();
    for (const { owner, end } of this.#underWay.values())
      if (!owner || !isSameOwner(owner, current)) end.abort(reason);
  }

  #endAll(reason: Error): Promise<void> {
    for (const { end } of this.#underWay.values()) end.abort(reason);
    return this.allEnded();
  }
}

const signedOut = () => stopped('NotLoggedIn', 'Stopped because you signed out.');

function stopped(code: string, reason: string): Error {
  return Object.assign(codedError(code, reason), { name: 'AbortError' });
}
