import { isReadOnlyGuard, type ProfileGuard } from '@corvane/bridge/workbench/profileGuard.ts';
import type { AuditLog } from './auditLog.ts';

type MutationCheck = { allowed: true } | { allowed: false; code: 'READ_ONLY_PROFILE'; error: string };

/** Where the guards are kept, by the profile's name. */
interface GuardStore {
  read(): Record<string, ProfileGuard>;
  write(guards: Record<string, ProfileGuard>): void;
}

const production = /(^|[^a-z])prod(uction)?($|[^a-z])/i;

/** The profiles that the user has made read-only. */
export class ReadOnlyProfiles {
  readonly #store: GuardStore;
  readonly #audit: AuditLog;

  constructor(store: GuardStore, audit: AuditLog) {
    this.#store = store;
    this.#audit = audit;
  }

  /** The guard as it is in force. */
  get(profile: string): ProfileGuard {
    const guards = this.#store.read();
    const stored = Object.hasOwn(guards, profile) ? guards[profile] : undefined;
    if (!stored || (!stored.explicit && production.test(profile))) return { readOnly: false };
    return stored;
  }

  /** The guards in force, by the profiles' names. */
  list(): Record<string, ProfileGuard> {
    const guards = Object.keys(this.#store.read()).map((profile) => [profile, this.get(profile)] as const);
    return Object.fromEntries(guards.filter(([, { readOnly }]) => readOnly));
  }

  setReadOnly(profile: string, readOnly: boolean): ProfileGuard {
    return this.#save(profile, readOnly ? { readOnly, explicit: true } : { readOnly });
  }

  /** Lets changes through for 1 to 60 minutes. */
  unlock(profile: string, minutes: number): ProfileGuard {
    const bounded = Math.min(60, Math.max(1, minutes || 1));
    return this.#save(profile, { ...this.get(profile), unlockedUntil: Date.now() + bounded * 60_000 });
  }

  /** Whether a profile's writes are refused now. */
  blocks(profile: string): boolean {
    return isReadOnlyGuard({ guard: this.get(profile) });
  }

  /** Decides on one change; a refusal is written to the audit log. */
  check(profile: string, operation: string, resource: string): MutationCheck {
    if (!this.blocks(profile)) return { allowed: true };
    const error = `“${profile}” is read-only in Corvane. Turn read-only off in Operate → Guardrails, then try again.`;
    this.#audit.append({ profile, operation, resource, status: 'blocked', detail: error });
    return { allowed: false, code: 'READ_ONLY_PROFILE', error };
  }

  #save(profile: string, guard: ProfileGuard): ProfileGuard {
    this.#store.write({ ...this.#store.read(), [profile]: guard });
    return guard;
  }
}
