import type { PreserveSet } from '../../preserveSet.ts';
import type { WriteCondition } from '../../writeOnCondition.ts';
import type { PlannedUpload } from '../plan/planPush.ts';
import type { RunScope, StepControl } from './step.ts';

export interface LargeUpload {
  upload: PlannedUpload;
  condition: WriteCondition;
  contentType: string;
  /** What is noted about the content. */
  metadata: Record<string, string>;
  /** What is kept of the object that it replaces. */
  preserve?: PreserveSet | undefined;
}

/** Sends a large file in parts. What was sent before a crash, a pause or a failure is not sent again. Answers the ETag. */
export function uploadInParts(
  _scope: RunScope,
  _upload: LargeUpload,
  _control: StepControl,
): Promise<string | undefined> {
  throw new Error('To be built');
}
