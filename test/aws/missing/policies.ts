/*
 * Judges bucket policies in two ways: whether S3 would accept one that is being put, and what a
 * stored one permits. `refusePolicy` first looks for faults in the text, then asks whether it is
 * public and, only if so, whether the bucket blocks that. `allows` is a separate path, which
 * evaluates a policy for one account, action and resource. Single values and arrays are both valid
 * in policies, so all of them read fields through `listOf`.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import { errorReply } from '../awsError.ts';
import type { AwsRequest } from '../request.ts';
import { blockedBy } from './publicAccess.ts';

type Fields = Record<string, unknown>;

/** Refuses the policies that S3 refuses: moto takes any text. */
export async function refusePolicy(
  request: AwsRequest,
  body: string,
  moto: S3Client,
): Promise<Response | undefined> {
  if (request.operation !== 'PutBucketPolicy') return undefined;
  // This has to come first: `isPublicPolicy` parses the same text without catching errors and
  // reads into each principal, so it depends on the checks made here.
  const message = policyFault(body, request);
  if (message) return errorReply(request, { status: 400, code: 'MalformedPolicy', message });
  return isPublicPolicy(body) ? await blockedBy('BlockPublicPolicy', request, moto) : undefined;
}

/**
 * `Null` stands outside the group, so it takes neither a set prefix nor `IfExists`.
 */
const operator =
  /^((ForAllValues:|ForAnyValue:)?(String(Not)?(Equals(IgnoreCase)?|Like)|(Numeric|Date)((Not)?Equals|(Less|Greater)Than(Equals)?)|Arn(Not)?(Equals|Like)|(Not)?IpAddress|BinaryEquals|Bool)(IfExists)?|Null)$/;

const principals: Record<string, RegExp> = {
  AWS: /^(\*|\d{12}|arn:[\w-]+:(iam|sts)::(\d{12}|cloudfront):.+)$/,
  Service: /\.amazon(aws)?\.com(\.cn)?$/,
  Federated: /^([\w-]+(\.[\w-]+)+|arn:[\w-]+:iam::\d{12}:.+)$/,
  CanonicalUser: /^[0-9a-f]{64}$/,
};

/** What S3 says to a policy that it does not understand. */
function policyFault(text: string, { bucket = '', region = '' }: AwsRequest): string | undefined {
  let policy: Fields;
  try {
    // The throw lands in the catch below, so a JSON array gets the same message as text that does
    // not parse.
    if (!text.trimStart().startsWith('{')) throw new Error();
    policy = JSON.parse(text);
  } catch {
    return "Policies must be valid JSON and the first byte must be '{'";
  }
  // A policy without a version passes, as one of 2008-10-17.
  if (!/^20(08|12)-10-17$/.test(String(policy.Version ?? '2008-10-17')))
    return 'The policy must contain a valid version string';
  if (!policy.Statement) return 'Missing required field Statement';

  // The Region decides how resources must begin: cn-north-1 gives `arn:aws-cn:s3:::`, eu-west-1
  // gives `arn:aws:s3:::`.
  const partition = /^(cn|us-gov)-/.exec(region)?.[1];
  const arn = `arn:aws${partition ? `-${partition}` : ''}:s3:::`;
  const isOfBucket = (resource: unknown) => {
    const [, start, name = ''] = /^(.*:::)([^/]*)/.exec(String(resource)) ?? [];
    const pattern = name.replaceAll('.', '\\.').replaceAll('*', '.*').replaceAll('?', '.');
    return resource === '*' || (start === arn && new RegExp(`^${pattern}$`).test(bucket));
  };
  for (const statement of listOf(policy.Statement) as Fields[]) {
    // `NotPrincipal`, `NotAction` or `NotResource` satisfies the check for the field it negates.
    const partOf = (name: string) => statement[name] ?? statement[`Not${name}`];
    const missing = ['Effect', 'Principal', 'Action', 'Resource'].find((name) => !partOf(name));
    if (missing) return `Missing required field ${missing}`;
    if (!isPrincipal(partOf('Principal'))) return 'Invalid principal in policy';
    if (!listOf(partOf('Action')).every((action) => /^(\*|s3:[\w*?]+)$/i.test(String(action))))
      return 'Policy has invalid action';
    if (!listOf(partOf('Resource')).every(isOfBucket)) return 'Policy has invalid resource';
    const wrong = Object.keys(statement.Condition ?? {}).find((name) => !operator.test(name));
    if (wrong) return `Invalid Condition type : ${wrong}`;
  }
  return undefined;
}

function isPrincipal(principal: unknown): boolean {
  if (typeof principal === 'string') return principal === '*';
  // A kind that `principals` lacks gives `undefined`, which counts as invalid.
  return Object.entries(principal as Fields).every(([kind, names]) =>
    listOf(names).every((name) => principals[kind]?.test(String(name))),
  );
}

/** Whether S3 counts a policy as public: it allows something to everybody, from anywhere. */
export function isPublicPolicy(text: string): boolean {
  const statements = listOf(JSON.parse(text).Statement) as Fields[];
  return statements.some(({ Effect, Principal, NotPrincipal, Condition }) => {
    // `NotPrincipal` leaves out only those it names, so it counts as everybody. Otherwise both
    // `"*"` and `{"AWS": "*"}` do.
    const isForAll = NotPrincipal || [Principal, (Principal as Fields).AWS].flat().includes('*');
    return Effect === 'Allow' && isForAll && !Object.entries(Condition ?? {}).some(isNarrow);
  });
}

/** Whether a condition lets in only whom the owner has chosen. */
function isNarrow([operator, keys]: [string, Fields]): boolean {
  return (
    /^(ForAnyValue:)?(StringEquals|StringLike|ArnEquals|ArnLike|IpAddress)$/.test(operator) &&
    Object.entries(keys).some(
      ([key, values]) =>
        /^(aws:(Source|Principal|userid)|s3:DataAccessPoint)/i.test(key) &&
        listOf(values).every((value) => !/^\*|\/0$/.test(String(value))),
    )
  );
}

/** Whether a bucket's policy lets an account do something with a resource. Conditions are taken to hold. */
export function allows(policy: string, account: string, action: string, resource: string): boolean {
  const fits = (patterns: unknown, text: string) =>
    listOf(patterns).some((pattern) => {
      // The capturing group keeps the wildcards as parts of their own: `s3:Get*` splits into
      // `s3:Get`, `*` and an empty string. So wildcards are translated while everything else is
      // escaped.
      const parts = String(pattern).split(/([*?])/);
      const source = parts.map((part) => ({ '*': '.*', '?': '.' })[part] ?? RegExp.escape(part));
      return new RegExp(`^${source.join('')}$`, 'is').test(text);
    });
  const isMeant = ({ Principal, Action, Resource }: Fields) => {
    // An account is meant by `*`, by its bare number, or by an ARN that contains it, such as
    // `arn:aws:iam::111122223333:root`.
    const names = listOf(Principal === '*' ? '*' : (Principal as Fields | undefined)?.AWS).map(String);
    return (
      names.some((name) => name === '*' || name === account || name.includes(`::${account}:`)) &&
      fits(Action, action) &&
      fits(Resource, `arn:aws:s3:::${resource}`)
    );
  };
  const effects = (listOf(JSON.parse(policy).Statement) as Fields[])
    .filter(isMeant)
    .map(({ Effect }) => Effect);
  // One matching Deny outweighs any number of Allows, and without a matching statement the answer
  // is no.
  return effects.includes('Allow') && !effects.includes('Deny');
}

/**
 * A missing field becomes `[undefined]`, not an empty list, so callers still see one entry.
 */
const listOf = (value: unknown): unknown[] => [value].flat();
