/*
 * Registers the requests by which the window reads, sets, lists and resets guards and unlocks
 * profiles for a while. What the window sends is checked here before it reaches the profiles,
 * which keep the guards and decide what is blocked. Errors thrown inside answer come back as
 * replies with success false.
 */
import { guardrailRequests } from '@corvane/bridge/workbench/guardrails.ts';
import type { RequestRegistry } from '@corvane/shell';
import type { BackgroundWork } from '../connections/index.ts';
import { answer } from '../requests/answer.ts';
import { registerHandler } from '../requests/bridge.ts';
import { isRecord } from '../requests/isRecord.ts';
import type { KeptWorkbench } from './createWorkbench.ts';
import { activeProfile } from './mutationGuard.ts';

/**
 * Tells the window which profiles are read-only, so that it offers no change that would be refused, makes them so, and lets
 * changes through for some time.
 */
export function registerProfileGuard(
  requests: RequestRegistry,
  workbench: Pick<KeptWorkbench, 'profiles' | 'getProfileName' | 'beginAnew'>,
  work: Pick<BackgroundWork, 'describeWork'>,
): void {
  registerHandler(
    requests,
    guardrailRequests.zavuGuardGet,
  )(() => {
    const profile = activeProfile(workbench);
    // The stored guard may still carry an unlockedUntil that has passed, so this value alone does
    // not tell whether changes are let through.
    return { success: true, profile, guard: workbench.profiles.get(profile) };
  });
  registerHandler(
    requests,
    guardrailRequests.zavuGuardSet,
  )((input) =>
    answer('The profile could not be changed.', () => {
      const { profile, readOnly }: Record<string, unknown> = isRecord(input) ? input : {};
      if (typeof profile !== 'string' || !profile) throw new Error('Profile name is required.');
      // A missing value must not pass for “off”, which would lift the lock.
      if (typeof readOnly !== 'boolean') throw new Error('Read-only must be on or off.');
      const guard = workbench.profiles.setReadOnly(profile, readOnly);
      // Locking refuses new changes but does not end those under way, so the reply names them.
      // Turning read-only off has nothing to report.
      return readOnly ? { guard, running: listChanges(work) } : { guard };
    }),
  );
  registerHandler(
    requests,
    guardrailRequests.zavuGuardList,
  )(() => answer('The profiles could not be read.', () => ({ guards: workbench.profiles.list() })));
  registerHandler(
    requests,
    guardrailRequests.zavuGuardReset,
  )(() =>
    answer('A new record could not be begun.', () => {
      workbench.beginAnew();
      return {};
    }),
  );
  registerHandler(
    requests,
    guardrailRequests.zavuGuardUnlock,
  )((input) =>
    answer('The profile could not be unlocked.', () => {
      const { profile, minutes }: Record<string, unknown> = isRecord(input) ? input : {};
      if (typeof profile !== 'string' || !profile) throw new Error('Profile name is required.');
      // Written as a negation so that NaN is refused too, since no comparison with it holds. What
      // passes is still bounded by unlock: 0.5 becomes 1 minute, 90 becomes 60.
      if (typeof minutes !== 'number' || !(minutes > 0))
        throw new Error('Minutes must be a positive number.');
      return { guard: workbench.profiles.unlock(profile, minutes) };
    }),
  );
}

/** What runs and changes something, which no lock stops: downloads do not, nor does what the window still holds. */
function listChanges(work: Pick<BackgroundWork, 'describeWork'>): string[] {
  const running = work
    .describeWork()
    .filter(({ isInWindow, phrase }) => !isInWindow && phrase !== 'downloads');
  // Two jobs with the same phrase are named once, in the order in which they first appear.
  return [...new Set(running.map(({ phrase }) => phrase))];
}
