import { ask, request } from '../declare.ts';
import type { Answer, Done, Failure } from '../failure.ts';
import type { ProfileGuard } from './profileGuard.ts';

/** How the signed-in profile is guarded. */
interface ProfileGuardReply {
  success: true;
  /** "active profile" when the profile has no name. */
  profile: string;
  guard: ProfileGuard;
}

/** Read-only profiles. */
export const guardrailRequests = {
  zavuGuardGet: ask<ProfileGuardReply>('zavu:guard:get', 'reads'),
  /** All profiles that were made read-only, by their names. */
  zavuGuardList: ask<Answer<{ guards: Record<string, ProfileGuard> }>>('zavu:guard:list', 'reads'),
  /**
   * Makes a profile read-only, which also ends an unlock, or lets it change things again. What changes something already goes
   * on; `running` names it.
   */
  zavuGuardSet: request<
    { profile: string; readOnly: boolean },
    { success: true; guard: ProfileGuard; running?: string[] } | Failure
  >('zavu:guard:set', 'reads'),
  /** Begins a new record of the read-only profiles where the one there is cannot be read. */
  zavuGuardReset: ask<Done>('zavu:guard:reset', 'reads'),
  /** Lets changes through for some minutes, 60 at most. */
  zavuGuardUnlock: request<
    { profile: string; minutes: number },
    { success: true; guard: ProfileGuard } | Failure
  >('zavu:guard:unlock', 'reads'),
};
