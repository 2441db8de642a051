/** A function that a bucket's notifications still call, though it may be gone. */
export interface TriggerTargetProblem {
  functionArn: string;
  triggerIds: string[];
  /** "unknown" where AWS does not tell. */
  status: 'missing' | 'unknown';
  error?: string;
}
