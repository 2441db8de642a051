import { loggingServicePrincipal } from '@corvane/bridge/bucket-settings/logging.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { toBucketArn } from '../../s3/bucketArn.ts';
import { fitsPattern } from '../../text/fitsPattern.ts';

/** What may be let in where. */
export interface LogDelivery {
  sourceBucket: string;
  targetBucket: string;
  targetPrefix: string;
  accountId: string;
  /** The part of AWS that both buckets are in. */
  partition: string;
}

/** Lets S3 write the logs of one bucket, of one account, below a prefix. */
export interface DeliveryStatement {
  Sid: string;
  Effect: 'Allow';
  Principal: { Service: string };
  Action: string;
  Resource: string;
  Condition: { ArnLike: { 'aws:SourceArn': string }; StringEquals: { 'aws:SourceAccount': string } };
}

/** The policy of a bucket, of which only the statements are looked at. */
export type BucketPolicy = Record<string, unknown>;

export function buildLoggingDeliveryStatement({
  sourceBucket,
  targetBucket,
  targetPrefix,
  accountId,
  partition,
}: LogDelivery): DeliveryStatement {
  return {
    Sid: `S3ServerAccessLogs${sourceBucket.replace(/[^A-Za-z0-9]/g, '')}`.slice(0, 100),
    Effect: 'Allow',
    Principal: { Service: loggingServicePrincipal },
    Action: 's3:PutObject',
    Resource: `${toBucketArn(targetBucket, partition)}/${targetPrefix}*`,
    Condition: {
      ArnLike: { 'aws:SourceArn': toBucketArn(sourceBucket, partition) },
      StringEquals: { 'aws:SourceAccount': accountId },
    },
  };
}

export function statementsOf(policy: BucketPolicy | null): unknown[] {
  return [policy?.Statement ?? []].flat();
}

/** Whether a statement already allows what the wanted one does. One that is not fully understood does not count. */
export function grantsLogDelivery(statement: unknown, wanted: DeliveryStatement): boolean {
  if (!isRecord(statement) || statement.Effect !== 'Allow') return false;
  if ('NotAction' in statement || 'NotResource' in statement || 'NotPrincipal' in statement) return false;
  const { Principal, Action, Resource, Condition = {} } = statement;
  const folder = wanted.Resource.slice(0, -1);
  return (
    isRecord(Principal) &&
    textsOf(Principal.Service).includes(loggingServicePrincipal) &&
    textsOf(Action).some((pattern) => fitsPattern(wanted.Action, pattern)) &&
    textsOf(Resource).some((pattern) => pattern.endsWith('*') && fitsPattern(folder, pattern)) &&
    isRecord(Condition) &&
    Object.entries(Condition).every(
      ([operator, tests]) =>
        isRecord(tests) &&
        Object.entries(tests).every(([key, values]) => isMet(operator, key, textsOf(values), wanted)),
    )
  );
}

/** Adds the statement behind those that are there, under a name that none of them has. */
export function mergeLoggingDeliveryStatement(
  policy: BucketPolicy | null,
  statement: DeliveryStatement,
): { policy: BucketPolicy; added: DeliveryStatement } {
  const statements = statementsOf(policy);
  const names = new Set(statements.map((other) => isRecord(other) && other.Sid));
  let { Sid } = statement;
  for (let count = 2; names.has(Sid); count++) Sid = `${statement.Sid}${count}`;
  const added = { ...statement, Sid };
  return {
    policy: { ...policy, Version: policy?.Version ?? '2012-10-17', Statement: [...statements, added] },
    added,
  };
}

/** The form in which statements that say the same are equal: S3 may store texts as lists, and lists in another order. */
export function comparable(value: unknown): unknown {
  if (isRecord(value))
    return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, comparable(member)]));
  return [value].flat().sort();
}

function textsOf(value: unknown): string[] {
  return [value].flat().filter((one) => typeof one === 'string');
}

/** Whether a condition holds for the wanted delivery, as far as it can be told. */
function isMet(
  operator: string,
  key: string,
  patterns: string[],
  { Condition: { ArnLike, StringEquals } }: DeliveryStatement,
): boolean {
  let value: string;
  if (key === 'aws:SourceArn' && /^(Arn|String)(Like|Equals)$/.test(operator)) value = ArnLike[key];
  else if (key === 'aws:SourceAccount' && /^String(Like|Equals)$/.test(operator)) value = StringEquals[key];
  else return false;
  // The one operator for which AWS takes "*" and "?" as they are.
  if (operator === 'StringEquals') return patterns.includes(value);
  return patterns.some((pattern) => fitsPattern(value, pattern));
}
