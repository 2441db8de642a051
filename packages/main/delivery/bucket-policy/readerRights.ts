import { isRecord } from '../../requests/isRecord.ts';
import { fitsPattern } from '../../text/fitsPattern.ts';
import { covers, isAboutReading, listOf, type Policy, type Statement } from './statements.ts';

/** A distribution that signs its requests, and the beginning of the ARNs of what it reads. */
export interface Reader {
  distributionArn: string;
  files: string;
}

const service = 'cloudfront.amazonaws.com';

/** Whether a policy lets a distribution read, and says so of CloudFront: what is open to everybody does not count. */
export function letsRead({ Statement }: Policy, { distributionArn, files }: Reader): boolean {
  return Statement.some(
    (each) =>
      each.Effect === 'Allow' &&
      namesCloudFront(each.Principal) &&
      isAboutReading(each) &&
      listOf(each.Resource).some((pattern) => covers(pattern, files)) &&
      conditionsOf(each).every((condition) => holdsFor(condition, distributionArn)),
  );
}

/** The statements that may refuse a distribution all the same: only S3 knows whether their conditions hold. */
export function denialsOf({ Statement }: Policy, { files }: Reader): Statement[] {
  return Statement.filter(
    ({ Effect, Principal, NotPrincipal, ...each }) =>
      Effect === 'Deny' &&
      (NotPrincipal ? !namesCloudFront(NotPrincipal) : isForAll(Principal) || namesCloudFront(Principal)) &&
      isAboutReading(each) &&
      listOf(each.Resource).some((pattern) => covers(pattern, files)) &&
      !conditionsOf(each).some(({ key }) => sparesCloudFront.test(key)),
  );
}

/** By these, policies leave alone what AWS itself asks for, or what comes encrypted. */
const sparesCloudFront =
  /^(aws:(SecureTransport|PrincipalIsAWSService|SourceArn|SourceAccount)|s3:TlsVersion)$/i;

interface Condition {
  operator: string;
  key: string;
  values: string[];
}

function conditionsOf({ Condition }: Statement): Condition[] {
  return Object.entries(isRecord(Condition) ? Condition : {}).flatMap(([operator, keys]) =>
    Object.entries(isRecord(keys) ? keys : {}).map(([key, values]) => ({
      operator,
      key,
      values: listOf(values),
    })),
  );
}

function holdsFor({ operator, key, values }: Condition, distributionArn: string): boolean {
  if (!/^(String|Arn)(Equals|Like)$/.test(operator)) return false;
  const known: Record<string, string | undefined> = {
    'aws:sourcearn': distributionArn,
    'aws:sourceaccount': distributionArn.split(':')[4],
  };
  const actual = known[key.toLowerCase()];
  return actual !== undefined && values.some((pattern) => fitsPattern(actual, pattern));
}

const namesCloudFront = (principal: unknown) =>
  isRecord(principal) && listOf(principal.Service).includes(service);
const isForAll = (principal: unknown) =>
  listOf(isRecord(principal) ? principal.AWS : principal).includes('*');
