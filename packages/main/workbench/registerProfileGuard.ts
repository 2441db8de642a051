import { guardrailRequests } from '@corvane/bridge/workbench/guardrails.ts';
import type { RequestRegistry } from '@corvane/shell';
import { registerHandler } from '../bridge.ts';
import type { MutationGuardOptions } from './mutationGuard.ts';

/** Tells the window whether the signed-in profile is read-only, so that it offers no change that would be refused. */
export function registerProfileGuard(
  requests: RequestRegistry,
  { profiles, getProfileName }: Pick<MutationGuardOptions, 'profiles' | 'getProfileName'>,
): void {
  registerHandler(
    requests,
    guardrailRequests.zavuGuardGet,
  )(() => {
    const profile = getProfileName() || 'active profile';
    return { success: true, profile, guard: profiles.get(profile) };
  });
}
