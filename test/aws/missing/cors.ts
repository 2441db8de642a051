/*
 * Finds the CORS rule of a bucket that fits a page's origin and method, and turns it into response
 * headers. Preflights are answered here in full, while corsHeaders only supplies headers for an
 * answer made elsewhere. Both read the rules from moto each time, so a changed configuration
 * counts at once.
 */
import { type CORSRule, GetBucketCorsCommand, type S3Client } from '@aws-sdk/client-s3';
import { errorReply } from '../awsError.ts';
import type { AwsRequest } from '../request.ts';

/** Answers a browser that asks whether a page may send something: moto wants all rules to allow it, S3 one. */
export async function answerPreflight(request: AwsRequest, moto: S3Client): Promise<Response | undefined> {
  if (request.method !== 'OPTIONS' || !request.bucket) return undefined;
  const { 'access-control-request-method': method = '', 'access-control-request-headers': asked } =
    request.headers;
  // The method in question is the one the browser asks about, not the OPTIONS of the request
  // itself.
  const rule = await findRule(request, method, moto);
  if (!rule)
    return errorReply(request, {
      status: 403,
      code: 'AccessForbidden',
      message: 'CORSResponse: This CORS request is not allowed.',
    });
  return new Response(null, {
    headers: {
      ...headersOf(rule, request),
      'access-control-allow-methods': rule.AllowedMethods!.join(', '),
      ...(asked && rule.AllowedHeaders?.includes('*') && { 'access-control-allow-headers': asked }),
    },
  });
}

/** What lets a page read the answer to its form: moto leaves it out there. */
export async function corsHeaders(request: AwsRequest, moto: S3Client): Promise<Record<string, string>> {
  const rule = await findRule(request, request.method, moto);
  return rule ? headersOf(rule, request) : {};
}

async function findRule(
  { bucket: Bucket, headers: { origin = '' } }: AwsRequest,
  method: string,
  moto: S3Client,
): Promise<CORSRule | undefined> {
  // When moto gives no configuration, there is no rule: a preflight is refused, and other answers
  // get no headers.
  const found = await moto.send(new GetBucketCorsCommand({ Bucket })).catch(() => undefined);
  // The first rule that fits both method and origin decides, even if a later one fits as well.
  // Without an origin the empty text is compared, which an asterisk still allows.
  return found?.CORSRules?.find(
    ({ AllowedMethods = [], AllowedOrigins = [] }) =>
      AllowedMethods.includes(method) && AllowedOrigins.some((allowed) => ['*', origin].includes(allowed)),
  );
}

/**
 * A rule without an asterisk was chosen because it names the origin, so that can be echoed.
 */
const headersOf = (rule: CORSRule, { headers }: AwsRequest): Record<string, string> => ({
  'access-control-allow-origin': rule.AllowedOrigins!.includes('*') ? '*' : headers.origin!,
  'access-control-expose-headers': (rule.ExposeHeaders ?? []).join(', '),
  vary: 'Origin',
});
