import { type AwsRequest, isForm } from './request.ts';
import { escapeXml } from './xml.ts';

export interface AwsError {
  status: number;
  code: string;
  message?: string;
  /** Further elements of the error, such as the Region that S3 names. */
  details?: Record<string, string>;
  headers?: Record<string, string>;
}

/** An error in the form that the service of this request speaks: S3's XML, other XML, or JSON. */
export function errorReply(request: AwsRequest, error: AwsError): Response {
  const { status, code, message = code, details = {}, headers = {} } = error;
  const id = `LOCAL${Math.round(request.startedAt * 1000)}`;
  const fields = { Code: code, Message: message, ...details };
  const xml = Object.entries(fields).map(([name, text]) => `<${name}>${escapeXml(text)}</${name}>`);
  const bodies = {
    s3: `<Error>${xml.join('')}<RequestId>${id}</RequestId></Error>`,
    xml: `<ErrorResponse><Error>${xml.join('')}</Error><RequestId>${id}</RequestId></ErrorResponse>`,
    json: JSON.stringify({ __type: code, message, ...details }),
  };
  const language = languageOf(request);
  return new Response(bodies[language], {
    status,
    headers: {
      'content-type': language === 'json' ? 'application/json' : 'application/xml',
      'x-amzn-errortype': code,
      'x-amz-request-id': id,
      ...headers,
    },
  });
}

/** What S3 says to a request that is signed for another Region than the one it came to. */
export const wrongRegion = (signed: string, expected: string) => ({
  status: 400,
  code: 'AuthorizationHeaderMalformed',
  message: `The authorization header is malformed; the region '${signed}' is wrong; expecting '${expected}'`,
  details: { Region: expected },
});

export function languageOf({ service, headers }: AwsRequest): 's3' | 'xml' | 'json' {
  if (/^s3(express)?$/.test(service)) return 's3';
  return isForm(headers) || ['cloudfront', 'route53', 's3-control'].includes(service) ? 'xml' : 'json';
}
