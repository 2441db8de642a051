import { guardrailRequests } from '@corvane/bridge/workbench/guardrails.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answer } from '../requests/answer.ts';
import { registerHandler } from '../requests/bridge.ts';
import { isRecord } from '../requests/isRecord.ts';
import { activeProfile, type Workbench } from './mutationGuard.ts';

/**
 * Tells the window whether the signed-in profile is read-only, so that it offers no change that would be refused, makes
 * it so, and lets changes through for some time.
 */
export function registerProfileGuard(
  requests: RequestRegistry,
  workbench: Pick<Workbench, 'profiles' | 'getProfileName'>,
): void {
  registerHandler(
    requests,
    guardrailRequests.zavuGuardGet,
  )(() => {
    const profile = activeProfile(workbench);
    return { success: true, profile, guard: workbench.profiles.get(profile) };
  });
  registerHandler(
    requests,
    guardrailRequests.zavuGuardSet,
  )((input) =>
    answer('The profile could not be changed.', () => {
      const { profile, readOnly }: Record<string, unknown> = isRecord(input) ? input : {};
      if (typeof profile !== 'string' || !profile) throw new Error('Profile name is required.');
      if (typeof readOnly !== 'boolean') throw new Error('Read-only must be on or off.');
      return { guard: workbench.profiles.setReadOnly(profile, readOnly) };
    }),
  );
  registerHandler(
    requests,
    guardrailRequests.zavuGuardUnlock,
  )((input) =>
    answer('The profile could not be unlocked.', () => {
      const { profile, minutes }: Record<string, unknown> = isRecord(input) ? input : {};
      if (typeof profile !== 'string' || !profile) throw new Error('Profile name is required.');
      if (typeof minutes !== 'number' || !(minutes > 0))
        throw new Error('Minutes must be a positive number.');
      return { guard: workbench.profiles.unlock(profile, minutes) };
    }),
  );
}
