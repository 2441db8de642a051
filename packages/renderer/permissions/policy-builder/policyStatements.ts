import { parseWholeJson } from '@corvane/bridge/wholeJson.ts';
import { isRecord } from '../../answers/isRecord.ts';
import { listOf } from '../policy-checks/listOf.ts';

/** One statement of a policy, with whatever stands in it. */
export type PolicyStatement = Readonly<Record<string, unknown>>;

/** Whether a text is a policy whose statements can be told apart. An empty one is a policy that has none yet. */
export function canBuildPolicy(text: string): boolean {
  return readPolicy(text) !== undefined;
}

/** The statements of a policy; none of a text that `canBuildPolicy` refuses. */
export function statementsFromPolicyText(text: string): readonly PolicyStatement[] {
  return readPolicy(text)?.statements ?? [];
}

/** The policy with other statements. All else in it stays as it is. */
export function policyTextWithStatements(text: string, statements: readonly PolicyStatement[]): string {
  const { policy } = readPolicy(text)!;
  const isOnlyOne = isRecord(policy.Statement) && statements.length === 1;
  const version = policy.Version === undefined && { Version: '2012-10-17' };
  const Statement = isOnlyOne ? statements[0] : statements;
  return JSON.stringify({ ...version, ...policy, Statement }, null, 2);
}

function readPolicy(text: string) {
  try {
    const policy = text.trim() ? parseWholeJson(text) : {};
    if (!isRecord(policy)) return undefined;
    const statements = listOf(policy.Statement);
    return statements.every(isRecord) ? { policy, statements } : undefined;
  } catch {
    return undefined;
  }
}
