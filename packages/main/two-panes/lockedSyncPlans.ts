import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { SyncAction, SyncMode, SyncRow } from '@corvane/bridge/two-panes/localSync.ts';

/** A local folder, by its real path, or a place in a bucket. */
export type SyncLocation = { kind: 'local'; path: string } | { kind: 's3'; bucket: string; prefix: string };

/** What the user reviews: only this happens, and only under the sign-in that it was made with. */
export interface LockedSyncPlan extends Record<SyncMode, SyncAction[]> {
  id: string;
  owner: Owner;
  /** Milliseconds since the epoch. */
  createdAt: number;
  /** Both sides were looked at completely. */
  safeToApply: boolean;
  source: SyncLocation;
  target: SyncLocation;
  rows: SyncRow[];
  /** The files below the folder that a sync was receiving then, or had left when it was killed. */
  parts: string[];
}

/** How long a plan can be run, in milliseconds. */
export const planLifetime = 15 * 60_000;

/** The plans that can be run, each once. They end with the program. */
export class LockedPlans<Plan extends Pick<LockedSyncPlan, 'id' | 'createdAt'>> {
  readonly #plans = new Map<string, Plan>();

  /** Keeps a plan, and forgets those that are too old by now. */
  add(plan: Plan): void {
    this.#plans.set(plan.id, plan);
    for (const id of this.#plans.keys()) if (!this.find(id)) this.#plans.delete(id);
  }

  find(id: string): Plan | undefined {
    const plan = this.#plans.get(id);
    return plan && Date.now() - plan.createdAt <= planLifetime ? plan : undefined;
  }

  /** Forgets a plan that is about to run: it never will again. */
  remove(id: string): void {
    this.#plans.delete(id);
  }
}
