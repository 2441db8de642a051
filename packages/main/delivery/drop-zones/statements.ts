import { parseWholeJson } from '@corvane/bridge/wholeJson.ts';
import { codedError } from '../../errors/codedError.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { fitsPattern, fitsSomeBeginningWith } from '../../text/fitsPattern.ts';

/** A bucket's policy, of which only the statements are looked at. */
export interface Policy {
  Version?: unknown;
  Statement: Statement[];
}

export type Statement = Record<string, unknown>;

/** Reads the text of a policy, or none. Fails for one that could not be written back as it was. */
export function readPolicy(text: string | null): Policy {
  if (text === null) return { Statement: [] };
  try {
    const policy = parseWholeJson(text);
    const statements = isRecord(policy) ? [policy.Statement ?? []].flat() : undefined;
    if (statements?.every(isRecord)) return { ...(policy as Statement), Statement: statements };
  } catch {
    // Told below.
  }
  throw codedError(
    'MalformedBucketPolicy',
    "The bucket's existing policy isn't valid JSON. Drop Zones won't overwrite it — fix or clear the bucket policy in the AWS console first.",
  );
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
  const { Action, NotAction, Resource, NotResource } = statement;
  const isReading = (actions: unknown) =>
    listOf(actions).some((action) => fitsPattern('s3:getobject', action.toLowerCase()));
  return (
    isPublic(statement) &&
    (NotAction ? !isReading(NotAction) : isReading(Action)) &&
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

const covers = (pattern: string, beginning: string) =>
  pattern.endsWith('*') && fitsPattern(beginning, pattern);

const listOf = (value: unknown): string[] => [value ?? []].flat().map(String);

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
