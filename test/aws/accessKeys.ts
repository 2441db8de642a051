import type { IncomingMessage } from 'node:http';
import { errorReply, languageOf } from './awsError.ts';
import type { AwsRequest } from './request.ts';
import { isSignedWith, readSignature } from './signature.ts';
import { textOf } from './xml.ts';

/** A key that the local AWS knows. It looks at this very object for each request, so a test may change it. */
export interface AccessKey {
  accessKeyId: string;
  secretAccessKey: string;
  sessionToken?: string;
  /** From then on its requests fail with "ExpiredToken". */
  expiration?: Date;
  /** The account's number, for tests with several accounts. */
  account?: string;
}

/** What is wrong with a request, and how S3, the services that speak XML and those that speak JSON say it. */
const problems = {
  unknownKey: {
    s3: [403, 'InvalidAccessKeyId'],
    xml: [403, 'InvalidClientTokenId'],
    json: [403, 'UnrecognizedClientException'],
    message: 'The AWS Access Key Id you provided does not exist in our records.',
  },
  wrongSecret: {
    s3: [403, 'SignatureDoesNotMatch'],
    xml: [403, 'SignatureDoesNotMatch'],
    json: [403, 'InvalidSignatureException'],
    message: 'The request signature we calculated does not match the signature you provided.',
  },
  wrongToken: {
    s3: [400, 'InvalidToken'],
    xml: [403, 'InvalidClientTokenId'],
    json: [403, 'UnrecognizedClientException'],
    message: 'The provided token is malformed or otherwise invalid.',
  },
  expired: {
    s3: [400, 'ExpiredToken'],
    xml: [403, 'ExpiredToken'],
    json: [403, 'ExpiredTokenException'],
    message: 'The provided token has expired.',
  },
  oldSignature: {
    s3: [400, 'InvalidRequest'],
    xml: [400, 'InvalidRequest'],
    json: [400, 'InvalidRequest'],
    message: 'The authorization mechanism you have provided is not supported. Please use AWS4-HMAC-SHA256.',
  },
  denied: {
    s3: [403, 'AccessDenied'],
    xml: [403, 'AccessDenied'],
    json: [403, 'AccessDeniedException'],
    message: 'Access Denied',
  },
} satisfies Record<
  string,
  Record<'s3' | 'xml' | 'json', [status: number, code: string]> & { message: string }
>;

/** The reply of AWS to a request whose signature does not hold; nothing when it does. */
export function refuseAccess(
  request: AwsRequest,
  message: IncomingMessage,
  keys: AccessKey[],
  body?: Buffer,
): Response | undefined {
  const problem = findProblem(request, message, keys, body);
  if (!problem) return undefined;
  const { [languageOf(request)]: error, message: text } = problems[problem];
  const [status, code] = error;
  return errorReply(request, { status, code, message: text });
}

function findProblem(
  request: AwsRequest,
  message: IncomingMessage,
  keys: AccessKey[],
  body?: Buffer,
): keyof typeof problems | undefined {
  const signature = readSignature(message);
  if (!signature && (request.headers.authorization?.startsWith('AWS ') || request.query.AWSAccessKeyId))
    return 'oldSignature';
  if (!signature) return isOpenToAll(request) ? undefined : 'denied';
  const key = keys.find((known) => known.accessKeyId === signature.accessKeyId);
  if (!key) return 'unknownKey';
  if (!isSignedWith(key.secretAccessKey, signature, message, body)) return 'wrongSecret';
  if (key.sessionToken !== signature.sessionToken) return 'wrongToken';
  if (key.expiration && key.expiration <= new Date()) return 'expired';
  if (signature.expires && signature.expires <= new Date()) return 'denied';
  return undefined;
}

/** Unsigned, AWS takes sign-ins, forms with a signature inside, and reads, of which moto judges by policy. */
function isOpenToAll({ service, method, key }: AwsRequest): boolean {
  return (
    service !== 's3' ||
    method === 'OPTIONS' ||
    method === 'POST' ||
    (key !== undefined && /GET|HEAD/.test(method))
  );
}

/** Reads a key that STS or IAM hands out. */
export function readNewKey(xml: string): AccessKey | undefined {
  const text = (name: string) => textOf(xml, name);
  const [accessKeyId, secretAccessKey] = [text('AccessKeyId'), text('SecretAccessKey')];
  if (!accessKeyId || !secretAccessKey) return undefined;
  const [sessionToken, expiration] = [text('SessionToken'), text('Expiration')];
  return {
    accessKeyId,
    secretAccessKey,
    ...(sessionToken && { sessionToken }),
    ...(expiration && { expiration: new Date(expiration) }),
  };
}
