import { isRecord } from '../../requests/isRecord.ts';

/** A statement of a policy that may deny something. */
interface PolicyDenial {
  /** Its name, or else its number. */
  statement: string;
  /** It holds for some users only, or under conditions. */
  isLimited: boolean;
}

interface Attempt {
  /** Such as "s3:GetObject". */
  action: string;
  /** An ARN. */
  resource: string;
}

/** The statements of a bucket's policy that deny an action on a resource. */
export function findDenials(policy: string, { action, resource }: Attempt): PolicyDenial[] {
  const { Statement } = JSON.parse(policy) as { Statement?: unknown };
  return [Statement].flat().flatMap((statement, index) => {
    if (!isRecord(statement) || statement.Effect !== 'Deny') return [];
    const { Sid, Action, NotAction, Resource, NotResource, Principal, Condition } = statement;
    const isMeant =
      (NotAction === undefined ? fits(Action, action) : !fits(NotAction, action)) &&
      (NotResource === undefined ? fits(Resource, resource) : !fits(NotResource, resource));
    if (!isMeant) return [];
    const isForAll = fits(isRecord(Principal) ? Principal.AWS : Principal, '*');
    return [{ statement: Sid ? `“${Sid}”` : `number ${index + 1}`, isLimited: !isForAll || !!Condition }];
  });
}

/** Whether one of the patterns, in which "*" and "?" stand for any letters, stands for the whole name. */
function fits(patterns: unknown, name: string): boolean {
  return [patterns].flat().some((pattern) => {
    const escaped = String(pattern).replace(/[.+^${}()|[\]\\]/g, '\\$&');
    const expression = escaped.replaceAll('*', '.*').replaceAll('?', '.');
    return new RegExp(`^${expression}$`, 'is').test(name);
  });
}
