/*
 * Finds the statements of a policy that allow everybody something, and words a warning for each. A
 * statement has to pass `publicPrincipal` and have the Effect 'Allow'; then `allows` compares its
 * actions with the `writing` group and, failing that, with `reading`. A text that does not parse
 * gives no warnings.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { isRecord } from '../../answers/isRecord.ts';
import { wildcardPattern } from '../../text/wildcardPattern.ts';
import { listOf, textsOf } from './listOf.ts';

type Statement = Record<string, unknown>;

/**
 * `start` recognizes actions by how they are written, while `names` are samples for wildcards to
 * match: `s3:P*` fails `start` but covers `s3:PutObject`.
 */
const writing = {
  start: /^s3:(put|delete|restore|replicate|abort|bypass|create|update)/i,
  names: [
    's3:PutObject',
    's3:DeleteObject',
    's3:DeleteObjectVersion',
    's3:PutObjectAcl',
    's3:PutBucketPolicy',
    's3:DeleteBucket',
    's3:RestoreObject',
  ],
};
const reading = { start: /^s3:(get|list)/i, names: ['s3:GetObject', 's3:GetObjectVersion', 's3:ListBucket'] };

/** Tells for each statement of a policy that lets everybody in what they may do. */
export function publicStatementWarnings(text: string): string[] {
  let policy: { Statement?: unknown } | null;
  try {
    policy = JSON.parse(text);
  } catch {
    return [];
  }
  return listOf(policy?.Statement).flatMap((value, index) => {
    // A null entry becomes an empty statement, so the numbers of those after it still fit.
    const statement = (value ?? {}) as Statement;
    const everybody = publicPrincipal(statement);
    if (statement.Effect !== 'Allow' || !everybody) return [];
    const label = statement.Sid
      ? `Statement "${visibleName(String(statement.Sid))}"`
      : `Statement ${index + 1}`;
    const audience =
      Object.keys(statement.Condition ?? {}).length > 0
        ? 'any principal that meets its Condition'
        : 'anyone on the internet';
    // Has to come before reading: `s3:*` allows both, and only the first match is told.
    if (allows(statement, writing))
      return [`${label} lets ${audience} write, overwrite or delete data (${everybody}).`];
    if (allows(statement, reading)) return [`${label} lets ${audience} read or list objects (${everybody}).`];
    return [];
  });
}

/** How a statement means everybody, if it does. */
function publicPrincipal({ Principal, NotPrincipal }: Statement): string | undefined {
  // Only a bare principal or its `AWS` entry counts, so `{ Service: '*' }` does not.
  if (listOf(isRecord(Principal) ? Principal.AWS : Principal).includes('*')) return 'Principal "*"';
  // All but those that it names, also those without an account.
  return NotPrincipal ? 'NotPrincipal' : undefined;
}

function allows({ Action, NotAction }: Statement, { start, names }: typeof writing): boolean {
  const includes = (actions: unknown, name: string) =>
    textsOf(actions).some((action) => wildcardPattern(action, true).test(name));
  // `NotAction` allows whatever it does not cover, so one sample name left uncovered is enough.
  if (NotAction) return names.some((name) => !includes(NotAction, name));
  return textsOf(Action).some((action) => start.test(action)) || names.some((name) => includes(Action, name));
}
