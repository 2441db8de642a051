import type { PlannedRename } from '../plan/planPush.ts';
import type { RunScope, StepControl, Synced } from './step.ts';

/**
 * Moves an object within the bucket instead of sending its bytes again. Fails, and changes nothing that a later upload and
 * deletion would not put right, when the object is not the one that was synced or the server cannot copy it.
 */
export function renameRemotely(
  _scope: RunScope,
  _rename: PlannedRename,
  _control: StepControl,
): Promise<Synced> {
  throw new Error('To be built');
}
