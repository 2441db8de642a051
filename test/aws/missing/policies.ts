import type { S3Client } from '@aws-sdk/client-s3';
import { type AwsError, errorReply } from '../awsError.ts';
import type { AwsRequest } from '../request.ts';
import { blockedBy } from './publicAccess.ts';

interface Statement {
  Effect?: string;
  Principal?: Principal;
  NotPrincipal?: Principal;
  Condition?: Record<string, Record<string, unknown>>;
}
type Principal = string | Record<string, unknown>;

/** Refuses the policies that S3 refuses: moto takes any text. */
export async function refusePolicy(
  request: AwsRequest,
  body: string,
  moto: S3Client,
): Promise<Response | undefined> {
  if (request.operation !== 'PutBucketPolicy') return undefined;
  const message = policyFault(body, request);
  const refusal: AwsError | undefined = message
    ? { status: 400, code: 'MalformedPolicy', message }
    : isPublicPolicy(body)
      ? await blockedBy('BlockPublicPolicy', request, moto)
      : undefined;
  return refusal && errorReply(request, refusal);
}

const members = 'Sid Effect Principal NotPrincipal Action NotAction Resource NotResource Condition'.split(
  ' ',
);

const operator =
  /^((ForAllValues:|ForAnyValue:)?(String(Not)?(Equals(IgnoreCase)?|Like)|(Numeric|Date)((Not)?Equals|(Less|Greater)Than(Equals)?)|Arn(Not)?(Equals|Like)|(Not)?IpAddress|BinaryEquals|Bool)(IfExists)?|Null)$/;

const principals: Record<string, RegExp> = {
  AWS: /^(\*|\d{12}|arn:[\w-]+:(iam|sts)::\d{12}:(root|(user|role|assumed-role|federated-user)\/[\w+=,.@/-]+)|arn:aws:iam::cloudfront:user\/CloudFront Origin Access Identity \w+)$/,
  Service: /^[\w.-]+\.(amazonaws\.com(\.cn)?|amazon\.com)$/,
  Federated: /^([\w-]+(\.[\w-]+)+|arn:[\w-]+:iam::\d{12}:(saml|oidc)-provider\/[\w+=,.@/:-]+)$/,
  CanonicalUser: /^[0-9a-f]{64}$/,
};

/** What S3 says to a policy that it does not understand. */
function policyFault(text: string, { bucket = '', region = '' }: AwsRequest): string | undefined {
  let policy: Record<string, unknown>;
  try {
    if (!text.trimStart().startsWith('{')) throw new Error();
    policy = JSON.parse(text);
  } catch {
    return "Policies must be valid JSON and the first byte must be '{'";
  }
  const { Version, Id: _, Statement, ...others } = policy;
  const [unknown] = Object.keys(others);
  if (unknown) return `Unknown field ${unknown}`;
  if (Version !== undefined && Version !== '2012-10-17' && Version !== '2008-10-17')
    return 'The policy must contain a valid version string';
  if (!Statement) return 'Missing required field Statement';
  const statements = listOf(Statement) as Record<string, unknown>[];
  if (!statements.length) return 'Could not parse the policy: Statement is empty!';
  const partition = /^(cn|us-gov)-/.exec(region)?.[1];
  const arn = `arn:aws${partition ? `-${partition}` : ''}:s3:::`;
  const isOfBucket = (resource: unknown) => {
    const [name = ''] = String(resource).slice(arn.length).split('/');
    const pattern = name.replace(/\W/g, '\\$&').replaceAll('\\*', '.*').replaceAll('\\?', '.');
    return resource === '*' || (String(resource).startsWith(arn) && new RegExp(`^${pattern}$`).test(bucket));
  };
  for (const statement of statements) {
    const unknownMember = Object.keys(statement).find((name) => !members.includes(name));
    if (unknownMember) return `Unknown field ${unknownMember}`;
    const missing = ['Effect', 'Principal', 'Action', 'Resource'].find(
      (name) => !(name in statement || `Not${name}` in statement),
    );
    if (missing) return `Missing required field ${missing}`;
    const { Effect, Principal, NotPrincipal, Action, NotAction, Resource, NotResource, Condition } =
      statement;
    if (Effect !== 'Allow' && Effect !== 'Deny') return `Invalid effect: ${Effect}`;
    if (!isPrincipal((Principal ?? NotPrincipal) as Principal)) return 'Invalid principal in policy';
    if (!listOf(Action ?? NotAction).every((action) => /^(\*|s3:[\w*?]+)$/i.test(String(action))))
      return 'Policy has invalid action';
    if (!listOf(Resource ?? NotResource).every(isOfBucket)) return 'Policy has invalid resource';
    const wrong = Object.keys(Condition ?? {}).find((name) => !operator.test(name));
    if (wrong) return `Invalid Condition type : ${wrong}`;
  }
  return undefined;
}

function isPrincipal(principal: Principal): boolean {
  if (typeof principal === 'string') return principal === '*';
  return Object.entries(principal).every(([kind, names]) =>
    listOf(names).every((name) => principals[kind]?.test(String(name))),
  );
}

/** By what S3 knows a requester whom the owner has chosen. */
const narrow =
  /^(aws:(Source(Arn|Account|Owner|Ip|Vpce?)|Principal(Arn|Account|OrgID|OrgPaths)|userid)|s3:DataAccessPoint(Arn|Account))$/i;

/** Whether S3 counts a policy as public: it allows something to everybody, from anywhere. */
export function isPublicPolicy(text: string): boolean {
  const statements = listOf(JSON.parse(text).Statement) as Statement[];
  return statements.some(({ Effect, Principal, NotPrincipal, Condition = {} }) => {
    const isForAll =
      NotPrincipal || Principal === '*' || listOf((Principal as { AWS?: unknown }).AWS).includes('*');
    const isNarrow = Object.entries(Condition).some(
      ([name, keys]) =>
        /^(ForAnyValue:)?(StringEquals|StringLike|Arn(Equals|Like)|IpAddress)/.test(name) &&
        !name.endsWith('IfExists') &&
        Object.entries(keys).some(([key, values]) => narrow.test(key) && listOf(values).every(isFixed)),
    );
    return Effect === 'Allow' && isForAll && !isNarrow;
  });
}

/** Not so is a value that stands for others, but for those of one account or organization, and a large part of all addresses. */
function isFixed(value: unknown): boolean {
  return /:\d{12}:|^o-\w+/.test(String(value)) || !/[*?$]|\/[0-7]$/.test(String(value));
}

const listOf = (value: unknown): unknown[] => (value === undefined ? [] : [value].flat());
