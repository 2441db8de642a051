import type { FinishedProgram } from '../../code-runner/index.ts';

/** Why a run of the AWS CLI failed: in its own words where it has some. What it prints as a result is left out. */
export function complaintOf({ outcome, stderr, code, signal }: FinishedProgram, what: string): string {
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
      return stderr.trim() || `${what} exited with code ${code ?? signal}`;
  }
}

export const SESSION_EXPIRED = 'CLI session expired. Reauthenticate this profile.';

/** The message, unless it says that a login has run out: the advice of the AWS CLI would renew another login. */
export function explainExpiry(message: string): string {
  const expired = /\b(session|token)\b.* expired\b/i.test(message);
  return expired ? SESSION_EXPIRED : message;
}
