import type { AuthCheck } from '@corvane/bridge/sign-in/authDoctor.ts';
import { findConnectionCause } from './connectionCauses.ts';
import { aboutClock } from './credentialCauses.ts';
import { findRefusalCause } from './refusal.ts';

/** Nothing more is known of where it came from: perhaps from a server that nobody is signed in to. */
const circumstances = {
  remedy: { giveKeys: 'Enter', renew: 'Sign in again.' },
  way: { server: 'the server' },
};

/** Explains an error that the user has seen, unless what was examined just now explains it already. */
export function explainLastError(message: string | undefined, examined: readonly AuthCheck[]): AuthCheck[] {
  if (!message) return [];
  const check = { id: 'last-error', label: 'The error you saw' };
  const failures = examined.filter(({ status }) => status === 'fail');
  const cause = findRefusalCause(message, circumstances);
  if (!cause) {
    const summary = 'This message names no cause by itself.';
    return [{ ...check, status: 'info', summary }];
  }
  const isExplained =
    (aboutClock.test(message) && examined.some(({ id, status }) => id === 'clock' && status !== 'skipped')) ||
    (findConnectionCause(message, circumstances.way) && failures.some(({ id }) => isOfNetwork(id))) ||
    failures.some(({ summary }) => summary === cause.summary);
  return isExplained ? [] : [{ ...check, status: 'fail', ...cause }];
}

function isOfNetwork(id: string): boolean {
  return /^(tls-config|system-proxy|reach-)/.test(id);
}
