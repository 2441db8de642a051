import { randomUUID } from 'node:crypto';
import { type AgentApproval, agentEvents, type SettledApproval } from '@corvane/bridge/agents/requests.ts';
import type { Page } from '@corvane/shell';
import { codedError } from '../errors/codedError.ts';
import { push } from '../requests/bridge.ts';

type Outcome = SettledApproval['outcome'];

/** In milliseconds: whoever has not answered by then is not there. */
export const longestWait = 120_000;
const mostWaiting = 10;

/** Why nothing was changed, for the agent. */
const refusals: Record<Exclude<Outcome, 'approved'>, string> = {
  denied: 'The user has said no. Nothing was changed.',
  cancelled: 'The change was withdrawn before the user had decided. Nothing was changed.',
  timeout: 'The user did not answer within two minutes. Nothing was changed.',
  unavailable: 'No window of Corvane is open in which the user could decide. Nothing was changed.',
};

interface Waiting {
  approval: AgentApproval;
  settle: (outcome: Outcome) => void;
}

/** The changes that wait for the user's word. */
export class Approvals {
  readonly #waiting = new Map<string, Waiting>();
  /** The page of the window, while the user can see it. */
  readonly #getPage: () => Pick<Page, 'send'> | undefined;
  readonly #wait: number;

  constructor(getPage: () => Pick<Page, 'send'> | undefined, wait = longestWait) {
    this.#getPage = getPage;
    this.#wait = wait;
  }

  list(): AgentApproval[] {
    return [...this.#waiting.values()].map(({ approval }) => approval);
  }

  /** Returns once the user has agreed, and fails in any other case. What he agrees to is just what is given here. */
  async ask(change: Omit<AgentApproval, 'id' | 'expiresAt'>, signal: AbortSignal): Promise<void> {
    if (this.#waiting.size >= mostWaiting)
      throw codedError('TooManyRequests', 'Too many changes wait for the user already. Try again later.');
    const id = randomUUID();
    const { promise, resolve: settle } = Promise.withResolvers<Outcome>();
    const approval = { ...change, id, expiresAt: Date.now() + this.#wait };
    const page = this.#getPage();
    const cancel = () => settle('cancelled');
    const timer = setTimeout(() => settle('timeout'), this.#wait);
    if (!page) settle('unavailable');
    else if (signal.aborted) cancel();
    else {
      signal.addEventListener('abort', cancel);
      this.#waiting.set(id, { approval, settle });
      push(page, agentEvents.onMcpApprovalRequested, approval);
    }
    const outcome = await promise;
    clearTimeout(timer);
    signal.removeEventListener('abort', cancel);
    this.#waiting.delete(id);
    push(this.#getPage(), agentEvents.onMcpApprovalSettled, { id, outcome });
    if (outcome !== 'approved') throw codedError('NotApproved', refusals[outcome]);
  }

  /** Answers whether the change still waited. */
  respond(id: string, approved: boolean): boolean {
    const waiting = this.#waiting.get(id);
    waiting?.settle(approved ? 'approved' : 'denied');
    return waiting !== undefined;
  }

  refuseAll(outcome: Exclude<Outcome, 'approved'> = 'cancelled'): void {
    for (const { settle } of this.#waiting.values()) settle(outcome);
  }
}
