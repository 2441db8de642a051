import { parseWholeJson } from '../wholeJson.ts';

type Statement = Record<string, unknown>;

interface Policy {
  Version: string;
  Statement: Statement[];
}

const version = '2012-10-17';
const name = 'AllowCloudFrontServicePrincipalReadOnly';

/** Lets one distribution read a bucket, and nobody else. */
export function readerPolicy(bucketName: string, distributionArn: string): Policy {
  const [, partition] = distributionArn.split(':');
  const statement = {
    Sid: name,
    Effect: 'Allow',
    Principal: { Service: 'cloudfront.amazonaws.com' },
    Action: 's3:GetObject',
    Resource: `arn:${partition}:s3:::${bucketName}/*`,
    Condition: { StringEquals: { 'AWS:SourceArn': distributionArn } },
  };
  return { Version: version, Statement: [statement] };
}

/** The text of a bucket's policy with the statements of another one at its end. All that is there stays as it is. */
export function withReader(text: string | null, added: Policy): string {
  const policy = (text ? parseWholeJson(text) : {}) as Partial<Policy>;
  const statements = [policy.Statement ?? []].flat();
  const taken = new Set(statements.map(({ Sid }) => Sid));
  const names = [name, ...statements.map((_, index) => `${name}${index + 2}`)];
  const Sid = names.find((each) => !taken.has(each));
  const mine = added.Statement.map((statement) => ({ ...statement, Sid }));
  return JSON.stringify({ Version: version, ...policy, Statement: [...statements, ...mine] }, null, 2);
}
