import { randomUUID } from 'node:crypto';
import type { PrivateIndexPlanSummary } from '@corvane/bridge/local-index/privateSearch.ts';
import { holdClient, type SignedIn } from '../../connections/index.ts';
import { requireInput } from '../../requests/inputs.ts';
import { type Candidate, listCandidates } from './listCandidates.ts';

/** In milliseconds. */
const lifetime = 15 * 60_000;

export interface IndexPlan {
  id: string;
  /** The account that it was made for. */
  scope: string;
  bucket: string;
  prefix: string;
  candidates: Candidate[];
  complete: boolean;
  createdAt: number;
}

/** What is to be indexed, as the user has seen it. Each plan serves once, and not for long. */
export class IndexPlans {
  readonly #signedIn: SignedIn;
  readonly #plans = new Map<string, IndexPlan>();

  constructor(signedIn: SignedIn) {
    this.#signedIn = signedIn;
  }

  async make(place: Pick<IndexPlan, 'scope' | 'bucket' | 'prefix'>): Promise<PrivateIndexPlanSummary> {
    const { candidates, ...found } = await listCandidates(
      holdClient(this.#signedIn),
      place.bucket,
      place.prefix,
    );
    const { complete } = found;
    const plan = { ...place, id: randomUUID(), candidates, complete, createdAt: Date.now() };
    for (const { id } of [...this.#plans.values()].filter(isOutdated)) this.#plans.delete(id);
    this.#plans.set(plan.id, plan);
    const expiresAt = new Date(plan.createdAt + lifetime).toISOString();
    return { ...found, id: plan.id, objectCount: candidates.length, expiresAt };
  }

  /** Hands out a plan that can be carried out now, and forgets it. */
  take(id: string, scope: string): IndexPlan {
    const plan = this.#plans.get(id);
    requireInput(plan && !isOutdated(plan), 'Index plan expired; create a new plan');
    requireInput(plan.scope === scope, 'The active account changed after this plan was created');
    requireInput(plan.complete, 'A capped plan cannot build a trustworthy index; narrow the prefix');
    this.#plans.delete(id);
    return plan;
  }
}

function isOutdated({ createdAt }: IndexPlan): boolean {
  return Date.now() - createdAt > lifetime;
}
