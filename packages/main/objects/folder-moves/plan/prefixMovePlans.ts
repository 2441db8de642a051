import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { PrefixMovePlan } from '@corvane/bridge/objects/folderMovePlan.ts';
import { newId } from '../../../requests/newId.ts';

interface KeptPlan {
  plan: PrefixMovePlan;
  owner: Owner;
  expires: number;
}

/** How long a plan can be used, in milliseconds: by then the folder may look different. */
const lifetime = 15 * 60_000;

/** What the user is looking over, until it is started. */
export class PrefixMovePlans {
  readonly #kept = new Map<string, KeptPlan>();

  add(planned: Omit<PrefixMovePlan, 'id'>, owner: Owner): PrefixMovePlan {
    const now = Date.now();
    for (const [id, { expires }] of this.#kept) if (expires < now) this.#kept.delete(id);
    const plan = { ...planned, id: newId('mvplan') };
    this.#kept.set(plan.id, { plan, owner, expires: now + lifetime });
    return plan;
  }

  /** Fails when there is none of that name, or no longer. */
  require(id: string): KeptPlan {
    const kept = this.#kept.get(id);
    if (!kept || kept.expires < Date.now())
      throw new Error('The move review expired. Review the folder again.');
    return kept;
  }

  remove(id: string): void {
    this.#kept.delete(id);
  }
}
