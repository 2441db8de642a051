import { createHash } from 'node:crypto';
import { type AwsRequest, type Match, matches } from './request.ts';

/** What goes wrong with a request, and for which of the matching ones. */
export interface Fault {
  /** How many matching requests go well before; none when left out. */
  after?: number;
  /** How many are hit; all when left out. */
  times?: number;
  /** Hits this share of them only, from 0 to 1: the same ones in each run, also when they come in another order. */
  share?: number;
  /** Another number lets `share` choose other requests. */
  seed?: number;
  /** Milliseconds to wait first, or a promise that holds the request until the test resolves it. */
  delay?: number | Promise<unknown>;
  /** What others do between the request's arrival and its effect. */
  meanwhile?: () => unknown;
  /** Answers with this error in place of AWS: `{ status: 503, code: 'SlowDown' }`. */
  status?: number;
  code?: string;
  message?: string;
  /** Cuts the connection after so many bytes of the request's body: AWS does nothing. 0 is before the request. */
  cutRequestAfter?: number;
  /** Cuts the connection after so many bytes of the reply's body: AWS has done its work. 0 is before the reply. */
  cutReplyAfter?: number;
  /** Keeps the connection that would be cut, but nothing moves on it any more: a computer that slept finds such ones. */
  freeze?: boolean;
  /** Sends the whole object to those who ask for a part of it. */
  ignoreRange?: boolean;
  /** Does what is asked for whatever has become of the object, as some servers do. */
  ignoreConditions?: boolean;
  /** The clock of AWS is so many minutes ahead. What is signed for another time is refused, as AWS does. */
  minutesAhead?: number;
  /** Takes a request for the tags of an object, or for a setting of a bucket, for one for the object or the bucket itself. */
  ignoreQuery?: boolean;
}

interface Rule extends Fault {
  match: Match;
  after: number;
  times: number;
  /** How often each request came, by what it is for. */
  seen: Map<string, number>;
}

/** The faults that tests have ordered. */
export class Faults {
  #rules = new Set<Rule>();

  /** Returns a function that takes the fault back. */
  add(match: Match, fault: Fault): () => void {
    const rule = { after: 0, times: Number.POSITIVE_INFINITY, ...fault, match, seen: new Map() };
    this.#rules.add(rule);
    return () => this.#rules.delete(rule);
  }

  /** The fault that hits this request, if any. */
  next(request: AwsRequest): Fault {
    for (const rule of this.#rules) {
      if (!matches(request, rule.match) || rule.after-- > 0 || !isChosen(request, rule)) continue;
      if (rule.times-- > 0) return rule;
    }
    return {};
  }

  clear(): void {
    this.#rules.clear();
  }
}

/** Draws lots by what a request is for and how often that was asked before. */
function isChosen(request: AwsRequest, { share = 1, seed = 0, seen }: Rule): boolean {
  if (share >= 1) return true;
  const { operation, bucket, key, query } = request;
  const purpose = JSON.stringify([operation, bucket, key, query.partNumber]);
  const count = seen.get(purpose) ?? 0;
  seen.set(purpose, count + 1);
  const lot = createHash('md5').update(`${seed} ${count} ${purpose}`).digest().readUInt32BE();
  return lot < share * 2 ** 32;
}
