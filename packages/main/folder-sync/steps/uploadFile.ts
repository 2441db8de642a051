import type { PlannedUpload } from '../plan/planPush.ts';
import type { InConflict, RunScope, StepControl, Synced } from './step.ts';

/** Brings a file to the bucket, unless its object was changed by somebody else or holds the same bytes. */
export function uploadFile(
  _scope: RunScope,
  _upload: PlannedUpload,
  _control: StepControl,
): Promise<Synced | InConflict> {
  throw new Error('To be built');
}
