import { ask, request } from '../declare.ts';
import type { Failure } from '../failure.ts';
import type { ProfileGuard } from './profileGuard.ts';

/** How the signed-in profile is guarded. */
export interface ProfileGuardReply {
  success: true;
  /** "active profile" when the profile has no name. */
  profile: string;
  guard: ProfileGuard;
}

/** Read-only profiles, the log of changes, and taking them back. */
export const guardrailRequests = {
  zavuGuardGet: ask<ProfileGuardReply>('zavu:guard:get', 'reads'),
  /** Makes a profile read-only, which also ends an unlock, or lets it change things again. */
  zavuGuardSet: request<
    { profile: string; readOnly: boolean },
    { success: true; guard: ProfileGuard } | Failure
  >('zavu:guard:set', 'reads'),
  /** Lets changes through for some minutes, 60 at most. */
  zavuGuardUnlock: request<
    { profile: string; minutes: number },
    { success: true; guard: ProfileGuard } | Failure
  >('zavu:guard:unlock', 'reads'),
  zavuAuditList: request('zavu:audit:list', 'reads'),
  zavuAuditExport: request('zavu:audit:export', 'reads'),
  zavuUndoList: request('zavu:undo:list', 'reads'),
  zavuUndoApply: request('zavu:undo:apply', 'checked'),
};
