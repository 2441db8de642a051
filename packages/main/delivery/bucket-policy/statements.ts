import { parseWholeJson } from '@corvane/bridge/wholeJson.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { fitsPattern, fitsSomeBeginningWith } from '../../text/fitsPattern.ts';

/** A bucket's policy, of which only the statements are looked at. */
export interface Policy {
  Version?: unknown;
  Statement: Statement[];
}

export type Statement = Record<string, unknown>;

/** The policy in a text, or one without statements for `null`. Nothing for one that could not be written back as it was. */
export function parsePolicy(text: string | null): Policy | undefined {
  if (text === null) return { Statement: [] };
  try {
    const policy = parseWholeJson(text);
    const statements = isRecord(policy) ? [policy.Statement ?? []].flat() : undefined;
    return statements?.every(isRecord) ? { ...(policy as Statement), Statement: statements } : undefined;
  } catch {
    return undefined;
  }
}

/** What users find a statement by: its name, or else its number. */
export function nameOf(statement: Statement, { Statement: all }: Policy): string {
  return statement.Sid ? `“${statement.Sid}”` : `number ${all.indexOf(statement) + 1}`;
}

/** Whether a statement allows something to everybody, as S3 judges it: not if a condition picks out some. */
export function isPublic({ Effect, Principal, NotPrincipal, Condition }: Statement): boolean {
  const isForAll = !!NotPrincipal || listOf(isRecord(Principal) ? Principal.AWS : Principal).includes('*');
  return Effect === 'Allow' && isForAll && !(isRecord(Condition) && Object.entries(Condition).some(picksOut));
}

/** Whether a statement lets everybody read something of what begins with this ARN. */
export function opens(statement: Statement, beginning: string): boolean {
  const { Resource, NotResource } = statement;
  return (
    isPublic(statement) &&
    isAboutReading(statement) &&
    (NotResource
      ? !listOf(NotResource).some((pattern) => covers(pattern, beginning))
      : listOf(Resource).some((pattern) => fitsSomeBeginningWith(beginning, pattern)))
  );
}

/** Whether a statement lets everybody read all that begins with this ARN, whatever the circumstances. */
export function opensAll(statement: Statement, beginning: string): boolean {
  const { Condition, NotAction, NotPrincipal, Resource } = statement;
  const isPlain = !NotAction && !NotPrincipal && !Object.keys(Condition ?? {}).length;
  return (
    isPlain && opens(statement, beginning) && listOf(Resource).some((pattern) => covers(pattern, beginning))
  );
}

/** Whether a statement allows or denies to read objects. */
export function isAboutReading({ Action, NotAction }: Statement): boolean {
  const namesIt = (actions: unknown) =>
    listOf(actions).some((action) => fitsPattern('s3:getobject', action.toLowerCase()));
  return NotAction ? !namesIt(NotAction) : namesIt(Action);
}

/** Whether a pattern stands for all that begins with this ARN. */
export const covers = (pattern: string, beginning: string) =>
  pattern.endsWith('*') && fitsPattern(beginning, pattern);

/** What a policy names, one or many. */
export const listOf = (value: unknown): string[] => [value ?? []].flat().map(String);

const choosingOperator =
  /^(ForAnyValue:)?(StringEquals(IgnoreCase)?|StringLike|ArnEquals|ArnLike|IpAddress)$/;
const choosingKey = /^(aws:(Source(Ip|Arn|Vpce?|Owner|Account)|Principal\w+|userid)|s3:DataAccessPoint\w+)$/i;

/** Whether a condition lets in only whom the owner has chosen. Any page can be named as the one that links here. */
function picksOut([operator, keys]: [string, unknown]): boolean {
  return (
    choosingOperator.test(operator) &&
    isRecord(keys) &&
    Object.entries(keys).some(
      ([key, values]) => choosingKey.test(key) && listOf(values).every((value) => !/^\*|\/0$/.test(value)),
    )
  );
}
