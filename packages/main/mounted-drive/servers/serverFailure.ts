/*
 * Turns a failed rclone run into one sentence for the user, by matching its error output against a
 * list of patterns. What no pattern knows is left to reasonOf.
 */
import type { FinishedProgram } from '../../code-runner/index.ts';
import { reasonOf } from '../rclone/runRclone.ts';

/** What rclone says, and what stands for it. */
const sentences: readonly [RegExp, (label: string) => string][] = [
  [
    /unable to authenticate|401 Unauthorized|530 |Login (incorrect|failed)/i,
    (label) => `${label} has refused the user name, the password or the key.`,
  ],
  [/knownhosts: key/, (label) => `${label} shows another key than it did a moment ago. Try again.`],
  [/x509: |certificate/i, (label) => `The certificate of ${label} is not trusted by this computer.`],
  [/no such host/, (label) => `There is no server with the name ${label}.`],
  [
    /connection refused|i\/o timeout|timed out|no route to host|unreachable/i,
    (label) => `${label} does not answer.`,
  ],
  [/directory not found|no such file/i, (label) => `There is no such folder on ${label}.`],
];

/** Why a server could not be read, for the user. */
export function explainServerFailure(run: FinishedProgram, label: string): string {
  // Comes first, as a run that was stopped for its time may have written nothing to match.
  if (run.outcome === 'timed-out') return `${label} does not answer.`;
  // The first match wins: output with both "530 " and "no such file" is told as a refused login.
  const sentence = sentences.find(([pattern]) => pattern.test(run.stderr))?.[1];
  return sentence?.(label) ?? reasonOf(run);
}
