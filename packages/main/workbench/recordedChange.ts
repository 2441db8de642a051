import type { Answer } from '@corvane/bridge/failure.ts';
import { answerCoded, refuse } from '../requests/answer.ts';
import { activeProfile, type Workbench } from './mutationGuard.ts';

interface Change<Result> {
  /** For the audit log, as in "Create S3 Access Grant". */
  operation: string;
  /** What it is about, for the audit log. */
  resource: unknown;
  /** Whether the user has confirmed it, as the window has sent that. */
  confirm: unknown;
  make: () => Promise<Result>;
  /** What the audit log says of it once it was made. */
  describe?: (result: Result) => { resource: string; detail: string };
}

/** Makes a change that the user has confirmed, unless the active profile is read-only, and writes that into the audit log. */
export async function recordedChange<Result extends object>(
  workbench: Workbench,
  { operation, resource, confirm, make, describe }: Change<Result>,
): Promise<Answer<Result>> {
  const profile = activeProfile(workbench);
  const check = workbench.profiles.check(profile, operation, profile);
  if (!check.allowed) return { success: false, ...check };
  if (confirm !== true) return refuse('Explicit confirmation is required');
  const answer = await answerCoded('AWS gave no reason.', make);
  const entry = { profile, operation, resource: String(resource ?? '') };
  workbench.audit.append(
    answer.success
      ? { ...entry, status: 'success', ...describe?.(answer) }
      : { ...entry, status: 'failed', detail: answer.error },
  );
  return answer;
}
