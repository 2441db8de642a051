import { isRecord } from '../../answers/isRecord.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { listOf } from './listOf.ts';

/** What can be read of a policy while it is being written. */
interface PolicyStructure {
  /** Why its statements cannot be told. */
  error?: string;
  version?: string;
  id?: string;
  statements: StatementSummary[];
}

export interface StatementSummary {
  sid?: string;
  effect: string;
  hasCondition: boolean;
  /** Whom, what and where it is about: the element's name, such as "NotAction", and all that it names. */
  elements: { name: string; values: string[] }[];
}

/** Reads the structure of a policy's text. */
export function parsePolicyStructure(text: string): PolicyStructure {
  let policy: unknown;
  try {
    policy = JSON.parse(text);
  } catch (error) {
    return { error: messageOf(error, 'Unknown parsing error'), statements: [] };
  }
  if (!isRecord(policy)) return { error: 'Policy must be a JSON object.', statements: [] };
  const { Version, Id, Statement } = policy;
  const read = { ...(typeof Id === 'string' && { id: Id }), statements: [] };
  if (typeof Version !== 'string')
    return { ...read, error: 'Policy must include a \'Version\' field (e.g. "2012-10-17").' };
  const statements = listOf(Statement).map(summarizePolicyStatement);
  return {
    ...read,
    version: Version,
    statements,
    ...(!statements.length && { error: 'Policy must include at least one Statement.' }),
  };
}

function summarizePolicyStatement(value: unknown): StatementSummary {
  const statement = isRecord(value) ? value : {};
  const { Sid, Effect, Condition } = statement;
  return {
    ...(typeof Sid === 'string' && { sid: Sid }),
    effect: typeof Effect === 'string' ? Effect : 'No Effect',
    hasCondition: isRecord(Condition),
    elements: ['Principal', 'Action', 'Resource'].flatMap((name) => {
      const named = [`Not${name}`, name].map((name) => ({ name, values: textsIn(statement[name]) }));
      return named.find(({ values }) => values.length) ?? [];
    }),
  };
}

/** All texts in a value, however they are grouped. */
function textsIn(value: unknown): string[] {
  if (value === undefined || value === null) return [];
  return typeof value === 'object' ? Object.values(value).flatMap(textsIn) : [String(value)];
}
