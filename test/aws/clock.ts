import type { IncomingMessage } from 'node:http';
import { errorReply } from './awsError.ts';
import type { AwsRequest } from './request.ts';
import { readSignature, readTime } from './signature.ts';

/** In minutes, as for most services of AWS. */
const tolerance = 5;

/** The reply of AWS to a request that is signed for another time than that of its own clock, which is ahead of this one. */
export function refuseTime(
  request: AwsRequest,
  message: IncomingMessage,
  minutesAhead: number,
): Response | undefined {
  const { time } = readSignature(message) ?? {};
  const now = timeOfAws(minutesAhead);
  if (!time || Math.abs(now.getTime() - readTime(time)) < tolerance * 60_000) return undefined;
  return errorReply(
    request,
    request.service === 's3'
      ? {
          status: 403,
          code: 'RequestTimeTooSkewed',
          message: 'The difference between the request time and the current time is too large.',
        }
      : {
          status: 403,
          code: 'SignatureDoesNotMatch',
          message: `Signature expired: ${time} is now earlier than ${now.toISOString().replace(/\W|\.\d+/g, '')}`,
        },
  );
}

export function timeOfAws(minutesAhead: number): Date {
  return new Date(Date.now() + minutesAhead * 60_000);
}
