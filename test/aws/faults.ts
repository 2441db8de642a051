import { type AwsRequest, type Match, matches } from './request.ts';

/** What goes wrong with a request, and for which of the matching ones. */
export interface Fault {
  /** How many matching requests go well before; none when left out. */
  after?: number;
  /** How many are hit; all when left out. */
  times?: number;
  /** Milliseconds to wait first, or a promise that holds the request until the test resolves it. */
  delay?: number | Promise<unknown>;
  /** Answers with this error in place of AWS: `{ status: 503, code: 'SlowDown' }`. */
  status?: number;
  code?: string;
  message?: string;
  /** Cuts the connection after so many bytes of the request's body: AWS does nothing. 0 is before the request. */
  cutRequestAfter?: number;
  /** Cuts the connection after so many bytes of the reply's body: AWS has done its work. 0 is before the reply. */
  cutReplyAfter?: number;
}

/** The faults that tests have ordered. */
export class Faults {
  #rules = new Set<{ match: Match; fault: Fault; after: number; times: number }>();

  /** Returns a function that takes the fault back. */
  add(match: Match, fault: Fault): () => void {
    const { after = 0, times = Number.POSITIVE_INFINITY } = fault;
    const rule = { match, fault, after, times };
    this.#rules.add(rule);
    return () => this.#rules.delete(rule);
  }

  /** The fault that hits this request, if any. */
  next(request: AwsRequest): Fault {
    for (const rule of this.#rules) {
      if (!matches(request, rule.match) || rule.after-- > 0) continue;
      if (rule.times-- > 0) return rule.fault;
    }
    return {};
  }

  clear(): void {
    this.#rules.clear();
  }
}
