import { guardrailRequests } from '@corvane/bridge/workbench/guardrails.ts';
import type { RequestRegistry } from '@corvane/shell';
import { registerHandler } from '../bridge.ts';
import { activeProfile, type Workbench } from './mutationGuard.ts';

/** Tells the window whether the signed-in profile is read-only, so that it offers no change that would be refused. */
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
}
