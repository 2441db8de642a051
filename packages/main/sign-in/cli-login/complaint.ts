import type { FinishedProgram } from '../../code-runner/index.ts';

/** Why a run of the AWS CLI failed: in its own words where it has some. What it prints as a result is left out. */
export function complaintOf({ outcome, stderr, code }: FinishedProgram, what: string): string {
  switch (outcome) {
    case 'timed-out':
      return `${what} timed out. Please try again.`;
    case 'too-much-output':
      return `${what} exceeded its output limit. Please try again.`;
    case 'stopped':
      return `${what} was cancelled.`;
    case 'not-started':
      return `AWS CLI could not be started (${code}).`;
    default:
      return stderr.trim() || `${what} exited with code ${code}`;
  }
}
